#include "platform/macos/gui/core/ObjectiveC.h"
#include "wrappers/vst/VSTPlugEditor.h"

namespace BriskExt::VSTPlugin {

using namespace Brisk::GUI::Private;

namespace {

// Hosts call on threads of their own ways, which may have no pool.
class COSXPlugEditor : public VSTPlugEditor {
public:
    using VSTPlugEditor::VSTPlugEditor;
    ~COSXPlugEditor() override {
        const CAutoreleasePool pool;
        VSTPlugEditor::close();
        hiddenView_ = {};
    }

    bool getRect(ERect** rect) override {
        const CAutoreleasePool pool;
        return VSTPlugEditor::getRect(rect);
    }

    bool open(void* parent) override {
        const CAutoreleasePool pool;
        if (!VSTPlugEditor::open(parent)) return false;
        // Some hosts move their views when they resize them, unless they are asked not to.
        const id view = static_cast<id>(gui_.GetNativeHandle());
        constexpr const char* StayInPlace = "plvExtSetShouldNotMoveWhileResize:";
        if (Send<bool>(view, "respondsToSelector:", sel_registerName(StayInPlace)))
            Send(view, StayInPlace, true);
        return true;
    }

    // The last size still counts, so that a question for it does not open the GUI again.
    void close() override {
        const CAutoreleasePool pool;
        VSTPlugEditor::close();
    }

protected:
    // It then is open: the host hears of each size until it has a window for it.
    void OpenHidden() override {
        if (!hiddenView_.Get()) hiddenView_ = Make("NSView", "init");
        if (hiddenView_.Get()) open(hiddenView_.Get());
    }

private:
    CRetained hiddenView_;
};

} // namespace

std::unique_ptr<VSTPlugEditor> CreateEditor(AudioEffectX& plugin, Brisk::Audio::Plugin::IPluginGUI& gui) {
    // Hosts without the system's interface library pass windows of another kind.
    if (!objc_getClass("NSView")) return nullptr;
    return std::make_unique<COSXPlugEditor>(plugin, gui);
}

const bool EditorIsView = true;

} // namespace BriskExt::VSTPlugin
