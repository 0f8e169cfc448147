#pragma once

#include <cstdint>
#include <string>

namespace swk::research::crypto {

// A time-frequency mask as it was downloaded: 16-bit levels, a column for each frame of channel 0, then of
// the next channels. Gains are worked out a column at a time; as floats the whole would take twice the file.
class Mask {
public:
    Mask() = default;
    // The levels begin at an offset of the file's content and must lie inside it. The divisor turns a level
    // into a linear gain.
    Mask(std::string file, std::size_t levels, int bands, int columns, float divisor);

    int bands() const { return bands_; }
    int columns() const { return columns_; }
    void gains(int column, float* bands) const;

private:
    std::string file_;
    std::size_t levels_ = 0;
    int bands_ = 0;
    int columns_ = 0;
    float divisor_ = 1.0f;
};

} // namespace swk::research::crypto
