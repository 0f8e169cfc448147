/*
 * Stores a filter's input values and prepares what changes within a block. CFilterProperties holds
 * one set of values with their flags, and CFilterPropertiesVariations pairs two such sets as the
 * start and end of a block. Sizing and defaults come first, because they allocate. Then each block
 * writes to the end set, ComputeVariations turns the raised flags into steps per sample, and
 * Commit brings both sets level and lowers the flags.
 */
#include "audio/FilterProperties.h"

#include "audio/Filter.h"
#include "datamodel/CaptureValues.h"

#include <algorithm>

namespace Brisk::Audio::DSP {

namespace {

using namespace DataModel::Objects;

// The value type is taken from what the interface's Get returns, and Holder is what keeps the
// value alive inside the item.
template <class Item, class Holder>
using TItemOf = Core::RefCountItem<decltype(std::declval<Item&>().Get()), Holder>;

// Like its overloads below, returns a new item whose first reference belongs to the caller.
IStringItem* CreateDefault(const IConstStringInfo& info) {
    return new TItemOf<IStringItem, Core::CCharString>(info.GetDefaultValue());
}

// The item owns a clone, so it does not depend on the function in the table.
ICurveItem* CreateDefault(const IConstCurveInfo& info) {
    return new TItemOf<ICurveItem, Core::OwnedPtr<const Math::IFunction>>(info.GetDefaultFunction().Clone());
}

ISurfaceItem* CreateDefault(const IConstSurfaceInfo& info) {
    return new TItemOf<ISurfaceItem, Core::OwnedPtr<const Math::IBinaryFunction>>(
        info.GetDefaultFunction().Clone());
}

ICustomPropertyItem* CreateDefault(const IConstCustomPropertyInfo& info) {
    // The table may give no default. The item then gets a newly created value, so it is never
    // built around null.
    const IDynamicPropertyValue* value = info.GetDefaultValue();
    return new TItemOf<ICustomPropertyItem, Core::OwnedPtr<const IDynamicPropertyValue>>(
        value ? value->Clone() : CreateDefaultValue<IDynamicPropertyValue>());
}

// The order must match EPropertyKind, since Resize picks the counts by those constants.
std::array<int32_t, PropertyKindCount> CountInputs(const IFilter& filter) {
    return {filter.GetInputParamsInfo().GetCount(), filter.GetInputStringsInfo().GetCount(),
            filter.GetInputCurvesInfo().GetCount(), filter.GetInputSurfacesInfo().GetCount(),
            filter.GetInputCustomPropertiesInfo().GetCount()};
}

// Values whose flag is raised.
template <class Values, class ConstValues>
void CopyChanged(Values& to, const ConstValues& from, const Containers::IConstVector<Core::IDirty>& flags) {
    // For the shared kinds this passes on a reference to the same item and not a copy of its
    // content.
    for (int32_t i = 0; i < flags.GetCount(); ++i)
        if (flags.GetAt(i).IsDirty()) to.SetValue(i, from.GetValue(i));
}

} // namespace

// Stops at the first raised flag; a kind without inputs has no changes.
bool HasChanges(const IConstFilterProperties& properties, int32_t kind) {
    const auto& flags = properties.GetChangeFlags(kind);
    for (int32_t i = 0; i < flags.GetCount(); ++i)
        if (flags.GetAt(i).IsDirty()) return true;
    return false;
}

template <class Item>
void CFilterProperties::TItems<Item>::SetCount(int32_t count) {
    values.SetCount(count);
    defaults.SetCount(count);
}

template <class Item>
template <class Infos>
void CFilterProperties::TItems<Item>::ResetToDefaults(const Infos& infos) {
    for (int32_t i = 0; i < infos.GetCount(); ++i) {
        Item* const item = CreateDefault(infos.GetAt(i));
        values.SetValue(i, item);
        defaults.SetValue(i, item);
        // Gives back the creator's reference. The two vectors hold one each, so replacing the
        // entry in values still leaves the one in defaults.
        item->Release();
    }
}

template <class Item>
void CFilterProperties::TItems<Item>::Release() {
    // The entries become null but the counts stay, so readers must expect null until new values
    // are set.
    for (int32_t i = 0; i < values.GetCount(); ++i) {
        values.SetValue(i, nullptr);
        defaults.SetValue(i, nullptr);
    }
}

void CFilterProperties::Resize(const IFilter& filter) {
    const auto counts = CountInputs(filter);
    params_.SetCount(counts[PropertyParam]);
    strings_.SetCount(counts[PropertyString]);
    curves_.SetCount(counts[PropertyCurve]);
    surfaces_.SetCount(counts[PropertySurface]);
    customProperties_.SetCount(counts[PropertyCustom]);
    for (size_t kind = 0; kind < counts.size(); ++kind) {
        auto& flags = flags_[kind].GetItems();
        // Only flags beyond the old count are lowered. Going from 3 inputs to 5 clears entries 3
        // and 4, while 0 to 2 keep what they had.
        const int32_t old = flags.GetSize();
        flags.SetSize(counts[kind], false);
        for (int32_t i = old; i < flags.GetSize(); ++i)
            flags[i].ClearDirty();
    }
}

void CFilterProperties::ResetToDefaults(const IFilter& filter) {
    // Comes first, so that each index used below exists.
    Resize(filter);
    const auto& params = filter.GetInputParamsInfo();
    for (int32_t i = 0; i < params.GetCount(); ++i)
        params_.SetValue(i, params.GetAt(i).GetDefault());
    strings_.ResetToDefaults(filter.GetInputStringsInfo());
    curves_.ResetToDefaults(filter.GetInputCurvesInfo());
    surfaces_.ResetToDefaults(filter.GetInputSurfacesInfo());
    customProperties_.ResetToDefaults(filter.GetInputCustomPropertiesInfo());
    // To a reader of the flags, every default counts as a new value.
    for (auto& flags : flags_)
        for (Core::CDirty& flag : flags.GetItems())
            flag.SetDirty();
}

void CFilterProperties::ReleaseValues() {
    strings_.Release();
    curves_.Release();
    surfaces_.Release();
    customProperties_.Release();
}

void CFilterProperties::ClearChangeFlags() {
    for (auto& flags : flags_)
        for (Core::CDirty& flag : flags.GetItems())
            if (flag.IsDirty()) flag.ClearDirty();
}

void CFilterPropertiesVariations::Resize(const IFilter& filter, int32_t vectorCount) {
    start_->Resize(filter);
    end_->Resize(filter);
    // Comes after the sets, because the vectors take their lengths from the flags of end_.
    ResizeVariations(vectorCount);
}

void CFilterPropertiesVariations::ResetToDefaults(const IFilter& filter, int32_t vectorCount) {
    start_->ResetToDefaults(filter);
    end_->ResetToDefaults(filter);
    // Both sets now hold the same defaults, so the next block has nothing to change until someone
    // writes to the end set.
    end_->ClearChangeFlags();
    ResizeVariations(vectorCount);
}

void CFilterPropertiesVariations::ReleaseValues() {
    // Both sets have to let go, since after Commit they can refer to the same items.
    for (CFilterProperties& set : sets_)
        set.ReleaseValues();
}

// At least one vector gets its room, for ComputeVariations must not allocate.
void CFilterPropertiesVariations::ResizeVariations(int32_t vectorCount) {
    for (int32_t kind = 0; kind < PropertyKindCount; ++kind) {
        auto& vectors = variations_[static_cast<size_t>(kind)].GetItems();
        vectors.SetSize(std::max(vectorCount, 1), false);
        for (CDynamicParamsValues& vector : vectors)
            vector.SetCount(end_->GetChangeFlags(kind).GetCount());
        // With a count of 0 one vector has still been given its full length before the list is
        // emptied here.
        vectors.SetSize(std::max(vectorCount, 0), false);
    }
}

void CFilterPropertiesVariations::ComputeVariations(int32_t frames) {
    // A block without frames gets steps of 0 and no division by zero.
    const double perFrame = frames != 0 ? 1.0 / frames : 0.0;
    for (int32_t kind = 0; kind < PropertyKindCount; ++kind) {
        auto& vectors = variations_[static_cast<size_t>(kind)].GetItems();
        const bool changes = HasChanges(*end_, kind);
        vectors.SetSize(changes ? 1 : 0, false);
        if (!changes) continue;
        const auto& flags = end_->GetChangeFlags(kind);
        for (int32_t i = 0; i < flags.GetCount(); ++i) {
            // A parameter going from 2 to 10 in 4 frames gives 1 * 8 * 0.25 = 2 per sample, and a
            // changed string gives 0.25. Without a raised flag the step is 0 even if the values
            // differ, so a writer must not forget the flag.
            double distance = flags.GetAt(i).IsDirty() ? 1.0 : 0.0;
            if (kind == PropertyParam)
                distance *= end_->GetParamValues().GetValue(i) - start_->GetParamValues().GetValue(i);
            vectors[0].SetValue(i, distance * perFrame);
        }
    }
}

// Copies the changed values back first, while the flags still tell which they are, and only then
// swaps and clears. If a parameter went from 2 to 10, both sets hold 10 afterwards, so the next
// block needs to write only what changes again.
void CFilterPropertiesVariations::Commit() {
    const CFilterProperties& end = *end_;
    CopyChanged(start_->GetParamValues(), end.GetParamValues(), end.GetChangeFlags(PropertyParam));
    CopyChanged(start_->GetStringValues(), end.GetStringValues(), end.GetChangeFlags(PropertyString));
    CopyChanged(start_->GetCurveValues(), end.GetCurveValues(), end.GetChangeFlags(PropertyCurve));
    CopyChanged(start_->GetSurfaceValues(), end.GetSurfaceValues(), end.GetChangeFlags(PropertySurface));
    CopyChanged(start_->GetCustomPropertyValues(), end.GetCustomPropertyValues(),
                end.GetChangeFlags(PropertyCustom));
    // The sets trade roles, so a reference from GetEndProperties taken before this call now means
    // the start set and has to be fetched anew.
    std::swap(start_, end_);
    for (CFilterProperties& set : sets_)
        set.ClearChangeFlags();
    // Empty lists mean that nothing changes, until the next ComputeVariations.
    for (CVariations& variations : variations_)
        variations.GetItems().SetSize(0, false);
}

} // namespace Brisk::Audio::DSP
