#pragma once

#include "datamodel/CustomAction.h"
#include "plugin-gui/AudioPluginSkinGUI.h"
#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestWrapper.h"
#include "tests/support/Gui.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <map>
#include <sstream>
#include <thread>

namespace Brisk::Audio::Plugin {

// Lets a test see the model of the loaded skin: the skin has an ACTION of the type "probe" whose "ids" name
// what the test wants to see.
class CProbe : public AppEngine::CBaseCustomActionFactory {
public:
    AppEngine::ICustomAction*
    CreateAction(const Containers::IConstNamedAttributes& attributes) const override {
        return new CAction(*this, attributes.GetValue("ids"));
    }
    // Null when the skin is not loaded or has no such object.
    template <class I>
    I* Find(const std::string& id) const {
        const auto entry = objects_.find(id);
        return entry == objects_.end() || !entry->second ? nullptr : Runtime::GetInterface<I>(*entry->second);
    }

private:
    class CAction : public AppEngine::CBaseCustomAction {
    public:
        CAction(const CProbe& probe, const char* ids) : probe_(probe), ids_(ids ? ids : "") {}
        bool Link(AppEngine::IAppModelConnect& model) override {
            std::istringstream ids(ids_);
            for (std::string id; ids >> id;)
                probe_.objects_[id] = model.GetObject(id.c_str());
            return true;
        }
        void Unlink() override { probe_.objects_.clear(); }
        void Execute() override {}

    private:
        const CProbe& probe_;
        const std::string ids_;
    };

    mutable std::map<std::string, Runtime::IDynamicObject*> objects_;
};

// A plug-in in a host whose user has its editor on the screen. All its files lie in a folder of the test.
class EditorTest : public testing::Test {
protected:
    struct CPaths : CAudioPluginFilePathsBase {
        explicit CPaths(const std::filesystem::path& folder) {
            const auto makeFolder = [&](const char* name) {
                std::filesystem::create_directories(folder / name);
                return AsFolder((folder / name).string());
            };
            skinsFolder_ = makeFolder("Skins");
            defaultSkinFile_ = Join(skinsFolder_, "default.xml");
            presetsFolder_ = makeFolder("Presets");
            userSkinsFolder_ = makeFolder("User/Skins");
            userPresetsFolder_ = makeFolder("User/Presets");
            manualFile_ = (folder / "manual.pdf").string();
            aboutFile_ = (folder / "about.xml").string();
            legalFolder_ = (folder / "Legal").string();
            globalPrefsFile_ = (folder / "global.pref").string();
            modelFile_ = (folder / "local.model").string();
        }
    };

    // The plug-in and its editor, which it owns.
    struct CPlugin {
        CPlugin(IStaticSettings& settings, CProbe& probe)
            : host(MakeInfo(probe), new DSP::CMeterFilter, settings) {}

        CAudioPluginCreationInfo MakeInfo(CProbe& probe) const {
            editor->RegisterCustomActionFactory("probe", &probe, false);
            CAudioPluginCreationInfo info;
            info.gui = editor;
            return info;
        }

        CAudioPluginSkinGUI* const editor = new CAudioPluginSkinGUI;
        CTestWrapper host;
    };

    EditorTest() { WriteSkin("Skins/default.xml", ""); }

    // A skin with a saved parameter "tab", a button that counts it up at (0, 0), and a button for an action
    // at (50, 0).
    std::string WriteSkin(const std::string& file, const std::string& ids,
                          const std::string& action = "OpenMenu", int height = 20) const {
        const std::filesystem::path path = folder.path / file;
        TemporaryFolder::Write(
            path, "<SKIN><PARAM id='tab' type='integer' max='9' persistent='true'/><ROW>"
                  "<INVISIBLE_PARAM_BUTTON param_id='tab' width='50' height='" +
                      std::to_string(height) + "'/><INVISIBLE_ACTION_BUTTON action_id='" + action +
                      "' width='50' height='20'/>"
                      "<INVISIBLE_ACTION_BUTTON action_id='probe' width='1' height='1'/></ROW>"
                      "<ACTION id='probe' type='probe' ids='tab " +
                      ids + "'/></SKIN>");
        return path.string();
    }

    bool Open() {
        const bool isOpen = plugin->editor->Open(gui.GetHostView());
        if (plugin) plugin->editor->Show(true);
        gui.Run();
        return isOpen;
    }
    // The host lets go of the plug-in on a thread of its own, and goes on.
    void EndPluginElsewhere() {
        CPlugin* const ended = plugin.release();
        std::thread([=] { ended->host.plugin.End(Core::HoldAny(ended), [] {}); }).join();
    }
    // In the coordinates of the host's view, where the editor lies.
    void Click(int x, int y) { gui.Click(gui.GetParent(), {x, y}); }
    double GetParam(const std::string& id) const {
        const auto* const param = probe.Find<DataModel::Objects::IConstCaptureParam>(id);
        return param ? param->GetValue() : -1000;
    }
    std::string GetText(const std::string& id) const {
        const auto* const text = probe.Find<DataModel::Objects::IConstCaptureString>(id);
        return text ? text->GetValue() : "";
    }
    DataModel::Objects::IConstAction& Find(const std::string& action) const {
        return *probe.Find<DataModel::Objects::IConstAction>(action);
    }
    // Returns when it is over, and with it any menu or dialog.
    void Run(const std::string& action) {
        Find(action).Execute();
        gui.Run();
    }
    // The user's answers to dialogs that open one after the other.
    void Answer(const std::vector<GUI::EKeyCode>& keys) {
        answers = keys;
        if (keys.empty()) return;
        gui.WhenDialogOpens([this] {
            const GUI::EKeyCode key = answers.front();
            answers.erase(answers.begin());
            gui.PressKey(key);
            Answer(std::vector(answers));
        });
    }
    void SetTab(double value) { probe.Find<DataModel::Objects::ICaptureParam>("tab")->SetValue(value); }

    // To the report on a skin that can't be loaded, "Could not load skin", the choice of a file and "Loading
    // global skin".
    inline static const std::vector<GUI::EKeyCode> TakeGlobalSkin = {
        GUI::EKeyCode::Return, GUI::EKeyCode::Return, GUI::EKeyCode::Escape, GUI::EKeyCode::Return};
    // Those to come.
    std::vector<GUI::EKeyCode> answers;

    const TemporaryFolder folder;
    TAudioPluginConfig<CPaths> settings{folder.path};
    CProbe probe;
    CGui gui;
    std::unique_ptr<CPlugin> plugin = std::make_unique<CPlugin>(settings, probe);
};

} // namespace Brisk::Audio::Plugin
