/*
 * Wraps plain scalar functions as objects and ties them to fixed class ids. Two tables pair
 * function pointers with ids; the object templates take the pointer as template argument and look
 * up their own row at compile time. Registration gets its object types from the same tables, so
 * one row serves both the lookup and the factory. GetShared builds the single object of a type on
 * first use, and the getters below it lend that object out by reference. As the objects hold no
 * state, many users can share one at the same time.
 */
#pragma once

#include "math/FunctionObject.h"
#include "math/ScalarFunctions.h"

#include <new>
#include <tuple>

// The scalar functions as function objects: stored curves and surfaces name them by class id, and one shared
// object of each serves as an operand.
namespace Brisk::Math {

// A row of a table: the class id of the function object over F.
template <auto F>
struct TStoredAs {
    const char* classId;
};

// Lookup goes by the type of a row, which carries the function, so the order is free, but a
// function may stand here only once: std::get does not compile for a missing or repeated type.
// Registration deduces its list from the type of this tuple, so a new row needs no further entry
// there. Stored data refers to the ids, so an id has to stay with its function.
inline constexpr std::tuple LibraryFunctions{
    TStoredAs<&FunctionsLibrary::Identity>{"{83A9F6B1-2360-44f2-9EA2-C0A75A47A554}"},
    TStoredAs<&FunctionsLibrary::Negate>{"{69196412-EAD8-45aa-B0F6-BD128B2E5E8E}"},
    TStoredAs<&FunctionsLibrary::Square>{"{F31A0DDB-1670-420a-AA0B-4AED41271DBC}"},
    TStoredAs<&FunctionsLibrary::SquareRoot>{"{9BA5267D-D300-4315-8C25-BDF46423F139}"},
    TStoredAs<&FunctionsLibrary::Exp>{"{40211AEA-B310-4254-BE94-B7E5B99CE707}"},
    TStoredAs<&FunctionsLibrary::Log>{"{7367BBAB-A156-48b9-A512-4F1912C56839}"},
    TStoredAs<&FunctionsLibrary::NormExp>{"{FB1F81BF-F8E7-40ba-8EBE-403988A2E994}"},
    TStoredAs<&FunctionsLibrary::NormLog>{"{94E073D9-BACD-49be-B08C-A70980F5E84E}"},
    TStoredAs<&FunctionsLibrary::NormExp1>{"{8D0E0F88-5C79-4f48-AD24-1C6BE1A8904B}"},
    TStoredAs<&FunctionsLibrary::NormLog1>{"{10DF14BD-357A-4458-905B-369AD2FD8B21}"},
    TStoredAs<&FunctionsLibrary::NormExp2>{"{47C095AC-4502-4b60-97D3-B3D3F3A7A87A}"},
    TStoredAs<&FunctionsLibrary::NormLog2>{"{716AB1B3-FEA8-4dec-B3EA-99B1CCDF852D}"},
    TStoredAs<&FunctionsLibrary::NormExp3>{"{F9CA1474-22AE-400b-AFC8-D9A077738A81}"},
    TStoredAs<&FunctionsLibrary::NormLog3>{"{7F4CF089-3DF2-40e4-83F3-736603B40160}"},
    TStoredAs<&FunctionsLibrary::TodB>{"{9C5BC273-DBD2-4900-B2C7-BAA8A4284487}"},
    TStoredAs<&FunctionsLibrary::FromdB>{"{18C4A2D7-BD79-486a-B12E-B21F32FBBF0F}"},
    TStoredAs<&FunctionsLibrary::Not>{"{F6D3F1CB-9FC7-414e-A0EF-A5D60928AC52}"},
    TStoredAs<&FunctionsLibrary::Cos>{"{8D84EA0E-1D78-4169-96A2-A6C37A8ACD46}"},
    TStoredAs<&FunctionsLibrary::Sin>{"{50F1B4E0-13CD-42b1-AD49-4D63F0CF2432}"},
    TStoredAs<&FunctionsLibrary::Tan>{"{4E0F4888-B561-4e5a-9563-315B667D1E18}"},
    TStoredAs<&FunctionsLibrary::Cosh>{"{83C7C189-D7BB-4b92-899F-892D82545E44}"},
    TStoredAs<&FunctionsLibrary::Sinh>{"{07429AE8-D018-4df8-B2F3-C9534773818F}"},
    TStoredAs<&FunctionsLibrary::Tanh>{"{37350F24-0D6A-43ac-BAF2-EC78838DA237}"},
    TStoredAs<&FunctionsLibrary::Floor>{"{D40F8690-718C-4618-8C0F-0557C0DE4093}"},
    TStoredAs<&FunctionsLibrary::Ceil>{"{BC7532AE-67AC-4498-9173-B49FBADBBCD8}"},
    TStoredAs<&FunctionsLibrary::Round>{"{D5FB4F0A-614D-422e-877F-87FB9894ADCB}"},
    TStoredAs<&FunctionsLibrary::Abs>{"{7D162F87-5903-4052-9DE6-1A40211A5812}"}};

// Apart from the table above because these take two arguments and are registered as
// IBinaryFunction. Sum, Difference, Product and Division have other ids in FunctionsOperations;
// those name folds over a list of functions and cannot stand in for these.
inline constexpr std::tuple LibraryBinaryFunctions{
    TStoredAs<&FunctionsLibrary::Average>{"{9038848C-7E52-4f6e-AE4A-ED90434DA85A}"},
    TStoredAs<&FunctionsLibrary::Max>{"{B48E24EF-CB0D-4bc6-B55E-370474A89CE7}"},
    TStoredAs<&FunctionsLibrary::Min>{"{95C6E20A-3D3C-4087-AE9E-33900A0BE55C}"},
    TStoredAs<&FunctionsLibrary::Sum>{"{A5E6BA89-DBC5-4659-BCAB-6CAD11C0FDB3}"},
    TStoredAs<&FunctionsLibrary::Difference>{"{B32E9916-D75D-4a9f-B240-C07B49A87E16}"},
    TStoredAs<&FunctionsLibrary::Product>{"{6CD1764A-CCA1-4872-B522-E5D286388A08}"},
    TStoredAs<&FunctionsLibrary::Power>{"{F9BD87B6-6B43-4678-BF35-84EB34DC47C2}"},
    TStoredAs<&FunctionsLibrary::Division>{"{B5669294-5F80-4c67-B405-5D4B61363532}"},
    TStoredAs<&FunctionsLibrary::Module>{"{5300A115-1DD0-4694-B21A-6D6E1232AF8A}"},
    TStoredAs<&FunctionsLibrary::Distance>{"{9704DD1D-629D-45ea-AB62-D54657D47EC9}"},
    TStoredAs<&FunctionsLibrary::Equality>{"{63B8D979-D152-438a-87B6-B48231AA2B6E}"},
    TStoredAs<&FunctionsLibrary::NotEqual>{"{BA4B3571-18B4-41af-90BE-C43889CFB186}"},
    TStoredAs<&FunctionsLibrary::LowerThan>{"{A8DC6D2E-36B4-4c13-859A-A79594E40ABA}"},
    TStoredAs<&FunctionsLibrary::LowerThanEqual>{"{AEE0F237-8EEC-43fc-B440-EFA3DC05AA2E}"},
    TStoredAs<&FunctionsLibrary::GreaterThan>{"{7C4EE5B2-03D0-4d5c-A040-35E565535C0A}"},
    TStoredAs<&FunctionsLibrary::GreaterThanEqual>{"{1840E00F-B2A7-46e7-B48B-79ECC2E61AEA}"},
    TStoredAs<&FunctionsLibrary::And>{"{CB069C1A-0CF5-46e2-B43F-E0DDDCDC739F}"},
    TStoredAs<&FunctionsLibrary::Or>{"{31547569-62DE-4f2d-817B-E272ACD7E188}"},
    TStoredAs<&FunctionsLibrary::Modulo>{"{531FD5C1-F795-41af-8E20-BB3B4C1DAEA4}"},
    TStoredAs<&FunctionsLibrary::X>{"{665E9CCB-3130-40d1-A010-CF45501EF826}"},
    TStoredAs<&FunctionsLibrary::Y>{"{5B8476AC-CC3B-4cd5-9F3B-3AB71CE7E2D0}"}};

// The scalar function F as an object, in TFunction and TBinaryFunction. It has no state.
template <class C, class I>
class TLibraryFunction : public TFunctionObject<C, I> {
public:
    // There is nothing to write: the class id alone tells which function it is.
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    // Reads nothing, so an incremental stream cannot change the object either.
    bool DeSerialize(const Serialization::IReadDataStream&) override { return true; }
};

// F is part of the type, so &Sin and &Cos give two separate classes, each with its own id and its
// own shared object.
template <double (*F)(double)>
class TFunction : public TLibraryFunction<TFunction<F>, IFunction> {
public:
    // For &Sin this is the id in the row of Sin. A function without a row stops the build as soon
    // as its ClassId is used.
    static constexpr const char* ClassId = std::get<TStoredAs<F>>(LibraryFunctions).classId;
    static double Apply(double x) { return F(x); }
};

template <double (*F)(double, double)>
class TBinaryFunction : public TLibraryFunction<TBinaryFunction<F>, IBinaryFunction> {
public:
    // Taken from the two-argument table, so &Sum gives the id of the plain sum here, not that of
    // the fold.
    static constexpr const char* ClassId = std::get<TStoredAs<F>>(LibraryBinaryFunctions).classId;
    static double Apply(double x, double y) { return F(x, y); }
};

namespace FunctionsLibrary {

// Made at the first call, by any thread, and never destroyed: whoever refers to it may outlive other statics. It
// lies in the module's own memory, so that unloading the module leaves nothing.
template <class C>
const C& GetShared() {
    // Raw bytes have no destructor to run at exit. The alignas is needed because a plain byte
    // array could lie at an address unfit for C.
    alignas(C) static unsigned char memory[sizeof(C)];
    // The language runs the initializer of a local static once, even when threads meet here, so
    // the placement new happens a single time. The static itself is only a reference, which has
    // nothing to destroy.
    static const C& shared = *new (memory) C;
    return shared;
}

// The shared objects belong to the library. Refer to one with ownership mode 0, or own a Clone.
inline const IFunction& GetIdentity() { return GetShared<TFunction<&Identity>>(); }
inline const IFunction& GetNegate() { return GetShared<TFunction<&Negate>>(); }
inline const IFunction& GetSquare() { return GetShared<TFunction<&Square>>(); }
// -4 gives 0 and not NaN; a NaN still passes through, as it is not below 0.
inline const IFunction& GetSquareRoot() { return GetShared<TFunction<&SquareRoot>>(); }
inline const IFunction& GetExp() { return GetShared<TFunction<&Exp>>(); }
inline const IFunction& GetLog() { return GetShared<TFunction<&Log>>(); }
inline const IFunction& GetNormExp() { return GetShared<TFunction<&NormExp>>(); }
inline const IFunction& GetNormLog() { return GetShared<TFunction<&NormLog>>(); }
inline const IFunction& GetNormExp1() { return GetShared<TFunction<&NormExp1>>(); }
inline const IFunction& GetNormLog1() { return GetShared<TFunction<&NormLog1>>(); }
inline const IFunction& GetNormExp2() { return GetShared<TFunction<&NormExp2>>(); }
inline const IFunction& GetNormLog2() { return GetShared<TFunction<&NormLog2>>(); }
inline const IFunction& GetNormExp3() { return GetShared<TFunction<&NormExp3>>(); }
inline const IFunction& GetNormLog3() { return GetShared<TFunction<&NormLog3>>(); }
// Turns 0 into 1 and any other value into 0, NaN included, since NaN does not equal 0.
inline const IFunction& GetNot() { return GetShared<TFunction<&Not>>(); }
inline const IFunction& GetCos() { return GetShared<TFunction<&Cos>>(); }
inline const IFunction& GetSin() { return GetShared<TFunction<&Sin>>(); }
inline const IFunction& GetTan() { return GetShared<TFunction<&Tan>>(); }
inline const IFunction& GetCosh() { return GetShared<TFunction<&Cosh>>(); }
inline const IFunction& GetSinh() { return GetShared<TFunction<&Sinh>>(); }
inline const IFunction& GetTanh() { return GetShared<TFunction<&Tanh>>(); }
inline const IFunction& GetFloor() { return GetShared<TFunction<&Floor>>(); }
inline const IFunction& GetCeil() { return GetShared<TFunction<&Ceil>>(); }
// 2.5 gives 3 and -2.5 gives -3, where GetFloor gives 2 and -3.
inline const IFunction& GetRound() { return GetShared<TFunction<&Round>>(); }
inline const IFunction& GetAbs() { return GetShared<TFunction<&Abs>>(); }

inline const IBinaryFunction& GetAverage() { return GetShared<TBinaryFunction<&Average>>(); }
// A comparison with NaN is false, so Max and Min then both give y: (NaN, 3) gives 3, but (3, NaN)
// gives NaN.
inline const IBinaryFunction& GetMax() { return GetShared<TBinaryFunction<&Max>>(); }
inline const IBinaryFunction& GetMin() { return GetShared<TBinaryFunction<&Min>>(); }
inline const IBinaryFunction& GetSum() { return GetShared<TBinaryFunction<&Sum>>(); }
inline const IBinaryFunction& GetDifference() { return GetShared<TBinaryFunction<&Difference>>(); }
inline const IBinaryFunction& GetProduct() { return GetShared<TBinaryFunction<&Product>>(); }
inline const IBinaryFunction& GetPower() { return GetShared<TBinaryFunction<&Power>>(); }
inline const IBinaryFunction& GetDivision() { return GetShared<TBinaryFunction<&Division>>(); }
inline const IBinaryFunction& GetEquality() { return GetShared<TBinaryFunction<&Equality>>(); }
inline const IBinaryFunction& GetNotEqual() { return GetShared<TBinaryFunction<&NotEqual>>(); }
// With a NaN the four order comparisons all give 0, so LowerThan is not simply the opposite of
// GreaterThanEqual.
inline const IBinaryFunction& GetLowerThan() { return GetShared<TBinaryFunction<&LowerThan>>(); }
inline const IBinaryFunction& GetLowerThanEqual() { return GetShared<TBinaryFunction<&LowerThanEqual>>(); }
inline const IBinaryFunction& GetGreaterThan() { return GetShared<TBinaryFunction<&GreaterThan>>(); }
inline const IBinaryFunction& GetGreaterThanEqual() {
    return GetShared<TBinaryFunction<&GreaterThanEqual>>();
}
// Both arguments are already computed when And sees them, so neither evaluation is skipped; (0.5,
// -2) gives 1.
inline const IBinaryFunction& GetAnd() { return GetShared<TBinaryFunction<&And>>(); }
inline const IBinaryFunction& GetOr() { return GetShared<TBinaryFunction<&Or>>(); }
// Both arguments are cut to integers first: (7.9, 3.9) becomes 7 by 3 and gives 1, (-7, 3) gives
// -1, and (7, 0.5) gives 0.
inline const IBinaryFunction& GetModulo() { return GetShared<TBinaryFunction<&Modulo>>(); }
inline const IBinaryFunction& GetX() { return GetShared<TBinaryFunction<&X>>(); }
inline const IBinaryFunction& GetY() { return GetShared<TBinaryFunction<&Y>>(); }

} // namespace FunctionsLibrary

} // namespace Brisk::Math
