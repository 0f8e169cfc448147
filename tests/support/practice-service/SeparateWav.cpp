/*
 * Command line program that loads a WAV file, has separateVoice do the work with a CloudExtractor
 * and saves the result. It ends with 2 for a wrong call, 1 for a failure on the way and 0 after
 * success.
 */
#include "tests/support/practice-service/SeparateVoice.h"

#include <cstdlib>
#include <iostream>

// Has a service separate the voice from a stereo or mono recording:
//
//   SERVICE_KEY=KEY separate_wav ADDRESS NAME mix.wav voice.wav

namespace {

using swk::tarn::CloudExtractor;
using swk::tarn::CloudResult;

void showProgress(const std::string& stage, float percent, void*) {
    // Kept between calls, so a stage is printed when it begins and not again for each new
    // percentage.
    static std::string last;
    if (stage != last) std::cout << stage << std::endl;
    last = stage;
}

} // namespace

int main(int count, char** arguments) {
    const char* const key = std::getenv("SERVICE_KEY");
    // The program's own name counts as well, so four arguments make 5. The key comes from the
    // environment instead.
    if (count != 5 || !key) {
        std::cerr << "SERVICE_KEY=KEY separate_wav ADDRESS NAME mix.wav voice.wav" << std::endl;
        return 2;
    }
    WavFile mix;
    if (!mix.load(arguments[3])) {
        std::cerr << arguments[3] << " is no WAV file with 16, 24 or 32 bits a sample" << std::endl;
        return 1;
    }
    WavFile voice;
    CloudExtractor client(arguments[1], arguments[2], key, "", "separate_wav/1.0");
    client.setProgressCallbackFunction(showProgress, nullptr);
    const CloudResult result = separateVoice(client, mix, voice);
    if (!result.isSuccess()) {
        std::cerr << "Failed with kind " << result.kind << ", status " << result.status << ": "
                  << result.message << std::endl;
        return 1;
    }
    if (!voice.save(arguments[4])) {
        std::cerr << arguments[4] << " cannot be written" << std::endl;
        return 1;
    }
    std::cout << "The voice is in " << arguments[4] << std::endl;
}
