#pragma once

#include "datamodel/controls/AxisOrigin.h"

#include <algorithm>
#include <cmath>

namespace Brisk::DataModel::GUIWidgets {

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

    double GetCount() const { return count_; }
    double GetOrigin() const { return origin_; }
    double GetStep() const { return step_; }

    // Visit every step above the origin, then every one below it, until the visitor returns false. Those that
    // are farther outside than the view is long are left out.
    template <class Visitor>
    void VisitAbove(Visitor&& visit) const {
        Visit(-1 - origin_, step_, visit);
    }
    template <class Visitor>
    void VisitBelow(Visitor&& visit) const {
        Visit(origin_ - 2, -step_, visit);
    }

private:
    template <class Visitor>
    void Visit(double hidden, double step, Visitor&& visit) const {
        double position = origin_ + step * std::max(1.0, std::floor(hidden / step_));
        // An origin so far away that a step does not move it would never come into view.
        for (double left = 4 / step_ + 4; left > 0 && visit(position); --left)
            position += step;
    }

    double origin_;
    double count_;
    double step_;
};

} // namespace Brisk::DataModel::GUIWidgets
