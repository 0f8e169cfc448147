/*
 * Presents the parameters of a hosted effect as the host's own parameter objects, built once from
 * the count, names and labels that the effect gives at loading. Values are not stored here but
 * read from and written to the effect, and text is taken from it where it can supply one.
 */
#include "hosting/vst/VSTHostParamsAdapter.h"

#include <utility>

namespace Brisk::Audio::VSTHost {

using namespace DataModel::Objects;

namespace {

// Only the plug-in can print its values, and only the one that it has.
class CValueToText : public virtual IParamValueToText {
public:
    CValueToText(CVSTEffect effect, int32_t index) : effect_(std::move(effect)), index_(index) {}

    void ValueToText(char*& text, double value) const override {
        std::string display;
        // The plug-in prints its present value, so its text fits no other one. The comparison is
        // made in float, as the plug-in's value is a float and a double such as 0.1 would never
        // equal it.
        if (static_cast<float>(value) == effect_->GetParameter(index_))
            display = effect_->GetText(effGetParamDisplay, index_);
        if (display.empty())
            FormatParamValue(text, EParamType::Real, value);
        else
            text = Core::CCharString(display.c_str()).Detach();
    }
    bool TextToValue(const char* text, double& value) const override {
        return ParseParamValue(text, value, EParamType::Real);
    }
    IParamValueToText* Clone() const override { return new CValueToText(effect_, index_); }

private:
    CVSTEffect effect_;
    int32_t index_;
};

} // namespace

CVSTHostParamAdapter::CVSTHostParamAdapter(CVSTEffect effect, int32_t index)
    : effect_(std::move(effect)),
      index_(index),
      info_(EParamType::Real, effect_->GetText(effGetParamName, index).c_str(),
            effect_->GetText(effGetParamLabel, index).c_str(), "", new CValueToText(effect_, index), nullptr,
            0, 1, 0) {}

void CVSTHostParamAdapter::SetValue(double value) {
    const auto newValue = static_cast<float>(value);
    // Setting the value that is already there, after rounding to float, neither reaches the
    // plug-in nor notifies listeners.
    if (newValue == effect_->GetParameter(index_)) return;
    effect_->SetParameter(index_, newValue);
    NotifyAutomated();
}

CVSTHostParamsAdapter::CVSTHostParamsAdapter(const CVSTEffect& effect) {
    for (int32_t i = 0; i < effect->Count(&AEffect::numParams); ++i)
        Emplace(effect, i);
}

} // namespace Brisk::Audio::VSTHost
