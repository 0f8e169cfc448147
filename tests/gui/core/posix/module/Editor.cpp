/*
 * Exports one C function that hands out three others, with which a host opens, queries and closes
 * an editor in its own native view. Opening builds an Editor, whose constructor creates the
 * widgets and starts a timer; the host keeps it as a plain pointer until close deletes it.
 */
#include "tests/gui/core/posix/module/Editor.h"

#include "core/system/Clipboard.h"
#include "datamodel/CaptureValues.h"
#include "gui/core/Button.h"
#include "gui/core/Menu.h"
#include "gui/core/TextEditBox.h"
#include "gui/graphics/SimpleDrawers.h"
#include "tests/core/system/Fakes.h"

namespace {

using namespace Brisk;

class Area : public GUI::CIsolationWidget {
public:
    Graphics::I2DGraphics* GetGraphics() const override { return &drawer_; }

private:
    mutable Graphics::CColorDrawer drawer_{{255, 0, 0}, true};
};

class Editor {
public:
    explicit Editor(void* parentView) {
        area_.SetSize({100, 100});
        text_.SetPosition({0, 50});
        if (!area_.CreateInNativeParent(parentView)) return;
        // The host's view gets a widget, which stays with it.
        isOpen = area_.GetParent() && button_.Create(area_) && text_.Create(area_);
        button_.GetClickEvent().Connect(onClick_);
        area_.GetTimerProvider().StartTimer(1, &onTimer_);
        menu_.AddItem("Item");
    }
    ~Editor() {
        // It never runs, for its widget goes first.
        area_.GetThreadInvoker().Post(new System::CCall([] { std::abort(); }), true);
    }

    bool isOpen = false;
    int clicks = 0;

private:
    // Members die from the last to the first, so the widgets go before the value and the commands
    // they were given.
    DataModel::CCaptureText value_{"text"};
    System::CCall onClick_{[this] { ++clicks; }};
    System::CCall onTimer_{[] {}};
    GUI::CPopupMenu menu_;
    Area area_;
    GUI::Widgets::CButton button_;
    GUI::Widgets::CTextEditBoxBase text_{value_};
};

void* Open(void* parentView) {
    auto* const editor = new Editor(parentView);
    // A constructor can't return a failure, so isOpen carries it and the half-built editor is
    // deleted here.
    if (editor->isOpen) return editor;
    delete editor;
    return nullptr;
}

} // namespace

// C linkage keeps the name unmangled, so that it can be looked up as EditorEntry; the attribute
// exports it even from a module built with hidden symbols.
extern "C" __attribute__((visibility("default"))) CEditorFunctions GetEditorFunctions() {
    return {&Open, [](void* editor) { return static_cast<Editor*>(editor)->clicks; },
            [](void* editor) { delete static_cast<Editor*>(editor); }};
}
