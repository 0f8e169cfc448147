#include "audio/plugin/PresetsManager.h"
#include "tests/lifetime/NestedLoop.h"
#include "tests/lifetime/RandomSkin.h"
#include "tests/plugin-gui/EditorFixture.h"

#include <png.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <thread>

#include <unistd.h>

// There with sanitizers.
extern "C" {
__attribute__((weak)) void __sanitizer_set_death_callback(void (*callback)());
__attribute__((weak)) void __sanitizer_print_stack_trace();
}

namespace Brisk::Audio::Plugin {
namespace {

using Core::C2DPoint;
using Serialization::CMemDataObject;

unsigned currentSeed = 0;

void TellSeed() { std::fprintf(stderr, "\nLIFETIME_TEST_SEED=%u\n", currentSeed); }

void OnHang() {
    TellSeed();
    std::fputs("It hangs.\n", stderr);
    if (__sanitizer_print_stack_trace) __sanitizer_print_stack_trace();
    _exit(1);
}

constexpr GUI::EKeyCode Keys[] = {GUI::EKeyCode::Return, GUI::EKeyCode::Space, GUI::EKeyCode::Tab,
                                  GUI::EKeyCode::Escape, GUI::EKeyCode::Up,    GUI::EKeyCode::Delete};

const bool isVerbose = std::getenv("LIFETIME_TEST_VERBOSE");

// A plug-in from its first editor to its end, with two random skins, a random user, and a host that does
// whatever it likes, also while the user is asked something. The same seed tells the same story, as far as no
// timer of a skin is in it.
class CStory : public EditorTest {
public:
    explicit CStory(unsigned seed) : random_(seed) {
        WritePicture();
        for (const char* const name : {"default.xml", "other.xml"}) {
            const std::string text =
                AppEngine::CRandomSkin(random_(), (folder.path / "Skins/a.png").string()).Write();
            if (isVerbose) std::fprintf(stderr, "%s:\n%s\n", name, text.c_str());
            TemporaryFolder::Write(folder.path / "Skins" / name, text);
        }
    }

    void Run() {
        const CTicker tickers[] = {{*this, 0}, {*this, 1}, {*this, 2}, {*this, 3}, {*this, 4}, {*this, 5}};
        Open();
        for (unsigned i = 0, count = 5 + Random(20); i < count; ++i)
            Random(3) ? DoAsUser() : DoAsHost();
        Finish();
    }

private:
    // Ticks while one of the story's steps, at that depth, waits for a dialog or menu. A timer is not entered
    // again, so there is one for each depth.
    class CTicker {
    public:
        CTicker(CStory& story, int depth)
            : timers_(story.gui.GetParent().GetTimerProvider()), tick_([&story, depth] {
                  if (story.depth_ == depth) story.Tick();
              }) {
            timers_.StartTimer(2, &tick_);
        }
        ~CTicker() { timers_.StopTimer(&tick_, false); }

    private:
        System::ITimerProvider& timers_;
        System::CCall tick_;
    };

    static constexpr int MostDepth = 4;

    unsigned Random(unsigned count) { return random_() % count; }
    C2DPoint RandomPoint() { return {static_cast<int>(Random(200)), static_cast<int>(Random(150))}; }
    void Log(const char* step) const {
        if (isVerbose) std::fprintf(stderr, "%*s%s\n", depth_ * 2, "", step);
    }

    void WritePicture() const {
        const std::string pixels(20 * 20 * 4, '\x80');
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        image.width = image.height = 20;
        image.format = PNG_FORMAT_RGBA;
        png_image_write_to_file(&image, (folder.path / "Skins/a.png").string().c_str(), 0, pixels.data(), 0,
                                nullptr);
    }

    void Tick() {
        const ENestedLoop loop = GetNestedLoop();
        if (loop == ENestedLoop::None) {
            // Some skins load presets faster than the message loop comes to rest.
            if (std::chrono::steady_clock::now() > restEnd_) plugin.reset();
            return;
        }
        ++depth_;
        // Some skins ask again and again.
        if (++ticks_ > 100 && loop != ENestedLoop::Control) plugin.reset();
        // No system lets go of a control that is taken away while it follows the mouse.
        if (loop != ENestedLoop::Control && depth_ < MostDepth && Random(3) == 0) {
            DoAsHost();
        } else if (loop == ENestedLoop::Dialog) {
            Log("end dialog");
            EndDialog(Random(2));
        } else {
            Log("end tracking");
            EndTracking();
        }
        --depth_;
    }

    void DoAsUser() {
        GUI::IWidget& view = gui.GetParent();
        const C2DPoint point = RandomPoint();
        const auto button = Random(4) ? CGui::Button::Left : CGui::Button::Right;
        switch (Random(8)) {
        case 0:
        case 1:
        case 2:
            Log("click");
            return gui.Click(view, point, button, 1 + static_cast<int>(Random(2)));
        case 3:
            Log("press");
            return gui.Press(view, point, button);
        case 4:
            Log("drag");
            return gui.Drag(view, point, button);
        case 5:
            Log("release");
            return gui.Release(view, point, button);
        case 6:
            Log("wheel");
            return gui.Wheel(view, point, Random(2) ? 1 : -1);
        default:
            Log("key");
            if (Random(2)) return gui.Type("7");
            return gui.PressKey(Keys[Random(std::size(Keys))]);
        }
    }

    void Save() {
        const auto state = std::make_shared<CMemDataObject>();
        plugin->host.plugin.SaveState(*state);
        saved_ = state;
    }
    // Another state may be saved while this one is loaded.
    void Load() {
        if (const auto state = saved_) plugin->host.plugin.LoadState(*state);
    }

    void DoAsHost() {
        if (!plugin) {
            Log("new plug-in");
            plugin = std::make_unique<CPlugin>(settings, probe);
        }
        switch (Random(16)) {
        case 0:
            Log("delete plug-in");
            return plugin.reset();
        case 1:
        case 2:
            Log("close");
            return plugin->editor->Close();
        case 3:
            Log("move");
            return plugin->editor->SetBounds({RandomPoint(), {100, 100}});
        case 4:
            Log("save");
            return Save();
        case 5:
            Log("load");
            return Load();
        case 6:
            Log("load on another thread");
            return std::thread([this] { Load(); }).join();
        case 11:
            Log("close on another thread");
            return std::thread([this] { plugin->editor->Close(); }).join();
        case 12:
            Log("delete plug-in on another thread");
            return EndPluginElsewhere();
        case 7:
            Log("other skin");
            return plugin->editor->SetSkinFile((folder.path / "Skins/other.xml").string().c_str());
        case 8:
            Log("automation");
            return plugin->host.params.GetAt(1).SetValue(Random(5) * 0.25);
        default:
            Log("open");
            plugin->editor->Open((Random(4) ? gui : otherWindow_).GetHostView());
            if (plugin) plugin->editor->Show(true);
        }
    }

    void Finish() {
        Log("finish");
        if (plugin) plugin->editor->Close();
        gui.Run();
        for (int i = 0; plugin && i < plugin->host.params.GetCount(); ++i)
            EXPECT_FALSE(plugin->host.params.GetAt(i).IsCaptured()) << "open gesture of parameter " << i;
        plugin.reset();
        gui.Run();
    }

    void TestBody() override {}

    std::mt19937 random_;
    int depth_ = 0;
    int ticks_ = 0;
    const std::chrono::steady_clock::time_point restEnd_ =
        std::chrono::steady_clock::now() + std::chrono::seconds(20);
    std::shared_ptr<const CMemDataObject> saved_;
    CGui otherWindow_;
};

// Fails with a report of a sanitizer, a dialog that nobody can end, a hang, or a gesture that stays open. To
// look for more than the few stories of each run:
//   LIFETIME_TEST_SECONDS=1800 LIFETIME_TEST_SEED=1000 ASAN_OPTIONS=quarantine_size_mb=1 lifetime_tests
// With a small quarantine new objects get the places of dead ones soon. A failure prints its seed, which
// fails again with LIFETIME_TEST_SEED; LIFETIME_TEST_VERBOSE=1 shows skins and steps.
TEST(Lifetime, NothingDiesWhileItIsUsed) {
    const char* const seconds = std::getenv("LIFETIME_TEST_SECONDS");
    const char* const firstSeed = std::getenv("LIFETIME_TEST_SEED");
    if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(TellSeed);
    currentSeed = firstSeed ? static_cast<unsigned>(std::atoi(firstSeed)) : 1;
    const auto start = std::chrono::steady_clock::now();
    const auto end = start + std::chrono::seconds(seconds ? std::atoi(seconds) : 0);
    int stories = 0;
    for (; stories < 12 || std::chrono::steady_clock::now() < end; ++stories, ++currentSeed) {
        // Skins with thousands of widgets take minutes with sanitizers.
        SetAlarm(600, OnHang);
        CStory(currentSeed).Run();
        if (HasFailure()) return TellSeed();
    }
    SetAlarm(0, OnHang);
    std::printf("%d stories\n", stories);
}

// Its thread has had no time for the plug-in that ended on another one.
TEST_F(EditorTest, TheHostClosesItsWindowWithAnEndedPlugInInIt) {
    for (const bool isClosedBefore : {false, true}) {
        SCOPED_TRACE(isClosedBefore);
        if (!plugin) plugin = std::make_unique<CPlugin>(settings, probe);
        auto window = std::make_unique<CGui>();
        ASSERT_TRUE(plugin->editor->Open(window->GetHostView()));
        ASSERT_TRUE(probe.Find<DataModel::Objects::ICaptureParam>("tab"));
        if (isClosedBefore) std::thread([&] { plugin->editor->Close(); }).join();
        EndPluginElsewhere();
        window.reset();
        EXPECT_FALSE(probe.Find<DataModel::Objects::ICaptureParam>("tab"));
        gui.Run();
    }
}

// Each undoing asked for more than one other: the message loop was busy for half a minute.
TEST_F(EditorTest, ASkinThatKeepsUndoingComesToAnEnd) {
    TemporaryFolder::Write(
        folder.path / "Skins/default.xml",
        "<SKIN><EXPOSED_OBJECTS object_ids='tab;NextPreset'/>"
        "<INVISIBLE_PARAM_BUTTON param_id='tab' width='20' height='20' positions_count='6'/>"
        "<PARAM id='tab' type='integer' max='5' persistent='true'/>"
        "<ACTION_TRIGGER event_id='tab.value_changed' action_id='Undo'/>"
        "<ACTION_TRIGGER event_id='tab.value_changed' script='tab = 0; NextPreset(); tab = 5;'/></SKIN>");
    IPresetsManager& presets = plugin->host.plugin.GetPresetsManager();
    ASSERT_TRUE(presets.SavePreset((folder.path / "User/Presets/a.preset").string().c_str()));
    ASSERT_TRUE(Open());
    int loads = 0;
    System::CCall count([&] { ++loads; });
    presets.GetProgramChangedEvent().Connect(count);
    gui.Click(gui.GetParent(), {10, 10});
    EXPECT_GT(loads, 0);
    EXPECT_LT(loads, 1000);
    presets.GetProgramChangedEvent().DisconnectAll(&count);
}

} // namespace
} // namespace Brisk::Audio::Plugin
