#pragma once

#include "sdk/vst2/Interface.h"

#include <string>
#include <string_view>
#include <vector>

// A plug-in instance as its host works with it. Nothing that the plug-in throws gets out, and a text without
// an end is cut. GUI thread, but for what says otherwise.
class VstHostedEffect {
public:
    // Whoever made the plug-in closes it.
    explicit VstHostedEffect(AEffect* effect = nullptr) : effect_(effect) {}

    // False for a plug-in that refused, and for a record that no host can work with.
    static bool IsUsable(const AEffect* effect);

    // Null once it is closed. All requests then answer 0 or an empty text.
    AEffect* Get() const { return effect_; }
    // Ends the plug-in's life.
    void Close();

    intptr_t Send(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* ptr = nullptr,
                  float opt = 0) const noexcept;
    std::string GetText(int32_t opcode, int32_t index = 0) const;
    bool CanDo(const char* text) const { return Send(effCanDo, 0, 0, const_cast<char*>(text)) == 1; }
    bool HasFlag(int32_t flag) const { return effect_ && (effect_->flags & flag) != 0; }
    // One of the plug-in's numbers, as in Count(&AEffect::numInputs). It may change at any time, and may be
    // none; the answer is always one that a host can work with.
    int32_t Count(int32_t AEffect::*number) const;

    // The plug-in's own memory, valid until the next request. Empty when it has none to give.
    std::string_view GetChunk(bool isPreset = false) const;

    // Any thread. The index is the plug-in's to check.
    float GetParameter(int32_t index) const noexcept;
    void SetParameter(int32_t index, float value) const noexcept;

    // Audio thread. After a failure the outputs are silent, and also when the plug-in has more channels than
    // there are here.
    void Process(std::vector<float*>& inputs, std::vector<float*>& outputs, int32_t frames) const noexcept;

private:
    AEffect* effect_;
};
