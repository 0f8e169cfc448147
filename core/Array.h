#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace Brisk::Core {

// A plain array that never gives memory back. Elements beyond the old size are 0 with `zeroFill`; without it,
// slots that were in use before still hold their old values.
template <class T>
class Array {
public:
    explicit Array(int32_t size = 0, bool zeroFill = false) : zeroFill_(zeroFill) { SetSize(size); }

    void SetSize(int32_t size) {
        if (size > GetCapacity()) {
            slots_.resize(static_cast<size_t>(size_));
            slots_.resize(static_cast<size_t>(size));
        }
        if (size > size_ && zeroFill_) std::fill(begin() + size_, begin() + size, T());
        size_ = size;
    }

    void SetSize(int32_t size, const T& fill) {
        const int32_t old = size_;
        SetSize(size);
        if (size > old) std::fill(begin() + old, end(), fill);
    }

    int32_t GetSize() const { return size_; }
    int32_t GetCapacity() const { return static_cast<int32_t>(slots_.size()); }
    T* GetData() { return slots_.data(); }
    const T* GetData() const { return slots_.data(); }
    T& operator[](int32_t index) { return slots_[static_cast<size_t>(index)]; }
    const T& operator[](int32_t index) const { return slots_[static_cast<size_t>(index)]; }
    T* begin() { return GetData(); }
    T* end() { return GetData() + size_; }
    const T* begin() const { return GetData(); }
    const T* end() const { return GetData() + size_; }

private:
    std::vector<T> slots_;
    int32_t size_ = 0;
    bool zeroFill_;
};

} // namespace Brisk::Core
