#pragma once

#include "audio/ParamsValues.h"
#include "core/Dirty.h"
#include "core/RefCountItem.h"
#include "core/containers/InterfaceVector.h"
#include "datamodel/CaptureObject.h"

#include <array>
#include <utility>

// A filter's input values: one value and one change flag per input, in the order of the filter's input
// tables. Whoever owns the filter writes and reads them on one thread at a time, which during processing is
// the audio thread.
namespace Brisk::Audio::DSP {

class IFilter;

// The kinds of inputs, by which flags and variations are asked for.
enum EPropertyKind : int32_t {
    PropertyParam,
    PropertyString,
    PropertyCurve,
    PropertySurface,
    PropertyCustom
};
constexpr int32_t PropertyKindCount = 5;

// All but parameters are shared, immutable values; an entry may be null. Vectors of them hold a reference on
// each: SetValue takes one on the new item and gives back the old one's.
using IStringItem = Core::IRefCountItem<const char*>;
using ICurveItem = Core::IRefCountItem<const Math::IFunction&>;
using ISurfaceItem = Core::IRefCountItem<const Math::IBinaryFunction&>;
using ICustomPropertyItem = Core::IRefCountItem<const DataModel::Objects::IDynamicPropertyValue&>;

template <class Item>
using TIConstItems = Containers::IConstValueVector<Item*>;
template <class Item>
using TIItems = Containers::IValueVector<Item*>;

class IConstFilterProperties {
public:
    virtual ~IConstFilterProperties() = default;
    // In each parameter's own units.
    virtual const IConstParamsValues& GetParamValues() const = 0;
    virtual const TIConstItems<IStringItem>& GetStringValues() const = 0;
    virtual const TIConstItems<ICurveItem>& GetCurveValues() const = 0;
    virtual const TIConstItems<ISurfaceItem>& GetSurfaceValues() const = 0;
    virtual const TIConstItems<ICustomPropertyItem>& GetCustomPropertyValues() const = 0;
    virtual const Containers::IConstVector<Core::IDirty>& GetChangeFlags(int32_t kind) const = 0;
};

// The writer raises the flag of each value that it changes.
class IFilterProperties : public virtual IConstFilterProperties {
public:
    using IConstFilterProperties::GetChangeFlags;
    using IConstFilterProperties::GetCurveValues;
    using IConstFilterProperties::GetCustomPropertyValues;
    using IConstFilterProperties::GetParamValues;
    using IConstFilterProperties::GetStringValues;
    using IConstFilterProperties::GetSurfaceValues;
    virtual IParamsValues& GetParamValues() = 0;
    virtual TIItems<IStringItem>& GetStringValues() = 0;
    virtual TIItems<ICurveItem>& GetCurveValues() = 0;
    virtual TIItems<ISurfaceItem>& GetSurfaceValues() = 0;
    virtual TIItems<ICustomPropertyItem>& GetCustomPropertyValues() = 0;
    virtual Containers::IVector<Core::IDirty>& GetChangeFlags(int32_t kind) = 0;
};

// Whether a flag of the kind is raised.
bool HasChanges(const IConstFilterProperties& properties, int32_t kind);

// A reference to a shared value.
template <class Item>
class TItemReference {
public:
    TItemReference(Item* item = nullptr) : item_(item) {
        if (item_) item_->AddRef();
    }
    TItemReference(const TItemReference& other) : TItemReference(other.item_) {}
    TItemReference(TItemReference&& other) noexcept : item_(std::exchange(other.item_, nullptr)) {}
    TItemReference& operator=(TItemReference other) noexcept {
        std::swap(item_, other.item_);
        return *this;
    }
    ~TItemReference() {
        if (item_) item_->Release();
    }
    operator Item*() const { return item_; }
    Item* operator->() const { return item_; }

private:
    Item* item_;
};

class CFilterProperties : public virtual IFilterProperties {
public:
    // One entry for each of the filter's inputs. Keeps values and flags, and all memory.
    void Resize(const IFilter& filter);
    // The same, with the inputs' default values and every flag raised.
    void ResetToDefaults(const IFilter& filter);
    // Lets go of everything shared. Parameters stay.
    void ReleaseValues();
    // Audio thread.
    void ClearChangeFlags();

    const IConstParamsValues& GetParamValues() const override { return params_; }
    const TIConstItems<IStringItem>& GetStringValues() const override { return strings_.values; }
    const TIConstItems<ICurveItem>& GetCurveValues() const override { return curves_.values; }
    const TIConstItems<ISurfaceItem>& GetSurfaceValues() const override { return surfaces_.values; }
    const TIConstItems<ICustomPropertyItem>& GetCustomPropertyValues() const override {
        return customProperties_.values;
    }
    const Containers::IConstVector<Core::IDirty>& GetChangeFlags(int32_t kind) const override {
        return flags_[static_cast<size_t>(kind)];
    }
    IParamsValues& GetParamValues() override { return params_; }
    TIItems<IStringItem>& GetStringValues() override { return strings_.values; }
    TIItems<ICurveItem>& GetCurveValues() override { return curves_.values; }
    TIItems<ISurfaceItem>& GetSurfaceValues() override { return surfaces_.values; }
    TIItems<ICustomPropertyItem>& GetCustomPropertyValues() override { return customProperties_.values; }
    Containers::IVector<Core::IDirty>& GetChangeFlags(int32_t kind) override {
        return flags_[static_cast<size_t>(kind)];
    }

private:
    // The defaults are kept beside the values: when the audio thread replaces the last use of one, it must
    // not be the one to free it.
    template <class Item>
    struct TItems {
        using Vector = Containers::ValueVector<Item*, TItemReference<Item>>;

        void SetCount(int32_t count);
        template <class Infos>
        void ResetToDefaults(const Infos& infos);
        void Release();

        Vector values;
        Vector defaults;
    };

    CDynamicParamsValues params_;
    TItems<IStringItem> strings_;
    TItems<ICurveItem> curves_;
    TItems<ISurfaceItem> surfaces_;
    TItems<ICustomPropertyItem> customProperties_;
    std::array<CoreUtilities::TDynamicCollection<Core::CDirty, Core::IDirty>, PropertyKindCount> flags_;
};

// The values of one block: those in force at its start, those to reach by its end, and how to get there.
class IConstFilterPropertiesVariations {
public:
    using IVariations = Containers::IConstVector<IConstParamsValues>;

    virtual ~IConstFilterPropertiesVariations() = default;
    virtual const IConstFilterProperties& GetStartProperties() const = 0;
    // Its flags tell what changes in this block.
    virtual const IConstFilterProperties& GetEndProperties() const = 0;
    // Empty when nothing of the kind changes. Otherwise one vector: for parameters what to add per sample,
    // for the other kinds 1 / frames; 0 for inputs that stay.
    virtual const IVariations& GetVariations(int32_t kind) const = 0;
};

// Before a block its owner writes new values into the end properties and raises their flags, then calls
// ComputeVariations; after the block, Commit. These run on the audio thread, the others while nothing is
// processed.
class CFilterPropertiesVariations : public virtual IConstFilterPropertiesVariations {
public:
    CFilterPropertiesVariations() = default;
    CFilterPropertiesVariations(const CFilterPropertiesVariations&) = delete;
    CFilterPropertiesVariations& operator=(const CFilterPropertiesVariations&) = delete;

    // `vectorCount` is the number of vectors for which each list of variations has room; one is in use.
    void Resize(const IFilter& filter, int32_t vectorCount);
    // The start properties keep their flags raised.
    void ResetToDefaults(const IFilter& filter, int32_t vectorCount);
    void ReleaseValues();

    void ComputeVariations(int32_t frames);
    // What the block ended with becomes what the next one starts with.
    void Commit();

    const IConstFilterProperties& GetStartProperties() const override { return *start_; }
    const IConstFilterProperties& GetEndProperties() const override { return *end_; }
    IFilterProperties& GetEndProperties() { return *end_; }
    const IVariations& GetVariations(int32_t kind) const override {
        return variations_[static_cast<size_t>(kind)];
    }

private:
    using CVariations =
        CoreUtilities::TDynamicCollection<CDynamicParamsValues, IConstParamsValues, IVariations>;

    void ResizeVariations(int32_t vectorCount);

    CFilterProperties sets_[2];
    CFilterProperties* start_ = &sets_[0];
    CFilterProperties* end_ = &sets_[1];
    std::array<CVariations, PropertyKindCount> variations_;
};

} // namespace Brisk::Audio::DSP
