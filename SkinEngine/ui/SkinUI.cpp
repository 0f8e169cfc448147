/*
 * Holds the parts of a loaded skin, joins the gestures of its controls into one, and takes the
 * skin apart in a fixed order. Sources report to BeginCapture and EndCapture, which pass on only
 * the first beginning and the last end: two overlapping gestures give one pair of events. Clear
 * stops listening, takes cells and widgets out of their parents, and then destroys them.
 */
#include "SkinEngine/ui/SkinUI.h"

#include "gui/graphics/FontManager.h"

#include <algorithm>
#include <utility>

namespace Brisk::AppEngine {

CGUISkinData::CGUISkinData(System::ITimerProvider* timerProvider, System::IThreadInvoker* threadInvoker,
                           Core::IMessageLog* log)
    : model_(timerProvider, threadInvoker, log) {}

CGUISkinData::~CGUISkinData() { Clear(); }

void CGUISkinData::BeginCapture() {
    if (captureCount_++ == 0) beginCaptureEvent_.Notify();
}

void CGUISkinData::EndCapture() {
    // An end that comes while the count is 0 is ignored.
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

// A source added twice is connected once. Only its address is kept, so it must live until
// RemoveCapture or Clear.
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

void CGUISkinData::Disconnect() {
    model_.Disconnect();
    // First all, so that no cell arranges what is left.
    for (const auto& cell : rootCells_)
        cell->SetLayoutActive(false);
    for (const auto& cell : rootCells_)
        cell->DetachFromParent();
    for (Layout::ITableLayoutRow* const row : std::exchange(tableRows_, {}))
        row->Remove();
    for (const auto& widget : lightWidgets_)
        if (GUI::ILightWidget* const parent = widget->GetParent()) parent->RemoveChild(widget.get());
    // The list is emptied before the walk, so each command runs once even if Disconnect is called
    // again, as Clear does.
    for (const auto& command : std::exchange(disconnectCommands_, {}))
        command->Execute();
}

void CGUISkinData::Clear() {
    for (const Core::IConstCapture* const source : std::exchange(captures_, {}))
        Listen(*source, false);
    // No end event goes out for a gesture that is still running: the listeners are gone and the
    // count is simply set back.
    captureCount_ = 0;
    Disconnect();
    model_.Clear();
    rootCells_.clear();
    widgets_.clear();
    lightWidgets_.clear();
    for (const Core::CCharString& font : std::exchange(fonts_, {}))
        Graphics::GetFontManager().RemoveFontFile(font.GetString());
}

} // namespace Brisk::AppEngine
