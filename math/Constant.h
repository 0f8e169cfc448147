/*
 * Provides one fixed value under each of the three contracts, so that a plain number can stand
 * wherever a function object is expected.
 */
#pragma once

#include "math/FunctionObject.h"

namespace Brisk::Math {

// The same value whatever the arguments are. Stored as "value"; 0 when nothing is stored.
template <class C, class I>
class TConstant : public TFunctionObject<C, I> {
public:
    explicit TConstant(double value = 0) : value_(value) {}

    void SetValue(double value) { value_ = value; }

    // The pack takes none, one or two arguments, so a single body fits every contract.
    template <class... Args>
    double Apply(Args...) const {
        return value_;
    }

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return stream.WriteDouble("value", value_);
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        if (stream.ReadDouble("value", value_)) return true;
        // A complete stream without the value resets it and fails; a difference keeps it and
        // succeeds. Holding 5, the first leaves 0 and returns false, the second leaves 5 and
        // returns true.
        if (!stream.IsIncremental()) value_ = 0;
        return stream.IsIncremental();
    }

private:
    double value_;
};

class CConstant : public TConstant<CConstant, IConstant> {
public:
    static constexpr const char* ClassId = "{8794ACBA-1CC8-4ab8-902F-3A2C352E66CE}";
    using TConstant::TConstant;
};

class CConstantFunction : public TConstant<CConstantFunction, IFunction> {
public:
    static constexpr const char* ClassId = "{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}";
    using TConstant::TConstant;
};

class CConstantBinaryFunction : public TConstant<CConstantBinaryFunction, IBinaryFunction> {
public:
    static constexpr const char* ClassId = "{D21815E0-885C-4996-B493-90E08E953055}";
    using TConstant::TConstant;
};

} // namespace Brisk::Math
