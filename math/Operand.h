#pragma once

#include "core/Ownership.h"
#include "math/Function.h"

#include <initializer_list>

namespace Brisk::Math {

// A function object inside another one. There is always one: in place of none stands the shared default of
// the contract, which is the identity, the average of both arguments, or the constant 0. A copy owns a Clone.
template <class I>
class TOperand {
public:
    TOperand() { Set(nullptr, 0); }
    TOperand(const I* function, int ownership) { Set(function, ownership); }
    TOperand(const TOperand& other) : held_(other->Clone(), 1) {}
    TOperand& operator=(const TOperand&) = delete;

    static const I& GetDefault();

    // Destroys the previous object if it was owned and is not the same one.
    void Set(const I* function, int ownership) {
        if (function) {
            held_.Set(function, ownership);
        } else {
            held_.Set(&GetDefault(), 0);
        }
    }

    const I& operator*() const { return *held_.Get(); }
    const I* operator->() const { return held_.Get(); }

    // As a typed value under the name. What was read is owned; an object that belongs to someone else is
    // never changed. A stored null keeps the operand, and so does a failed read in an incremental stream; in
    // any other stream the default takes its place.
    bool Serialize(Serialization::IWriteDataStream& stream, const char* name) const;
    bool DeSerialize(const Serialization::IReadDataStream& stream, const char* name);

private:
    Core::TOwnershipWithClone<const I> held_;
};

template <>
const IConstant& TOperand<IConstant>::GetDefault();
template <>
const IFunction& TOperand<IFunction>::GetDefault();
template <>
const IBinaryFunction& TOperand<IBinaryFunction>::GetDefault();

// For reads and writes that all take place, in order, whatever the others gave.
inline bool AllTrue(std::initializer_list<bool> results) {
    for (const bool result : results)
        if (!result) return false;
    return true;
}

} // namespace Brisk::Math
