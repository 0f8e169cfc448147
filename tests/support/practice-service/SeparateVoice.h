#pragma once

#include "separation/client/CloudExtractor.h"
#include "tests/support/practice-service/WavFile.h"

// One whole separation of a mix, as a user's program does it. After a success `voice` holds the voice in the
// form of the mix.
swk::tarn::CloudResult separateVoice(swk::tarn::CloudExtractor& client, WavFile& mix, WavFile& voice);
