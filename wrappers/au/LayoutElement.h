/*
 * Adds to a bus type the calls by which a host reads, sets and removes a channel layout, and keeps
 * that layout in one optional.
 */
#pragma once

#include "sdk/au/AUElement.h"

namespace BriskExt::AUPlugin {

// A bus with a channel layout, for the one host that wants its units to have them.
template <class Element>
class TLayoutElement : public Element {
public:
    UInt32 GetChannelLayoutTags(AudioChannelLayoutTag* tags) override {
        if (tags) *tags = kAudioChannelLayoutTag_UseChannelDescriptions;
        return 1;
    }

    UInt32 GetAudioChannelLayout(AudioChannelLayout* layout, bool& writable) override {
        // A layout for another channel count is stale: one kept for 2 channels is replaced by a
        // fresh one when the bus has 6.
        if (!layout_ || layout_->NumberChannels() != this->NumberChannels())
            layout_.emplace(this->NumberChannels());
        // The record ends in a list of varying length, so the size comes from its content. A null
        // layout asks for the size alone.
        const auto size = static_cast<UInt32>(CAAudioChannelLayout::GetSize(layout_->Get()));
        if (layout) std::memcpy(layout, &layout_->Get(), size);
        writable = true;
        return size;
    }

    OSStatus SetAudioChannelLayout(const AudioChannelLayout& layout) override {
        if ((layout.mChannelLayoutTag & 0xFFFF) != this->NumberChannels())
            return kAudioUnitErr_InvalidPropertyValue;
        layout_.emplace(layout);
        return noErr;
    }

    OSStatus RemoveAudioChannelLayout() override {
        layout_.reset();
        return noErr;
    }

private:
    std::optional<CAAudioChannelLayout> layout_;
};

} // namespace BriskExt::AUPlugin
