#pragma once

#include "audio/FilterProperties.h"

#include <array>

namespace Brisk::Audio::DSP {

// A part of a vector, of which it changes to another part or another vector. The vector is not owned; a count
// of -1 follows it to its end.
template <class Interface>
class TVectorRange : public virtual Interface {
public:
    void SetSource(const Interface& source) {
        source_ = &source;
        SetRange(0, -1);
    }
    void SetRange(int32_t first, int32_t count) {
        first_ = first;
        count_ = count;
    }

    int32_t GetCount() const override { return count_ == -1 ? source_->GetCount() - first_ : count_; }

protected:
    const Interface* source_ = nullptr;
    int32_t first_ = 0;

private:
    int32_t count_ = -1;
};

template <class V>
class TValueVectorRange : public TVectorRange<Containers::IConstValueVector<V>> {
public:
    V GetValue(int32_t index) const override { return this->source_->GetValue(this->first_ + index); }
};

// Shows a slice of a larger set of input values, and of its change flags, as a set of its own. It copies
// nothing: the source outlives it.
class CFilterPropertiesAdapter : public virtual IConstFilterProperties {
public:
    explicit CFilterPropertiesAdapter(const IConstFilterProperties& source) { SetSource(source); }
    CFilterPropertiesAdapter(const CFilterPropertiesAdapter&) = delete;
    CFilterPropertiesAdapter& operator=(const CFilterPropertiesAdapter&) = delete;

    // Shows all of it.
    void SetSource(const IConstFilterProperties& source);
    // For one kind of inputs; a count of -1 goes to the end.
    void SetRange(int32_t kind, int32_t first, int32_t count);
    // For a set that holds the values of several such filters in a row.
    void SelectBlock(const IFilter& filter, int32_t index);

    const IConstParamsValues& GetParamValues() const override { return params_; }
    const TIConstItems<IStringItem>& GetStringValues() const override { return strings_; }
    const TIConstItems<ICurveItem>& GetCurveValues() const override { return curves_; }
    const TIConstItems<ISurfaceItem>& GetSurfaceValues() const override { return surfaces_; }
    const TIConstItems<ICustomPropertyItem>& GetCustomPropertyValues() const override {
        return customProperties_;
    }
    const Containers::IConstVector<Core::IDirty>& GetChangeFlags(int32_t kind) const override {
        return flags_[static_cast<size_t>(kind)];
    }

private:
    class CFlagsRange : public TVectorRange<Containers::IConstVector<Core::IDirty>> {
    public:
        const Core::IDirty& GetAt(int32_t index) const override { return source_->GetAt(first_ + index); }
    };

    TValueVectorRange<double> params_;
    TValueVectorRange<IStringItem*> strings_;
    TValueVectorRange<ICurveItem*> curves_;
    TValueVectorRange<ISurfaceItem*> surfaces_;
    TValueVectorRange<ICustomPropertyItem*> customProperties_;
    std::array<CFlagsRange, PropertyKindCount> flags_;
};

// The same for the values of a block of audio, on the audio thread. The source outlives it.
class CFilterPropertiesVariationsAdapter : public virtual IConstFilterPropertiesVariations {
public:
    explicit CFilterPropertiesVariationsAdapter(const IConstFilterPropertiesVariations& source)
        : source_(source), start_(source.GetStartProperties()), end_(source.GetEndProperties()) {}

    // Shows the values of one of several such filters that lie in a row. Comes first with each block of
    // audio, for which the source uses other sets.
    void SelectBlock(const IFilter& filter, int32_t index);

    const IConstFilterProperties& GetStartProperties() const override { return start_; }
    const IConstFilterProperties& GetEndProperties() const override { return end_; }
    const IVariations& GetVariations(int32_t kind) const override {
        return variations_[static_cast<size_t>(kind)];
    }

private:
    // A part of the one vector that there may be.
    class CVariationsRange : public virtual IVariations {
    public:
        void SetRange(const IVariations& source, int32_t first, int32_t count);
        int32_t GetCount() const override { return count_; }
        const IConstParamsValues& GetAt(int32_t) const override { return values_; }

    private:
        TValueVectorRange<double> values_;
        int32_t count_ = 0;
    };

    const IConstFilterPropertiesVariations& source_;
    CFilterPropertiesAdapter start_;
    CFilterPropertiesAdapter end_;
    std::array<CVariationsRange, PropertyKindCount> variations_;
};

} // namespace Brisk::Audio::DSP
