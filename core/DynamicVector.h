#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <limits>
#include <memory>
#include <type_traits>
#include <utility>

namespace Brisk::Core {

// Grows by half, in multiples of four; gives memory back only below two thirds of the capacity.
struct CExpGrowthStrategy {
    int32_t GetCapacity(int32_t capacity, int32_t size) const {
        const auto roundUp = [](int64_t n) {
            return static_cast<int32_t>(
                std::min<int64_t>((n + 3) / 4 * 4, std::numeric_limits<int32_t>::max()));
        };
        if (capacity < size) return roundUp(std::max<int64_t>(int64_t{capacity} * 3 / 2, size));
        return int64_t{capacity} * 2 / 3 > size ? roundUp(size) : capacity;
    }
};

// Grows and shrinks by a fixed step.
struct CStepGrowthStrategy {
    explicit CStepGrowthStrategy(int32_t growthStep = 1) : step(growthStep) {}

    int32_t GetCapacity(int32_t capacity, int32_t size) const {
        if (capacity < size) return std::max(capacity + step, size);
        return capacity - step > size ? size : capacity;
    }

    int32_t step;
};

// Moves plain data in one block.
struct TMemoryCopier {
    template <class T>
    static void Copy(T* target, const T* source, int32_t count) {
        static_assert(std::is_trivially_copyable_v<T>, "objects need the TEqualOperatorCopier");
        if (count > 0) std::memcpy(target, source, sizeof(T) * static_cast<size_t>(count));
    }
};

// Assigns objects one by one.
struct TEqualOperatorCopier {
    template <class T>
    static void Copy(T* target, const T* source, int32_t count) {
        std::copy_n(source, count, target);
    }
};

// A resizable array that keeps no elements when it reallocates. Elements of plain types start uninitialised.
template <class T, class Growth = CExpGrowthStrategy>
class TNCDynamicVector {
public:
    explicit TNCDynamicVector(const Growth& growth = Growth()) : growth_(growth) {}
    explicit TNCDynamicVector(int32_t size, const Growth& growth = Growth()) : growth_(growth) {
        Resize(size, false, [](T*, const T*, int32_t) {});
    }
    TNCDynamicVector(TNCDynamicVector&& other) noexcept
        : data_(std::exchange(other.data_, nullptr)),
          size_(std::exchange(other.size_, 0)),
          capacity_(std::exchange(other.capacity_, 0)),
          growth_(other.growth_) {}
    virtual ~TNCDynamicVector() { Free(); }

    TNCDynamicVector(const TNCDynamicVector&) = delete;
    TNCDynamicVector& operator=(const TNCDynamicVector&) = delete;
    TNCDynamicVector& operator=(TNCDynamicVector&& other) noexcept {
        delete[] std::exchange(data_, std::exchange(other.data_, nullptr));
        size_ = std::exchange(other.size_, 0);
        capacity_ = std::exchange(other.capacity_, 0);
        return *this;
    }

    // The capacity follows the growth strategy; it drops only when `shrink` allows it.
    virtual void SetSize(int32_t size, bool shrink) {
        Resize(size, shrink, [](T*, const T*, int32_t) {});
    }

    int32_t GetSize() const { return size_; }
    int32_t GetCapacity() const { return capacity_; }
    T* GetData() { return data_; }
    const T* GetData() const { return data_; }
    T& operator[](int32_t index) { return data_[index]; }
    const T& operator[](int32_t index) const { return data_[index]; }
    T* begin() { return data_; }
    T* end() { return data_ + size_; }
    const T* begin() const { return data_; }
    const T* end() const { return data_ + size_; }

protected:
    template <class Keep>
    void Resize(int32_t size, bool shrink, Keep keep) {
        const int32_t oldSize = std::exchange(size_, size);
        const int32_t proposed = growth_.GetCapacity(capacity_, size);
        if (proposed == capacity_ || (proposed < capacity_ && !shrink)) return;
        std::unique_ptr<T[]> grown(proposed > 0 ? new T[static_cast<size_t>(proposed)] : nullptr);
        keep(grown.get(), data_, std::min(oldSize, proposed));
        delete[] std::exchange(data_, grown.release());
        capacity_ = proposed;
    }

    // Replaces the buffer by an array made with new[].
    void AdoptArray(T* data, int32_t size) {
        delete[] std::exchange(data_, data);
        size_ = capacity_ = data ? size : 0;
    }

    // Hands the buffer to the caller, who frees it with delete[].
    T* DetachArray() {
        size_ = capacity_ = 0;
        return std::exchange(data_, nullptr);
    }

    void Free() { delete[] DetachArray(); }

    const Growth& GetGrowth() const { return growth_; }

private:
    T* data_ = nullptr;
    int32_t size_ = 0;
    int32_t capacity_ = 0;
    Growth growth_;
};

// A resizable array that keeps as many elements as fit.
template <class T, class Growth = CExpGrowthStrategy, class Copier = TMemoryCopier>
class TDynamicVector : public TNCDynamicVector<T, Growth> {
public:
    using Base = TNCDynamicVector<T, Growth>;

    explicit TDynamicVector(const Growth& growth = Growth()) : Base(growth) {}
    explicit TDynamicVector(int32_t size, const Growth& growth = Growth()) : Base(size, growth) {}
    TDynamicVector(const TDynamicVector& other) : Base(other.GetGrowth()) { *this = other; }
    TDynamicVector(TDynamicVector&&) noexcept = default;
    TDynamicVector& operator=(TDynamicVector&&) noexcept = default;
    TDynamicVector& operator=(const TDynamicVector& other) {
        if (this == &other) return *this;
        Base::SetSize(other.GetSize(), true);
        Copier::Copy(this->GetData(), other.GetData(), other.GetSize());
        return *this;
    }

    void SetSize(int32_t size, bool shrink) override {
        this->Resize(size, shrink,
                     [](T* target, const T* source, int32_t n) { Copier::Copy(target, source, n); });
    }
};

} // namespace Brisk::Core
