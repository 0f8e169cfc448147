#pragma once

#include "core/Geometry.h"

namespace Brisk::DataModel::GUIWidgets {

// How the track and the thumb of an image slider or linear meter fit together. The thumb's centre travels
// along the track, from `marginBefore` pixels inside its start (left or bottom) to `marginAfter` pixels
// inside its end (right or top), and may reach out at both ends.
struct CLinearMeterSize {
    // A coordinate of -1 stands for the middle of the image.
    Core::C2DPoint trackCentre{-1, -1};
    Core::C2DPoint thumbCentre{-1, -1};
    // The thumb's size is that of its largest image; 0 x 0 without one.
    Core::C2DSize track;
    Core::C2DSize thumb;
    int32_t marginBefore = 0;
    int32_t marginAfter = 0;
    bool horizontal = false;

    // The centres with their middles worked out.
    Core::C2DPoint GetTrackCentre() const;
    Core::C2DPoint GetThumbCentre() const;

    // The smallest size that holds the track, and the thumb wherever it stands.
    Core::C2DSize ComputeSize() const;
    // The size that the track gets when the whole gets `size`: the length without the thumb's overhang, and
    // the width that the track has. It undoes ComputeSize.
    Core::C2DSize ComputeTrackSize(Core::C2DSize size) const;

private:
    // What the thumb needs along the track beyond both of its ends.
    int64_t GetOverhang() const;
};

} // namespace Brisk::DataModel::GUIWidgets
