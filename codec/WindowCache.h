#pragma once

#include <Eigen/Core>

namespace swk::core::math {

// Symmetric windows of any length. Each thread's last window is kept, so that asking for the same length
// again costs no cosine; at most ten threads keep one. Any thread may ask.
class QuickHamming {
public:
    Eigen::VectorXd Get(const int& length) const;
    Eigen::VectorXf GetSingle(const int& length) const;
};

class QuickHanning {
public:
    Eigen::VectorXd Get(const int& length) const;
    Eigen::VectorXf GetSingle(const int& length) const;
};

} // namespace swk::core::math
