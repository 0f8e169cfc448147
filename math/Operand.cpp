/*
 * Picks the shared default for each kind of operand and stores or restores the held object,
 * reading into an owned object but leaving a borrowed one untouched.
 */
#include "math/Operand.h"

#include "core/serialization/TypeSerializer.h"
#include "math/Constant.h"
#include "math/FunctionsLibrary.h"

namespace Brisk::Math {

template <>
const IConstant& TOperand<IConstant>::GetDefault() {
    return FunctionsLibrary::GetShared<CConstant>();
}

template <>
const IFunction& TOperand<IFunction>::GetDefault() {
    return FunctionsLibrary::GetIdentity();
}

template <>
const IBinaryFunction& TOperand<IBinaryFunction>::GetDefault() {
    return FunctionsLibrary::GetAverage();
}

template <class I>
bool TOperand<I>::Serialize(Serialization::IWriteDataStream& stream, const char* name) const {
    return stream.WriteObject(name, Serialization::CTypeSerializer(held_.Get()));
}

template <class I>
bool TOperand<I>::DeSerialize(const Serialization::IReadDataStream& stream, const char* name) {
    const bool isIncremental = stream.IsIncremental();
    // Incremental data holds only changes, so they need a full object to land on: a borrowed one,
    // such as the default, is cloned first.
    if (isIncremental && !held_.IsOwned()) held_.Set(held_.Get()->Clone(), 1);
    // Only others must not change an owned object; it was never made as a constant.
    I* function = held_.IsOwned() ? const_cast<I*>(held_.Get()) : nullptr;
    Serialization::TRuntimeDeSerializer<I> reader(&function);
    if (!stream.ReadObject(name, reader)) {
        if (!isIncremental) Set(nullptr, 0);
        return false;
    }
    // After a read in place this is the pointer already held, which Set does not destroy. A null
    // is passed over, so the operand is never without an object.
    if (function) held_.Set(function, 1);
    return true;
}

// The bodies above are visible only here, so another contract needs its own line and its own
// GetDefault.
template class TOperand<IConstant>;
template class TOperand<IFunction>;
template class TOperand<IBinaryFunction>;

} // namespace Brisk::Math
