#pragma once

#include "datamodel/controls/ParamViewerConfig.h"

#include <cmath>

namespace Brisk::DataModel::Controls {

// The position of the default value, from which grids, labels, bars and ribbons begin. A logarithmic axis has
// none for a default of 0 and begins at its low end.
inline double GetAxisOrigin(const IParamViewerConfig& axis) {
    const double origin = axis.GetDefaultPosition(false);
    return std::isfinite(origin) ? origin : axis.GetMinPosition(false);
}

} // namespace Brisk::DataModel::Controls
