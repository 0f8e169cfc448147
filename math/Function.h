#pragma once

#include "core/serialization/DataStream.h"

// Function objects: formulas, curves and surfaces over doubles. They evaluate, copy themselves, and go into
// stored data with their class id, under which the object factory makes them again.
//
// Evaluate: any thread, the audio thread included; it only reads, allocates nothing and accepts every double.
// Everything that changes an object needs exclusive access, which the object's owner provides.
//
// An operand that is handed to a function object comes with an ownership mode: 1 gives it to the function
// object, any other leaves it to the caller, who keeps it alive as long as the function object.
namespace Brisk::Math {

// A value without an argument.
class IConstant : public virtual Serialization::ITypeSerializable {
public:
    static constexpr const char* InterfaceId = "{EAD44198-7EE3-4880-BC12-476597EF40AA}";

    virtual double Evaluate() const = 0;
    // A new object of the same class and state, which shares nothing with this one; the caller owns it.
    virtual IConstant* Clone() const = 0;
};

// A function of one argument: a curve.
class IFunction : public virtual Serialization::ITypeSerializable {
public:
    static constexpr const char* InterfaceId = "{EC7456EE-AA8C-421c-B49E-3E5CA6519665}";

    virtual double Evaluate(double x) const = 0;
    // A new object of the same class and state, which shares nothing with this one; the caller owns it.
    virtual IFunction* Clone() const = 0;
};

// A function of two arguments: a surface.
class IBinaryFunction : public virtual Serialization::ITypeSerializable {
public:
    static constexpr const char* InterfaceId = "{C3FE0CFA-7AAC-413b-B803-A9B885B86EE1}";

    virtual double Evaluate(double x, double y) const = 0;
    // A new object of the same class and state, which shares nothing with this one; the caller owns it.
    virtual IBinaryFunction* Clone() const = 0;
};

} // namespace Brisk::Math
