#pragma once

#include "audio/ParamsValues.h"
#include "datamodel/ObjectInfo.h"

#include <vector>

// Presets that a filter carries in its code. They never change, so any thread may read them.
namespace Brisk::Audio::DSP {

class ILegacyPreset {
public:
    virtual ~ILegacyPreset() = default;
    // 0 sets the parameters to the values; 1 gives a random value to each parameter whose value here is not
    // 0.
    virtual uint32_t GetType() const = 0;
    // Both null when there is none.
    virtual const char* GetName() const = 0;
    virtual const char* GetComment() const = 0;
    // By the filter's parameters, without the plug-in's "Bypass".
    virtual const IConstParamsValues& GetValues() const = 0;
};

class ILegacyPresets {
public:
    virtual ~ILegacyPresets() = default;
    virtual int32_t GetCount() const = 0;
    // How many are of type 0.
    virtual int32_t GetValuePresetCount() const = 0;
    // The index is not checked.
    virtual const ILegacyPreset& Get(int32_t index) const = 0;
};

class CLegacyPreset : public virtual ILegacyPreset {
public:
    CLegacyPreset(uint32_t type, const char* name, const char* comment, int32_t count, const double* values)
        : type_(type), name_(name), comment_(comment), values_(count, values) {}

    uint32_t GetType() const override { return type_; }
    const char* GetName() const override { return name_.Get(); }
    const char* GetComment() const override { return comment_.Get(); }
    const IConstParamsValues& GetValues() const override { return values_; }

private:
    uint32_t type_;
    DataModel::CNullableText name_;
    DataModel::CNullableText comment_;
    CParamsValues values_;
};

class CLegacyPresets : public virtual ILegacyPresets {
public:
    // Copies the presets.
    explicit CLegacyPresets(int32_t count = 0, const CLegacyPreset* presets = nullptr);

    int32_t GetCount() const override { return static_cast<int32_t>(presets_.size()); }
    int32_t GetValuePresetCount() const override { return valuePresetCount_; }
    const ILegacyPreset& Get(int32_t index) const override { return presets_[static_cast<size_t>(index)]; }

private:
    std::vector<CLegacyPreset> presets_;
    int32_t valuePresetCount_ = 0;
};

} // namespace Brisk::Audio::DSP
