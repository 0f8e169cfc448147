#pragma once

#include "core/serialization/MemDataObject.h"

namespace Brisk::Audio::AUHost {

// The stored state of an Audio Unit that is not there to take it:
//
//   "version"                                             1
//   "bypassed"                                            the host's bypass
//   "auId.type", "auId.subType" and "auId.manufacturer"   whose state it is
//   "chunk"                                               the unit's class info, a binary property list
class CAUStateData : public virtual Serialization::ISerializable {
public:
    static constexpr int32_t Version = 1;

    bool Serialize(Serialization::IWriteDataStream& stream) const override { return data_.WriteTo(stream); }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    // For a unit, which reads itself.
    const Serialization::CMemDataObject& GetData() const { return data_; }

private:
    Serialization::CMemDataObject data_;
};

} // namespace Brisk::Audio::AUHost
