/*
 * Takes one song through the plug-in module from the command line: records it, has the vocal
 * separated, gives the vocal back to the module and plays the song again with the vocal at the
 * wanted gain. Run goes through these steps with a single Player, as the second playing needs the
 * vocal that was put into the same module. Problems are thrown as exceptions with a text for the
 * user, which main prints before it returns 1. At the end the change is measured from the samples
 * and shown with the path of the result.
 */
#include "demo/Player.h"
#include "demo/VocalChange.h"
#include "tests/support/Song.h"
#include "tests/support/practice-service/PracticeService.h"
#include "tests/support/practice-service/SeparateVoice.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <optional>
#include <sstream>
#include <stdexcept>

// Changes the level of the vocal in a song, as a user of the plug-in does:
//
//   scripts/demo [song.wav] [gain in dB]

namespace {

constexpr double MaxGain = 12;

void Show(const std::string& step, const std::string& text) {
    // A step may have up to 12 characters. With a longer one the unsigned subtraction would wrap
    // around to a huge count.
    std::cout << step << std::string(12 - step.size(), ' ') << text << std::endl;
}

std::string FormatGain(double gain) {
    std::ostringstream text;
    text << std::showpos << gain;
    return text.str();
}

// Adding 0.0 turns a negative zero into a positive one: -0.04 rounds to -0, which FormatGain would
// show as "-0".
double RoundToTenths(double value) { return std::round(value * 10) / 10 + 0.0; }

std::optional<double> ReadNumber(const std::string& text) {
    std::istringstream stream(text);
    double number = 0;
    // The number has to be the whole text: "6" reaches the end, while "6 dB" stops at the space
    // and gives nothing.
    if (stream >> number && stream.eof()) return number;
    return std::nullopt;
}

struct Task {
    Task(int count, char** arguments) {
        std::vector<std::string> texts(arguments + 1, arguments + count);
        if (texts.size() > 2) throw std::runtime_error("Usage: scripts/demo [song.wav] [gain in dB]");
        // A gain may stand alone.
        if (texts.size() == 1 && ReadNumber(texts[0]) && !std::filesystem::exists(texts[0]))
            texts.insert(texts.begin(), "");
        // A lone "-6" has become an empty path and a gain by now, unless a file has that name.
        if (!texts.empty()) path = texts[0];
        if (texts.size() < 2) return;
        const std::optional<double> number = ReadNumber(texts[1]);
        if (!number) throw std::runtime_error("\"" + texts[1] + "\" is no gain in dB.");
        if (std::abs(*number) > MaxGain) throw std::runtime_error("The gain goes from -12 to 12 dB.");
        gain = *number;
    }

    // Empty for a made song.
    std::filesystem::path path;
    // Without a gain in the arguments the vocal is turned down as far as it goes.
    double gain = -MaxGain;
};

struct DemoSong {
    std::filesystem::path path;
    WavFile mix;
    // Known only when the song is made here.
    std::vector<float> vocal;
};

DemoSong MakeSong() {
    const Song song(10 * 44100);
    DemoSong made{std::filesystem::path(SONG_FOLDER) / "song.wav", {}, song.voice};
    made.mix.samples = song.mix();
    if (!made.mix.save(made.path.string()))
        throw std::runtime_error(made.path.string() + " cannot be written.");
    return made;
}

DemoSong LoadSong(const std::filesystem::path& path) {
    DemoSong song{path, {}, {}};
    if (!std::filesystem::is_regular_file(path))
        throw std::runtime_error("There is no file " + path.string() + ".");
    if (!song.mix.load(path.string()))
        throw std::runtime_error(path.string() + " is no WAV file with 16, 24 or 32 bits a sample.");
    if (song.mix.channels > 2) throw std::runtime_error(path.string() + " is neither mono nor stereo.");
    if (song.mix.frames() == 0) throw std::runtime_error(path.string() + " is empty.");
    return song;
}

void ShowStage(const std::string& stage, float, void* last) {
    // Separate owns the string behind the pointer. It remembers the stage shown last, so that
    // repeated reports of one stage give one line.
    auto& lastStage = *static_cast<std::string*>(last);
    if (stage != lastStage) Show("", stage);
    lastStage = stage;
}

WavFile Separate(WavFile& recording) {
    // Declared before the client that talks to it, so it is destroyed after the client.
    const PracticeService service("--warp none --window 8192");
    swk::tarn::CloudExtractor client(service.getAddress(), "me", PracticeService::Key, "", "demo/1.0");
    std::string stage;
    client.setProgressCallbackFunction(ShowStage, &stage);
    WavFile vocal;
    const swk::tarn::CloudResult result = separateVoice(client, recording, vocal);
    if (result.isSuccess()) return vocal;
    throw std::runtime_error("The service does not separate the song: " + result.message);
}

std::filesystem::path GetResultPath(const Task& task, std::filesystem::path song) {
    // A gain of -12 turns song.wav into song-vocal-12dB.wav in the same folder.
    const std::string name = song.stem().string() + "-vocal" + FormatGain(task.gain) + "dB.wav";
    return std::filesystem::absolute(song.replace_filename(name));
}

// Leaves what is there as it is.
bool CanWrite(const std::filesystem::path& path) {
    const bool exists = std::filesystem::exists(path);
    // Opening for appending keeps the content of an existing file but creates a missing one, which
    // is removed again below.
    const bool canOpen = std::ofstream(path, std::ios::binary | std::ios::app).is_open();
    if (canOpen && !exists) std::filesystem::remove(path);
    return canOpen;
}

void Run(const Task& task) {
    DemoSong song = task.path.empty() ? MakeSong() : LoadSong(task.path);
    Show("Song", song.path.string());
    const std::filesystem::path path = GetResultPath(task, song.path);
    const std::runtime_error cannotWrite(path.string() + " cannot be written.");
    // Asked before the song is played and separated, so that a folder without write access is
    // reported at once.
    if (!CanWrite(path)) throw cannotWrite;

    Show("Recording", "the module listens while the song plays");
    Player player(song.mix.rate, song.mix.channels);
    WavFile recording = player.PlayAndRecord(song.mix);

    Show("Separating", song.mix.channels > 1 ? "the practice service looks for the vocal in the middle"
                                             : "the practice service takes all of a mono song for the vocal");
    const WavFile vocal = Separate(recording);
    player.SetVocal(vocal);

    Show("Playing", "the song again, with the vocal at " + FormatGain(task.gain) + " dB");
    const WavFile result = player.PlayWithVocalAt(task.gain, song.mix);
    if (!result.save(path.string())) throw cannotWrite;

    // A song made here comes with its true vocal, so the measurement does not depend on the
    // separation. For a loaded song the separated vocal has to do.
    const std::vector<float>& knownVocal = song.vocal.empty() ? vocal.samples : song.vocal;
    std::vector<float> rest = song.mix.samples;
    // The rest is the mix minus the vocal, sample by sample. The vocal needs at least as many
    // samples as the mix, since one is read for each.
    std::transform(rest.begin(), rest.end(), knownVocal.begin(), rest.begin(), std::minus<>());
    const VocalChange change(knownVocal, rest, result.samples);
    const std::string measure = song.vocal.empty() ? " dB, going by the separated vocal" : " dB";
    Show("Vocal", FormatGain(RoundToTenths(change.vocal)) + measure);
    Show("Rest", FormatGain(RoundToTenths(change.rest)) + measure);
    Show("Result", path.string());
}

} // namespace

int main(int count, char** arguments) {
    try {
        Run(Task(count, arguments));
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}
