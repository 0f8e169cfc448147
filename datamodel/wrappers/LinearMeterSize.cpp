/*
 * Works out the pixel size of a whole meter from its track and thumb, and the track's size from
 * that of the whole. Along the course both directions use the same overhang, added in one and
 * subtracted in the other. Across it, the two images are lined up by their centres. Sums are made
 * in 64 bits and brought into range by ToPixels at the end.
 */
#include "datamodel/wrappers/LinearMeterSize.h"

#include <algorithm>
#include <limits>

namespace Brisk::DataModel::GUIWidgets {

namespace {

Core::C2DPoint Resolve(Core::C2DPoint centre, Core::C2DSize size) {
    // The middle is rounded down: a length of 5 gives 2 and 4 gives 1. An empty image gives 0.
    const auto resolve = [](int32_t given, int32_t length) { return given == -1 ? (length - 1) / 2 : given; };
    return {resolve(centre.x, size.width), resolve(centre.y, size.height)};
}

// Centres and margins come from skin files and may be anything.
int32_t ToPixels(int64_t length) {
    return static_cast<int32_t>(std::clamp<int64_t>(length, 0, std::numeric_limits<int32_t>::max()));
}

// Both images side by side with their centres on one line.
int32_t GetBreadth(int64_t track, int64_t trackCentre, int64_t thumb, int64_t thumbCentre) {
    // The result can exceed both images: a track of 10 centred at 2 and a thumb of 6 centred at 4
    // need 8 + 4 = 12.
    return ToPixels(std::max(track - trackCentre, thumb - thumbCentre) + std::max(trackCentre, thumbCentre));
}

} // namespace

Core::C2DPoint CLinearMeterSize::GetTrackCentre() const { return Resolve(trackCentre, track); }
Core::C2DPoint CLinearMeterSize::GetThumbCentre() const { return Resolve(thumbCentre, thumb); }

Core::C2DSize CLinearMeterSize::ComputeSize() const {
    const Core::C2DPoint trackAt = GetTrackCentre();
    const Core::C2DPoint thumbAt = GetThumbCentre();
    if (horizontal)
        return {ToPixels(track.width + GetOverhang()),
                GetBreadth(track.height, trackAt.y, thumb.height, thumbAt.y)};
    return {GetBreadth(track.width, trackAt.x, thumb.width, thumbAt.x),
            ToPixels(track.height + GetOverhang())};
}

Core::C2DSize CLinearMeterSize::ComputeTrackSize(Core::C2DSize size) const {
    // A size shorter than the overhang leaves a track of length 0.
    if (horizontal) return {ToPixels(size.width - GetOverhang()), track.height};
    return {track.width, ToPixels(size.height - GetOverhang())};
}

int64_t CLinearMeterSize::GetOverhang() const {
    const int64_t length = horizontal ? thumb.width : thumb.height;
    // Without a thumb, a negative margin would otherwise still count as overhang.
    if (length == 0) return 0;
    // The leading edge is the start of a horizontal course, but the end of a vertical one.
    const int64_t before = horizontal ? GetThumbCentre().x : GetThumbCentre().y;
    const int64_t leadingMargin = horizontal ? marginBefore : marginAfter;
    const int64_t trailingMargin = horizontal ? marginAfter : marginBefore;
    // The centre pixel belongs to neither side, hence the 1. A horizontal thumb of 11 centred at
    // 5, with margins 2 and 0, reaches out by 3 + 5 = 8.
    return std::max<int64_t>(0, before - leadingMargin) +
           std::max<int64_t>(0, length - 1 - before - trailingMargin);
}

} // namespace Brisk::DataModel::GUIWidgets
