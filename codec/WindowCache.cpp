/*
 * Serves symmetric cosine windows from four file-wide caches, one for each pairing of window shape
 * and scalar type. A request finds or creates the calling thread's entry under the lock, then
 * computes and copies the window outside it, so threads do not wait for each other's cosines. An
 * entry holds just the last length asked for, and the least recently used entries go first.
 */
#include "codec/WindowCache.h"

#include <cmath>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <thread>

namespace swk::core::math {

namespace {

// The windows a0 - (1 - a0) cos(2 pi k / (length - 1)) of the threads that asked last.
template <class Scalar>
class TWindowCache {
public:
    using Window = Eigen::Matrix<Scalar, Eigen::Dynamic, 1>;

    explicit TWindowCache(double a0) : a0_(a0) {}

    Window Get(int length) {
        // Only this thread works on its entry; the pointer keeps it when other threads push it out meanwhile.
        const std::shared_ptr<Entry> entry = Use(std::this_thread::get_id());
        if (entry->length != length) {
            entry->window = Compute(length);
            // Set after the window, so that a throwing Compute leaves the old window paired with
            // its old length.
            entry->length = length;
        }
        return entry->window;
    }

private:
    static constexpr std::size_t kMostThreads = 10;

    struct Entry {
        std::list<std::thread::id>::iterator use;
        Window window;
        int length = -1;
    };

    // entries_ and uses_ hold the same threads, and an entry's iterator points at its own node in
    // uses_. Both containers change here alone, under the mutex.
    std::shared_ptr<Entry> Use(std::thread::id thread) {
        const std::lock_guard lock(mutex_);
        std::shared_ptr<Entry>& slot = entries_[thread];
        if (slot) {
            // Splicing moves the node to the back without invalidating the stored iterator.
            uses_.splice(uses_.end(), uses_, slot->use);
        } else {
            slot = std::make_shared<Entry>();
            slot->use = uses_.insert(uses_.end(), thread);
        }
        const std::shared_ptr<Entry> entry = slot;
        // The calling thread sits at the back, so an eleventh thread pushes out the front one and
        // not itself.
        while (uses_.size() > kMostThreads) {
            entries_.erase(uses_.front());
            uses_.pop_front();
        }
        return entry;
    }

    Window Compute(int length) const {
        // For a length of 1 the formula would divide 0 by 0. With a0 = 0.54 and length 3 it gives
        // 0.08, 1, 0.08.
        if (length == 1) return Window::Ones(1);
        constexpr double kTwoPi = 6.283185307179586;
        return Window::NullaryExpr(length, [&](Eigen::Index k) {
            return static_cast<Scalar>(a0_ - (1.0 - a0_) * std::cos(kTwoPi * double(k) / (length - 1)));
        });
    }

    const double a0_;
    std::mutex mutex_;
    std::map<std::thread::id, std::shared_ptr<Entry>> entries_;
    std::list<std::thread::id> uses_; // the most recent last
};

TWindowCache<double> gs_HammingDataMapDouble(0.54);
TWindowCache<float> gs_HammingDataMapFloat(0.54);
TWindowCache<double> gs_HanningDataMapDouble(0.5);
TWindowCache<float> gs_HanningDataMapFloat(0.5);

} // namespace

Eigen::VectorXd QuickHamming::Get(const int& length) const { return gs_HammingDataMapDouble.Get(length); }
Eigen::VectorXf QuickHamming::GetSingle(const int& length) const {
    return gs_HammingDataMapFloat.Get(length);
}
Eigen::VectorXd QuickHanning::Get(const int& length) const { return gs_HanningDataMapDouble.Get(length); }
Eigen::VectorXf QuickHanning::GetSingle(const int& length) const {
    return gs_HanningDataMapFloat.Get(length);
}

} // namespace swk::core::math
