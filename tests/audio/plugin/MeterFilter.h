/*
 * Gives the tests a filter whose dealings with the plug-in can be followed from outside.
 * OnUpdateOutputs raises the count, and PublishOutputs then writes it into the text and marks the
 * text as changed. The getters hand out the filter's own values by reference, and tests set level
 * and read inputsSet directly.
 */
#pragma once

#include "core/serialization/DataStream.h"
#include "tests/audio/DelayFilter.h"

#include <cstdio>

namespace Brisk::Audio::DSP {

// A delay filter that has inputs and outputs of every sort: it counts its publications in an output parameter
// "Count" and, twice in a row, in an output text, so that a text read in mid-change shows.
class CMeterFilter : public CDelayFilter {
public:
    // With an internal state the plug-in locks its processing.
    explicit CMeterFilter(bool hasInternalState = false) : hasInternalState_(hasInternalState) {
        inputCurves_.SetSize(1);
        inputSurfaces_.SetSize(1);
        inputCustomProperties_.SetSize(1);
        hostOutputParams_.SetSize(1);
        // With 1 as the top, a level of 0.5 is half the range and goes out as controller value 64.
        hostOutputParams_.GetAt(0).SetMax(1);
        outputParams_.SetSize(1);
        // The count rises by one with each update, so its range must reach far beyond 1.
        outputParams_.GetAt(0).SetMax(1e9);
        outputStrings_.SetSize(1);
        textDirty_.SetSize(1);
    }

    void SetInputProperties(const IConstFilterProperties& properties) override {
        CDelayFilter::SetInputProperties(properties);
        ++inputsSet;
    }
    Serialization::ISerializable* GetInternalState() override {
        // Null says that there is no internal state to save, load or lock for.
        if (!hasInternalState_) return nullptr;
        return &internalState_;
    }

    void PublishOutputs() override {
        const auto count = static_cast<long>(count_.GetValue(0));
        // Two numbers of at most 20 characters, a space and the closing zero make 42, which fits
        // the 48 of the buffer.
        std::snprintf(text_.text, sizeof text_.text, "%ld %ld", count, count);
        textDirty_.GetAt(0).SetDirty();
    }
    const IConstParamsValues& GetHostOutputParamsValues() const override { return level; }
    const IConstParamsValues& GetOutputParamsValues() const override { return count_; }
    const IStringsValues& GetOutputStringsValues() const override { return text_; }
    IDirtyFlags& GetOutputStringsDirty() override { return textDirty_; }

    CParamsValues level{1};
    int inputsSet = 0;

protected:
    void OnUpdateOutputs() override { count_.SetValue(0, count_.GetValue(0) + 1); }

private:
    struct CText : public virtual IStringsValues {
        int32_t GetCount() const override { return 1; }
        // There is one text, so the index does not matter.
        const char* GetValue(int32_t) const override { return text; }
        char text[48] = "";
    };
    struct CInternalState : public virtual Serialization::ISerializable {
        bool Serialize(Serialization::IWriteDataStream& stream) const override {
            return stream.WriteInt("value", value);
        }
        bool DeSerialize(const Serialization::IReadDataStream& stream) override {
            return stream.ReadInt("value", value);
        }
        int32_t value = 0;
    };

    bool hasInternalState_;
    CInternalState internalState_;
    CParamsValues count_{1};
    CText text_;
    CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty> textDirty_;
};

} // namespace Brisk::Audio::DSP
