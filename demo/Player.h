#pragma once

#include "tests/support/practice-service/WavFile.h"
#include "tests/support/vsthost/VstHost.h"

// A host that plays songs through the finished plug-in module, each from the start of its timeline. Failures
// are exceptions with a text for the user.
class Player {
public:
    // For songs of this rate and this number of channels, one or two.
    Player(int rate, int channels);

    // What comes out while the module records: the song as it was.
    WavFile PlayAndRecord(const WavFile& song);
    // Puts a separated vocal into the module's state, as a saved project does.
    void SetVocal(const WavFile& vocal);
    // The song with its vocal changed by the gain in dB, from -12 to 12.
    WavFile PlayWithVocalAt(double gain, const WavFile& song);

private:
    enum Parameter { Mode = 1, Gain = 2 };

    WavFile Play(const WavFile& song);

    const int rate_;
    const int channels_;
    VstModule module_;
    VstTimeInfo time_ = {};
    VstHost host_;
};
