/*
 * Supplies the data for tests that run math objects over many arguments: a vector holding owned
 * sample objects, and a repeatable list of argument pairs. Evaluate hides how many arguments an
 * object takes, so a loop over all objects and all points needs a single call form. IsSame then
 * judges whether two such results agree.
 */
#pragma once

#include "core/runtime/ObjectFactory.h"
#include "math/Combinators.h"
#include "math/Constant.h"
#include "math/FunctionsAggregate.h"
#include "math/FunctionsLibrary.h"

#include <cmath>
#include <cstring>
#include <limits>
#include <memory>
#include <random>
#include <vector>

namespace Brisk::Math::Sample {

using Object = std::unique_ptr<Serialization::ITypeSerializable>;

// Tries the interfaces from fewest arguments to most: a constant ignores both x and y, a function
// ignores y. The last cast is to a reference, so an object of none of the three kinds throws
// std::bad_cast instead of giving a value.
inline double Evaluate(const Serialization::ITypeSerializable& object, double x, double y) {
    if (const auto* constant = dynamic_cast<const IConstant*>(&object)) return constant->Evaluate();
    if (const auto* function = dynamic_cast<const IFunction*>(&object)) return function->Evaluate(x);
    return dynamic_cast<const IBinaryFunction&>(object).Evaluate(x, y);
}

template <class Aggregate>
Object MakeAggregate(std::initializer_list<const IFunction*> functions) {
    // The slot count is given here because the loop below addresses the slots by index.
    auto aggregate = std::make_unique<Aggregate>(static_cast<int32_t>(functions.size()), 1);
    int32_t index = 0;
    // A null entry still uses up an index: {square, null, tanh} sets slots 0, 1 and 2, with null
    // in slot 1. Entries are cloned, so the listed functions themselves are not handed over.
    for (const IFunction* function : functions)
        aggregate->SetFunction(index++, function ? function->Clone() : nullptr);
    return aggregate;
}

template <class I, auto... F>
void AddLibrary(std::vector<Object>& objects, const std::tuple<TStoredAs<F>...>& table) {
    (objects.emplace_back(Runtime::CreateObject<I>(std::get<TStoredAs<F>>(table).classId)), ...);
}

// One object of every class, the compound ones with other operands than their defaults.
inline std::vector<Object> MakeObjects() {
    namespace Library = FunctionsLibrary;
    std::vector<Object> objects;
    AddLibrary<IFunction>(objects, LibraryFunctions);
    AddLibrary<IBinaryFunction>(objects, LibraryBinaryFunctions);
    objects.emplace_back(new CConstant(0.1));
    objects.emplace_back(new CConstantFunction(-1e-300));
    objects.emplace_back(new CConstantBinaryFunction(1.0 / 3));
    objects.emplace_back(new CConstantComposition(Library::GetSin().Clone(), new CConstant(2), 1));
    objects.emplace_back(
        new CConstantsCombination(new CConstant(2), new CConstant(10), Library::GetPower().Clone(), 1));
    objects.emplace_back(new CFunctionProxy(&Library::GetExp(), 0));
    objects.emplace_back(
        new CFunctionsCombination(&Library::GetSin(), &Library::GetAbs(), &Library::GetDifference(), 0));
    objects.emplace_back(new CBinaryFunctionComposition(&Library::GetCos(), &Library::GetProduct(), 0));
    objects.emplace_back(new CBinaryFunctionProxy(&Library::GetMax(), 0));
    objects.emplace_back(
        new CBinaryFunctionsCombination(&Library::GetX(), &Library::GetSum(), &Library::GetDivision(), 0));
    // The cast gives all three entries one type; with a plain nullptr, auto could not deduce the
    // list. The null puts a gap in the middle of each aggregate below.
    const auto items = {&Library::GetSquare(), static_cast<const IFunction*>(nullptr), &Library::GetTanh()};
    objects.push_back(MakeAggregate<CFunctionsComposition>(items));
    objects.push_back(MakeAggregate<TFunctionsOperation<&Library::Sum>>(items));
    objects.push_back(MakeAggregate<TFunctionsOperation<&Library::Difference>>(items));
    objects.push_back(MakeAggregate<TFunctionsOperation<&Library::Product>>(items));
    objects.push_back(MakeAggregate<TFunctionsOperation<&Library::Division>>(items));
    return objects;
}

struct SPoint {
    double x, y;
};

// Every pair of special values, then random ones of all sizes.
inline std::vector<SPoint> MakePoints(size_t count) {
    using Limits = std::numeric_limits<double>;
    // Includes both zeros, the bounds of a signed 32-bit integer and 4e9 beyond them, the smallest
    // normal and denormal numbers, and values that overflow when doubled.
    const double special[] = {0,
                              -0.0,
                              1,
                              -1,
                              0.5,
                              2.5,
                              -2.5,
                              2147483647,
                              -2147483648.,
                              4e9,
                              1e300,
                              Limits::min(),
                              Limits::denorm_min(),
                              Limits::max(),
                              Limits::lowest(),
                              Limits::infinity(),
                              -Limits::infinity(),
                              Limits::quiet_NaN()};
    std::vector<SPoint> points;
    // 18 values give 18 * 18 = 324 pairs, and these come even when count is smaller.
    for (const double x : special)
        for (const double y : special)
            points.push_back({x, y});
    // The fixed seed repeats the same points on each run.
    std::mt19937 random(1);
    std::uniform_real_distribution<double> size(-12, 12);
    // The exponent is uniform, not the value, so sizes spread evenly by scale from about 6e-6 to
    // 1.6e5. The sign is drawn separately.
    const auto next = [&] { return (random() % 2 ? 1 : -1) * std::exp(size(random)); };
    while (points.size() < count)
        points.push_back({next(), next()});
    return points;
}

// Equal to the bit, except that any NaN is as good as another.
inline bool IsSame(double a, double b) {
    // Comparing bytes tells 0 from -0, which == would not. NaNs are handled first because their
    // bits may differ.
    return (std::isnan(a) && std::isnan(b)) || std::memcmp(&a, &b, sizeof a) == 0;
}

} // namespace Brisk::Math::Sample
