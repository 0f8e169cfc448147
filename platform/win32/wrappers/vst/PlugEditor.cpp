/*
 * Makes the VST editor for Windows. To the common editor it adds a hidden window, in which the GUI
 * can open without one from the host, and a late correction of the size. Opening and each change
 * of the skin's size restart a count of idle calls, and the fourth call sets the bounds.
 */
#include "platform/win32/gui/core/WindowClasses.h"
#include "wrappers/vst/VSTPlugEditor.h"

namespace BriskExt::VSTPlugin {

namespace {

// Hosts may resize their windows late, and the GUI along with them: some time after each change it gets its
// own size once more.
class CWin32PlugEditor : public VSTPlugEditor {
public:
    using VSTPlugEditor::VSTPlugEditor;
    // DestroyWindow takes child windows along, so the GUI is closed first. It works only on the
    // thread that made the window.
    ~CWin32PlugEditor() override {
        VSTPlugEditor::close();
        if (hiddenWindow_) DestroyWindow(hiddenWindow_);
    }

    bool open(void* parent) override {
        idleCalls_ = 0;
        return VSTPlugEditor::open(parent);
    }

    void close() override {
        VSTPlugEditor::close();
        isOpen_ = false;
    }

    void idle() override {
        constexpr int LastCall = 4;
        // Calls one to three just count, the fourth goes on, and later ones stop at the limit
        // until something sets the count to 0.
        if (!isOpen_ || idleCalls_ >= LastCall || ++idleCalls_ < LastCall) return;
        gui_.SetBounds({{}, gui_.GetSize()});
    }

protected:
    void OpenHidden() override {
        if (!hiddenWindow_) hiddenWindow_ = MakeWindow();
        gui_.Open(hiddenWindow_);
    }

    void OnSkinSizeChanged() override {
        idleCalls_ = 0;
        VSTPlugEditor::OnSkinSizeChanged();
    }

private:
    static HWND MakeWindow() {
        using Brisk::GUI::CWin32WindowClassManager;
        WNDCLASSEXA description{};
        description.lpfnWndProc = DefWindowProcA;
        const char* const name = CWin32WindowClassManager::GetInstance().RegisterClass(
            "::_DummyVSTEditorWindowClass64_", description);
        // Without WS_VISIBLE in its style the window never appears by itself.
        return CreateWindowExA(0, name, "Dummy", 0, 0, 0, 10, 10, nullptr, nullptr,
                               CWin32WindowClassManager::GetModule(), nullptr);
    }

    HWND hiddenWindow_ = nullptr;
    int idleCalls_ = 0;
};

} // namespace

std::unique_ptr<VSTPlugEditor> CreateEditor(AudioEffectX& plugin, Brisk::Audio::Plugin::IPluginGUI& gui) {
    return std::make_unique<CWin32PlugEditor>(plugin, gui);
}

const bool EditorIsView = false;

} // namespace BriskExt::VSTPlugin
