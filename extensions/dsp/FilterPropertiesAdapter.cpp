#include "extensions/dsp/FilterPropertiesAdapter.h"

#include "audio/Filter.h"

namespace Brisk::Audio::DSP {

void CFilterPropertiesAdapter::SetSource(const IConstFilterProperties& source) {
    params_.SetSource(source.GetParamValues());
    strings_.SetSource(source.GetStringValues());
    curves_.SetSource(source.GetCurveValues());
    surfaces_.SetSource(source.GetSurfaceValues());
    customProperties_.SetSource(source.GetCustomPropertyValues());
    for (int32_t kind = 0; kind < PropertyKindCount; ++kind)
        flags_[static_cast<size_t>(kind)].SetSource(source.GetChangeFlags(kind));
}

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
    // In the order of the kinds.
    const int32_t counts[] = {filter.GetInputParamsInfo().GetCount(), filter.GetInputStringsInfo().GetCount(),
                              filter.GetInputCurvesInfo().GetCount(),
                              filter.GetInputSurfacesInfo().GetCount(),
                              filter.GetInputCustomPropertiesInfo().GetCount()};
    for (int32_t kind = 0; kind < PropertyKindCount; ++kind)
        SetRange(kind, counts[kind] * index, counts[kind]);
}

} // namespace Brisk::Audio::DSP
