/*
 * Works out linear gains from the raw bytes of the mask file on demand, one column at a time.
 */
#include "codec/Mask.h"

#include <utility>

namespace swk::research::crypto {

Mask::Mask(std::string file, std::size_t levels, int bands, int columns, float divisor)
    : file_(std::move(file)), levels_(levels), bands_(bands), columns_(columns), divisor_(divisor) {}

// With 4 bands, column 2 begins 2 * 2 * 4 = 16 bytes after the first level.
void Mask::gains(int column, float* bands) const {
    const std::size_t first = levels_ + sizeof(std::uint16_t) * column * static_cast<std::size_t>(bands_);
    const auto* byte = reinterpret_cast<const unsigned char*>(file_.data()) + first;
    for (int band = 0; band < bands_; ++band, byte += 2) {
        bands[band] = static_cast<float>(byte[0] | byte[1] << 8) / divisor_;
    }
}

} // namespace swk::research::crypto
