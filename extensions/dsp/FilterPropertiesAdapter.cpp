/*
 * Narrows sets of filter inputs to the part that belongs to one filter, by moving ranges over the
 * source's vectors. SelectBlock asks the filter how many inputs of each kind it has and turns its
 * index into a range per kind. The variations adapter does this for the start and end values and
 * for the variations between them, after fetching the current sets from its source again.
 */
#include "extensions/dsp/FilterPropertiesAdapter.h"

#include "audio/Filter.h"

namespace Brisk::Audio::DSP {

namespace {

// By kind.
std::array<int32_t, PropertyKindCount> GetInputCounts(const IFilter& filter) {
    // The order must match the kind constants in SetRange, since SelectBlock uses the position as
    // the kind.
    return {filter.GetInputParamsInfo().GetCount(), filter.GetInputStringsInfo().GetCount(),
            filter.GetInputCurvesInfo().GetCount(), filter.GetInputSurfacesInfo().GetCount(),
            filter.GetInputCustomPropertiesInfo().GetCount()};
}

} // namespace

// Also resets every range to the whole vector, so a range has to be set after the source.
void CFilterPropertiesAdapter::SetSource(const IConstFilterProperties& source) {
    params_.SetSource(source.GetParamValues());
    strings_.SetSource(source.GetStringValues());
    curves_.SetSource(source.GetCurveValues());
    surfaces_.SetSource(source.GetSurfaceValues());
    customProperties_.SetSource(source.GetCustomPropertyValues());
    for (int32_t kind = 0; kind < PropertyKindCount; ++kind)
        flags_[static_cast<size_t>(kind)].SetSource(source.GetChangeFlags(kind));
}

// Flags and values move together, so that one index means the same input in both. The kind must be
// valid: it indexes the array before the switch.
void CFilterPropertiesAdapter::SetRange(int32_t kind, int32_t first, int32_t count) {
    flags_[static_cast<size_t>(kind)].SetRange(first, count);
    switch (kind) {
    case PropertyParam:
        return params_.SetRange(first, count);
    case PropertyString:
        return strings_.SetRange(first, count);
    case PropertyCurve:
        return curves_.SetRange(first, count);
    case PropertySurface:
        return surfaces_.SetRange(first, count);
    case PropertyCustom:
        return customProperties_.SetRange(first, count);
    }
}

void CFilterPropertiesAdapter::SelectBlock(const IFilter& filter, int32_t index) {
    int32_t kind = 0;
    // With 3 parameters and index 2 the range starts at 6 and holds 3. Positions count from the
    // start of the source, not from the range before.
    for (const int32_t count : GetInputCounts(filter))
        SetRange(kind++, count * index, count);
}

void CFilterPropertiesVariationsAdapter::SelectBlock(const IFilter& filter, int32_t index) {
    start_.SetSource(source_.GetStartProperties());
    start_.SelectBlock(filter, index);
    end_.SetSource(source_.GetEndProperties());
    end_.SelectBlock(filter, index);
    int32_t kind = 0;
    for (const int32_t count : GetInputCounts(filter)) {
        variations_[static_cast<size_t>(kind)].SetRange(source_.GetVariations(kind), count * index, count);
        ++kind;
    }
}

void CFilterPropertiesVariationsAdapter::CVariationsRange::SetRange(const IVariations& source, int32_t first,
                                                                    int32_t count) {
    count_ = source.GetCount();
    // Without variations there is no first vector to fetch; values_ keeps its former state, and
    // GetAt must not be used.
    if (count_ == 0) return;
    values_.SetSource(source.GetAt(0));
    values_.SetRange(first, count);
}

} // namespace Brisk::Audio::DSP
