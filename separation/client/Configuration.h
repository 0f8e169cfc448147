#pragma once

#include "separation/client/ServiceAddress.h"

#include <string>

namespace swk::tarn {

// What the user and the pre-analysis tell the service about a separation. The initial values mean "not set".
// Texts are JSON values that are sent as they stand, except the preference name, which is plain text.
struct Configuration {
    static constexpr float Unset = -1.0f;

    bool highQuality = false;
    std::string voiceActivity;
    std::string consonantsActivity;
    std::string pitchAnnotation;
    std::string rectangleAnnotation;
    // Range of the voice in Hz; 100 to 1100 when not set.
    float minimumFrequency = Unset;
    float maximumFrequency = Unset;
    float reverbTime = Unset;
    bool breathiness = false;
    std::string processedSegments;
    std::string panningVector;
    std::string preferenceName;
    std::string extraParametersPatch;
    // The pitch annotation comes from the pitch pre-analysis.
    bool bigDipper = false;
};

// Creates a configuration on the service. Without an id in the answer it succeeds all the same and leaves the
// id as it was.
CloudResult setConfiguration(const ServerInfo& server, int* configurationId,
                             const Configuration& configuration);

// Reads a configuration back: every value that the answer holds in the expected type, but for the rectangle
// annotation and the big dipper flag. The message is the answer.
CloudResult getConfiguration(const ServerInfo& server, int configurationId, Configuration* configuration);

} // namespace swk::tarn
