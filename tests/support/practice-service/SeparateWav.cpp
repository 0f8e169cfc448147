#include "separation/client/CloudExtractor.h"
#include "tests/support/practice-service/WavFile.h"

#include <cstdlib>
#include <iostream>

// Has a service separate the voice from a stereo or mono recording:
//
//   SERVICE_KEY=KEY separate_wav ADDRESS NAME mix.wav voice.wav

namespace {

using swk::tarn::CloudExtractor;
using swk::tarn::CloudResult;

void showProgress(const std::string& stage, float percent, void*) {
    static std::string last;
    if (stage != last) std::cout << stage << std::endl;
    last = stage;
}

CloudResult separate(CloudExtractor& client, const WavFile& mix, WavFile& voice) {
    bool isValid = false;
    CloudResult result = client.hasValidCredentials(&isValid);
    if (result.isSuccess() && !isValid) return {"Unknown name or key", CloudResult::HttpError, 401};
    if (result.isSuccess()) result = client.setSeparationEnvironment(mix.rate, mix.frames(), mix.channels);
    if (!result.isSuccess()) return result;
    // A separation can do without it.
    client.preanalysis(false, false, false);
    result = client.start();
    if (!result.isSuccess()) return result;
    return client.downloadMaskAndDecode({voice.samples.data(), voice.channels, voice.frames()});
}

} // namespace

int main(int count, char** arguments) {
    const char* const key = std::getenv("SERVICE_KEY");
    if (count != 5 || !key) {
        std::cerr << "SERVICE_KEY=KEY separate_wav ADDRESS NAME mix.wav voice.wav" << std::endl;
        return 2;
    }
    WavFile mix;
    if (!mix.load(arguments[3])) {
        std::cerr << arguments[3] << " is no WAV file of 16-bit or float samples" << std::endl;
        return 1;
    }
    WavFile voice = mix;
    CloudExtractor client(arguments[1], arguments[2], key, "", "separate_wav/1.0");
    client.setProgressCallbackFunction(showProgress, nullptr);
    client.waveform.setInputBuffer(mix.samples.data(), mix.channels, mix.frames());
    const CloudResult result = separate(client, mix, voice);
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
