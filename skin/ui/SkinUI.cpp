#include "skin/ui/SkinUI.h"

#include "gui/graphics/FontManager.h"

#include <algorithm>
#include <utility>

namespace Brisk::AppEngine {
namespace {

// No cell arranges what is left once this has ended.
class CLayoutStop {
public:
    explicit CLayoutStop(std::vector<Layout::ILayoutCell*> cells) : cells_(std::move(cells)) {}
    CLayoutStop(CLayoutStop&&) = default;
    CLayoutStop& operator=(CLayoutStop&&) = delete;
    ~CLayoutStop() {
        for (Layout::ILayoutCell* const cell : cells_)
            cell->SetLayoutActive(false);
    }

private:
    std::vector<Layout::ILayoutCell*> cells_;
};

} // namespace

CGUISkinData::CGUISkinData(System::ITimerProvider* timerProvider, System::IThreadInvoker* threadInvoker,
                           Core::IMessageLog* log)
    : model_(timerProvider, threadInvoker, log) {}

CGUISkinData::~CGUISkinData() {
    End();
    endedCommands_.clear();
    // Objects of the model come after the widgets that they belong to.
    model_.ClearNow();
}

void CGUISkinData::BeginCapture() {
    if (captureCount_++ == 0) beginCaptureEvent_.Notify();
}

void CGUISkinData::EndCapture() {
    if (captureCount_ > 0 && --captureCount_ == 0) endCaptureEvent_.Notify();
}

void CGUISkinData::Listen(const Core::IConstCapture& source, bool listen) {
    if (listen) {
        source.GetBeginCaptureEvent().Connect(beginListener_);
        source.GetEndCaptureEvent().Connect(endListener_);
    } else {
        source.GetBeginCaptureEvent().DisconnectAll(&beginListener_);
        source.GetEndCaptureEvent().DisconnectAll(&endListener_);
    }
}

void CGUISkinData::AddCapture(const Core::IConstCapture& source) {
    if (std::find(captures_.begin(), captures_.end(), &source) != captures_.end()) return;
    captures_.push_back(&source);
    Listen(source, true);
}

void CGUISkinData::RemoveCapture(const Core::IConstCapture& source) {
    const auto found = std::find(captures_.begin(), captures_.end(), &source);
    if (found == captures_.end()) return;
    captures_.erase(found);
    Listen(source, false);
    // Nobody will hear the end of its gesture.
    if (source.IsCaptured()) EndCapture();
}

void CGUISkinData::LeaveLayout() {
    // First all, so that no cell arranges what is left.
    for (const auto& cell : rootCells_)
        cell->SetLayoutActive(false);
    for (const auto& cell : rootCells_)
        cell->DetachFromParent();
    for (Layout::ITableLayoutRow* const row : std::exchange(tableRows_, {}))
        row->Remove();
}

void CGUISkinData::EndTyping() {
    const auto hasFocus = [](const auto& widget) {
        const auto* const object = dynamic_cast<const GUI::IObject*>(widget.get());
        return object && object->HasFocus();
    };
    // One at most. Whoever hears of the text may change the list.
    const auto typing = std::find_if(widgets_.begin(), widgets_.end(), hasFocus);
    if (typing != widgets_.end()) dynamic_cast<GUI::IObject&>(**typing).SetFocus(false);
}

void CGUISkinData::CutOff(bool leavesLayout) {
    model_.Disconnect();
    if (leavesLayout) LeaveLayout();
    for (const auto& widget : lightWidgets_)
        if (GUI::ILightWidget* const parent = widget->GetParent()) parent->RemoveChild(widget.get());
    // What they hold follows objects of the model, and so goes before that.
    for (auto& command : std::exchange(disconnectCommands_, {})) {
        endedCommands_.push_back(std::move(command));
        endedCommands_.back()->Execute();
    }
    // The user must not meet them any more, however long they live.
    for (const auto& widget : widgets_)
        if (auto* const native = dynamic_cast<GUI::ISystemObject*>(widget.get()))
            native->Destroy();
        else if (auto* const attached = dynamic_cast<Core::IDisconnect*>(widget.get()))
            attached->Disconnect();
}

void CGUISkinData::End() {
    isEnding_ = true;
    for (const Core::IConstCapture* const source : std::exchange(captures_, {}))
        Listen(*source, false);
    captureCount_ = 0;
    Disconnect();
    for (const Core::CCharString& font : std::exchange(fonts_, {}))
        Graphics::GetFontManager().RemoveFontFile(font.GetString());
    isEnding_ = false;
}

void CGUISkinData::Clear() {
    End();
    // A CGroupLayoutCell that is arranging them may go on until then.
    std::vector<Layout::ILayoutCell*> cells;
    for (const auto& cell : rootCells_)
        cells.push_back(cell.get());
    Core::DestroyLater(CLayoutStop(std::move(cells)));
    Core::DestroyLater(std::exchange(endedCommands_, {}));
    model_.Clear();
    Core::DestroyLater(std::exchange(rootCells_, {}));
    Core::DestroyLater(std::exchange(widgets_, {}));
    Core::DestroyLater(std::exchange(lightWidgets_, {}));
}

} // namespace Brisk::AppEngine
