#pragma once

#include <string>

namespace practice {

struct VoiceRange {
    double lowest = 100.0;
    double highest = 8000.0;
};

// The mask for an uploaded spectrogram, both MessagePack documents: it keeps the bands in the range of a
// voice that are equally strong left and right. A full mask keeps everything. Throws for a damaged upload.
std::string makeMask(const std::string& spectrogram, const VoiceRange& range, bool isFull);

} // namespace practice
