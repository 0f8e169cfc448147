#pragma once

#include "core/serialization/MemDataObject.h"

namespace Brisk::Audio::VSTHost {

// The stored state of a plug-in that is not there to take it:
//
//   "version"                         2; a state without it is from version 1, which had no programs
//   "bypassed", "uniqueID"            the host's bypass, and whose state it is
//   "chunk", or "p0", "p1" and so on  the plug-in's own data, or the values of its parameters
//   "programNumber", "programName"
class CVSTStateData : public virtual Serialization::ISerializable {
public:
    static constexpr int32_t Version = 2;

    bool Serialize(Serialization::IWriteDataStream& stream) const override { return data_.WriteTo(stream); }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

    // For a plug-in, which writes and reads itself.
    Serialization::CMemDataObject& GetData() { return data_; }

private:
    Serialization::CMemDataObject data_;
};

} // namespace Brisk::Audio::VSTHost
