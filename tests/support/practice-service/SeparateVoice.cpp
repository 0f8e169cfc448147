/*
 * Takes a client through one separation, from the check of the key to the decoded voice, and
 * returns the first failure, except that of the preanalysis.
 */
#include "tests/support/practice-service/SeparateVoice.h"

using swk::tarn::CloudResult;

CloudResult separateVoice(swk::tarn::CloudExtractor& client, WavFile& mix, WavFile& voice) {
    // The practice service is close by and quick.
    client.setPollInterval(std::chrono::milliseconds(10));
    client.waveform.setInputBuffer(mix.samples.data(), mix.channels, mix.frames());
    bool isValid = false;
    CloudResult result = client.hasValidCredentials(&isValid);
    // The call can succeed and still find the key invalid, so that case becomes a failure here.
    if (result.isSuccess() && !isValid) return {"Unknown name or key", CloudResult::HttpError, 401};
    if (result.isSuccess()) result = client.setSeparationEnvironment(mix.rate, mix.frames(), mix.channels);
    if (!result.isSuccess()) return result;
    // A separation can do without it.
    client.preanalysis(false, false, false);
    result = client.start();
    if (!result.isSuccess()) return result;
    // Gives the voice a buffer of the right size before the client writes into it.
    voice = mix;
    return client.downloadMaskAndDecode({voice.samples.data(), voice.channels, voice.frames()});
}
