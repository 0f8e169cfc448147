#pragma once

#include "datamodel/controls/AxisOrigin.h"
#include "gui/graphics/DrawSurface.h"

#include <algorithm>
#include <cmath>

namespace Brisk::DataModel::GUIWidgets {

// The pixels along one side of a drawing that are worth a thought. Only a drawing that is larger than every
// screen asks the surface which of them can be seen: what lies at its edge may reach in.
struct CVisiblePixels {
    CVisiblePixels(const Graphics::IDrawSurface& surface, int length, bool horizontal) : last(length) {
        constexpr int Large = 1 << 14;
        constexpr int Edge = 1 << 10;
        isPart = length > Large;
        if (!isPart) return;
        const Core::C2DRectangle clip = surface.GetClipRect();
        first = std::max(first, double(horizontal ? clip.origin.x : clip.origin.y) - Edge);
        last = std::min(last, first + (horizontal ? clip.size.width : clip.size.height) + 2.0 * Edge);
    }

    // Counted from the other end.
    CVisiblePixels Reverse(int length) const {
        CVisiblePixels result(*this);
        result.first = length - last;
        result.last = length - first;
        return result;
    }

    double first = 0;
    double last;
    bool isPart;
};

// Where the lines and labels of an axis stand: at the origin and every step from there, both ways.
class CAxisSteps {
public:
    // An axis without positions has `continuousCount`. More than one for each pixel look like one.
    CAxisSteps(const Controls::IParamViewerConfig& axis, int continuousCount, int pixels)
        : origin_(GetAxisOrigin(axis)) {
        const double positions = axis.GetVisiblePositionsCount();
        count_ = std::isfinite(origin_) ? positions == -1 ? continuousCount : positions : 0;
        step_ = 1 / (std::min<double>(count_, pixels) - 1);
    }

    // Leaves out the steps that are farther away than the next one outside.
    void ShowOnly(double first, double last) {
        first_ = std::max(first_, first);
        last_ = std::min(last_, last);
    }

    double GetCount() const { return count_; }
    double GetOrigin() const { return origin_; }
    double GetStep() const { return step_; }

    // Visit every step above the origin, then every one below it, until the visitor returns false. Those that
    // are farther outside than the view is long are left out.
    template <class Visitor>
    void VisitAbove(Visitor&& visit) const {
        Visit(first_ - origin_, step_, visit);
    }
    template <class Visitor>
    void VisitBelow(Visitor&& visit) const {
        Visit(origin_ - last_, -step_, visit);
    }

private:
    template <class Visitor>
    void Visit(double hidden, double step, Visitor&& visit) const {
        double position = origin_ + step * std::max(1.0, std::floor(hidden / step_));
        // An origin so far away that a step does not move it would never come into view.
        for (double left = (last_ - first_) / step_ + 4; left > 0 && visit(position); --left)
            position += step;
    }

    double origin_;
    double count_;
    double step_;
    double first_ = -1;
    double last_ = 2;
};

} // namespace Brisk::DataModel::GUIWidgets
