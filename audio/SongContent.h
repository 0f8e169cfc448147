#pragma once

namespace Brisk::Audio::DSP {

// Answered by the values of a custom property that hold a part of the song, such as its vocal. Presets may
// bring some, but never take away what is there, and new instances begin without any.
class ISongContent {
public:
    static constexpr const char* InterfaceId = "{3C0B6D9E-5A41-4E0F-9A52-7D1E6B8F2C34}";

    virtual ~ISongContent() = default;
    virtual bool HasContent() const = 0;
};

} // namespace Brisk::Audio::DSP
