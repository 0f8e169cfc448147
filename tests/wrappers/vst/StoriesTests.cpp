#include "tests/support/Gui.h"
#include "tests/support/UserFolders.h"
#include "tests/support/practice-service/PracticeService.h"
#include "tests/support/vsthost/VstHost.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <iomanip>
#include <memory>
#include <random>
#include <sstream>

namespace {

constexpr int32_t Mode = 1;
constexpr int32_t Gain = 2;
constexpr CGui::Point SeparateButton{60, 306};

// A part of the song, in seconds, and the rate at which the host played it.
struct Passage {
    double start = 0;
    double end = 0;
    double rate = 0;
};

// The plug-in on a track of the host, and what its owner knows of it.
class Track {
public:
    explicit Track(VstEntryPoint entry) : host(entry, GetSettings(time_)) {
        host.SetParameter(Gain, 0);
        Restart(44100);
    }

    void Restart(double rate) {
        host.Stop();
        time_.sampleRate = rate;
        host.Start(static_cast<float>(rate), MaxBlockSize);
    }
    double GetRate() const { return time_.sampleRate; }
    bool IsRecording() const { return host.GetParameter(Mode) > 0.5f; }

    void GoTo(double place) { time_.samplePos = std::round(place * GetRate()); }
    double GetPlace() const { return time_.samplePos / GetRate(); }
    void Pause(int blocks) {
        time_.flags = 0;
        for (int i = 0; i < blocks; ++i)
            host.Process(VstHost::Audio(2, std::vector<float>(MaxBlockSize)));
    }
    // What is heard is the song, 12 dB softer where there is a vocal: the service takes all of it for that.
    void Play(double seconds, int32_t blockSize) {
        time_.flags = kVstTransportPlaying;
        const bool isVocalHeard = !IsRecording();
        for (const double end = GetPlace() + seconds; GetPlace() < end;) {
            const double first = time_.samplePos;
            VstHost::Audio song(2);
            for (int32_t i = 0; i < blockSize; ++i) {
                song[0].push_back(static_cast<float>(0.5 * std::sin((first + i) / GetRate() * 700)));
                song[1].push_back(static_cast<float>(0.5 * std::sin((first + i) / GetRate() * 500)));
            }
            const VstHost::Audio heard = host.Render(song, blockSize);
            for (size_t i = 0; i < song[0].size(); ++i) {
                const double place = (first + static_cast<double>(i)) / GetRate();
                // At another rate it begins and ends less sharply.
                const double toEnd = std::min(std::fabs(place - vocal.start), std::fabs(place - vocal.end));
                if (GetRate() != vocal.rate && toEnd < 0.01) continue;
                const bool isVocal = isVocalHeard && place >= vocal.start && place < vocal.end;
                for (size_t side = 0; side < 2; ++side)
                    ASSERT_NEAR(heard[side][i], song[side][i] * (isVocal ? 0.2512f : 1), 2e-3) << place;
            }
        }
    }

private:
    static constexpr int32_t MaxBlockSize = 2048;

    // An export, which waits for the vocal.
    static VstHost::Settings GetSettings(VstTimeInfo& time) {
        VstHost::Settings settings;
        settings.time = &time;
        settings.processLevel = kVstProcessLevelOffline;
        return settings;
    }

    VstTimeInfo time_{};

public:
    VstHost host;
    // The last one that counts, and where the vocal can be changed.
    Passage take;
    Passage vocal;
};

// The finished module in the hands of a musician who does things in any order, and always expects the same:
// the last take counts, its vocal sounds as he set it, no vocal is paid for twice, and songs come back as
// they were saved. The same seed tells the same story. To hear a hundred from the first one on:
//
//   QUELL_FIRST_STORY=1 QUELL_STORIES=100 scripts/with-display build/debug/wrappers/vst/wrappers_vst_tests
//   --gtest_filter=VSTStories*
class VSTStories : public testing::Test {
protected:
    void SetUp() override { user_.SetSetting("stellwerk", "quell", "ServerURL", service_.getAddress()); }

    // Songs then hold what the editor says, and nobody has to type the account.
    static std::string Install(const std::filesystem::path& folder) {
        const std::filesystem::path built = VST_MODULE;
        const std::filesystem::path data = folder / "quell data";
        std::filesystem::copy_file(built, folder / "quell.module");
        std::filesystem::copy(built.parent_path() / (built.stem().string() + " data"), data,
                              std::filesystem::copy_options::recursive);
        const auto extend = [&](const char* file, const std::string& element, const std::string& attribute) {
            std::string text = TemporaryFolder::Read(data / file);
            TemporaryFolder::Write(data / file, text.insert(text.find(element) + element.size(), attribute));
        };
        extend("Skins/default.xml", "<STRING id=\"message\"", " persistent=\"true\"");
        extend("Model/global.model", "<STRING id=\"userName\"", " default=\"me\"");
        extend("Model/global.model", "<STRING id=\"APIKey\"",
               std::string(" default=\"") + PracticeService::Key + "\"");
        return (folder / "quell.module").string();
    }

    void Tell(unsigned seed) {
        constexpr int length = 40;
        constexpr void (VSTStories::*deeds[])() = {
            &VSTStories::Play,     &VSTStories::Play,     &VSTStories::Play,       &VSTStories::Play,
            &VSTStories::Separate, &VSTStories::Separate, &VSTStories::ChooseMode, &VSTStories::ChooseMode,
            &VSTStories::Open,     &VSTStories::Close,    &VSTStories::ChangeRate, &VSTStories::Save,
            &VSTStories::Load};
        random_.seed(seed);
        diary_.str("");
        songs_.clear();
        for (auto& track : tracks_)
            track = std::make_unique<Track>(module_.FindEntryPoint());
        for (int i = 0; i < length && !HasFailure(); ++i) {
            track_ = Choose(4) == 0;
            diary_ << "\ntrack " << track_ << ": ";
            (this->*deeds[Choose(std::size(deeds))])();
        }
        if (HasFailure()) ADD_FAILURE() << "seed " << seed << diary_.str();
        Close();
    }

    size_t Choose(size_t count) { return random_() % count; }
    Track& GetTrack() { return *tracks_[track_]; }

    // Each take has a place of its own. It lies before all others, so that the host goes back for it.
    void Play() { Play(Choose(2) == 0); }
    void Play(bool looksUp) {
        Track& track = GetTrack();
        const bool isTake = track.IsRecording();
        track.GoTo(isTake ? nextPlace_ -= 5 : std::max(track.vocal.start - 0.3, 0.0));
        const double start = track.GetPlace();
        const Passage lastTake = track.take;
        const int32_t blockSize = 64 << Choose(6);
        diary_ << (isTake ? "records from " : "plays from ") << start;
        for (const bool isEnd : {false, true}) {
            const bool isRecording = track.IsRecording();
            track.Play(0.6 + 0.1 * static_cast<double>(Choose(8)), blockSize);
            if (isRecording) track.take = {start, track.GetPlace(), track.GetRate()};
            if (isEnd || !looksUp) continue;
            // The editor may answer the last take only now. What began meanwhile does not count.
            gui_.Run();
            const bool isAnswer = isRecording && !track.IsRecording();
            diary_ << (isAnswer ? ", hears of the last take" : ", looks up");
            if (isAnswer && track.GetPlace() - start < 1) track.take = lastTake;
        }
        if (Choose(4) == 0) {
            diary_ << ", cycles";
            track.GoTo(start);
            track.Play(0.4, blockSize);
        }
        const int pause = static_cast<int>(Choose(4));
        diary_ << ", stops for " << pause;
        // Without any block the host suspends the plug-in.
        pause > 0 ? track.Pause(pause) : track.Restart(track.GetRate());
    }

    void ChooseMode() {
        const bool records = Choose(3) > 0;
        diary_ << (records ? "chooses Record" : "chooses Play");
        GetTrack().host.SetParameter(Mode, records);
    }

    void ChangeRate() {
        constexpr double rates[] = {44100, 48000, 96000};
        const double rate = rates[Choose(std::size(rates))];
        diary_ << "has " << rate << " Hz";
        GetTrack().Restart(rate);
    }

    // The host shows one editor at a time.
    void Open() {
        if (open_ == &GetTrack()) return;
        Close();
        diary_ << "opens";
        open_ = &GetTrack();
        ASSERT_TRUE(open_->host.Send(effEditOpen, 0, 0, gui_.GetHostView()));
        gui_.Run();
    }
    void Close() {
        if (!open_) return;
        diary_ << "closes, ";
        std::exchange(open_, nullptr)->host.Send(effEditClose);
        gui_.Run();
    }

    void Separate() {
        Track& track = GetTrack();
        if (track.take.start == track.vocal.start) return;
        Open();
        const auto seconds = static_cast<int>(track.take.start);
        std::ostringstream text;
        text << "Recorded " << seconds / 60 << ':' << std::setw(2) << std::setfill('0') << seconds % 60;
        diary_ << ", separates what it " << text.str();
        const auto isShown = [&] {
            track.Pause(1);
            return track.host.GetChunk().find(text.str()) != std::string::npos;
        };
        ASSERT_TRUE(gui_.RunUntil(isShown));

        const Passage take = track.take;
        const size_t separations = service_.getSeparations().size();
        // Now and then by mistake once more.
        for (size_t clicks = Choose(4) == 0 ? 2 : 1; clicks > 0; --clicks) {
            const size_t requests = service_.getLog().size();
            track.host.TakeRequests(audioMasterUpdateDisplay);
            gui_.Click(gui_.GetParent(), SeparateButton);
            ASSERT_TRUE(gui_.RunUntil([&] { return service_.getLog().size() > requests; }));
            // Meanwhile he may go on playing, and close the window for a moment.
            if (Choose(4) == 0) {
                ChooseMode();
                Play(false);
                clicks = 1;
            }
            if (Choose(4) == 0) {
                Close();
                Open();
            }
            ASSERT_TRUE(
                gui_.RunUntil([&] { return !track.host.TakeRequests(audioMasterUpdateDisplay).empty(); }));
            track.vocal = take;
        }
        EXPECT_EQ(service_.getSeparations().size(), separations + 1);
        Play();
    }

    void Save() {
        diary_ << "saves song " << songs_.size();
        // The closing zero belongs to it.
        songs_.emplace_back(GetTrack().host.GetChunk() + '\0', GetTrack().vocal);
    }
    // Into a new plug-in, or into the old one, as hosts undo.
    void Load() {
        if (songs_.empty()) return;
        const auto& [song, vocal] = songs_[Choose(songs_.size())];
        if (Choose(2) == 0) {
            if (open_ == &GetTrack()) Close();
            diary_ << "has a new plug-in, ";
            tracks_[track_] = std::make_unique<Track>(module_.FindEntryPoint());
        }
        diary_ << "loads the song with the vocal at " << vocal.start;
        EXPECT_TRUE(GetTrack().host.SetChunk(song));
        // An open editor goes on telling.
        EXPECT_TRUE(open_ == &GetTrack() || GetTrack().host.GetChunk() + '\0' == song);
        GetTrack().take = GetTrack().vocal = vocal;
    }

    const CUserFolders user_;
    CGui gui_{{472, 362}};
    const PracticeService service_{"--mask full --warp none --polls 1"};
    const VstModule module_{Install(user_.path)};
    std::mt19937 random_;
    std::ostringstream diary_;
    std::vector<std::pair<std::string, Passage>> songs_;
    double nextPlace_ = 100000;
    std::unique_ptr<Track> tracks_[2];
    size_t track_ = 0;
    // Null when no editor is.
    Track* open_ = nullptr;
};

TEST_F(VSTStories, EndWell) {
    const char* const count = std::getenv("QUELL_STORIES");
    const char* const first = std::getenv("QUELL_FIRST_STORY");
    const int begin = first ? std::atoi(first) : 1;
    for (int seed = begin; seed < begin + (count ? std::atoi(count) : 1) && !HasFailure(); ++seed)
        Tell(static_cast<unsigned>(seed));
}

} // namespace
