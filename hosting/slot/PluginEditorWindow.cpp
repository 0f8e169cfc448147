/*
 * Hosts a plug-in's editor in a frame window and keeps the two in step. SetEditor stores the
 * editor and creates the window; OnCreate then opens the editor inside the content widget, and the
 * window takes over its size. A timer drives idling, and a command on the editor's event brings
 * later size changes. Destruction and failed creation go through CloseEditor, but the pointer to
 * the editor stays until the next SetEditor.
 */
#include "hosting/slot/PluginEditorWindow.h"

#include <algorithm>

namespace Brisk::Audio::PluginHost {

namespace {

constexpr int IdlePeriodMs = 50;

// Plug-ins may claim any size; no screen has more pixels on a side.
constexpr int32_t MaxSide = 8192;

// A side of 0 or less becomes 1, and 10000 becomes 8192.
int32_t LimitSide(int32_t side) { return std::clamp(side, 1, MaxSide); }

} // namespace

CPluginEditorWindow::CPluginEditorWindow() : CWidgetEventsTarget(CWindow::GetEventsTarget()) {}

CPluginEditorWindow::~CPluginEditorWindow() { SetEditor(nullptr, nullptr, nullptr); }

bool CPluginEditorWindow::SetEditor(std::shared_ptr<Plugin::IPluginEditor> editor,
                                    const DSP::IConstFilterProductInfo* product, GUI::NativeHandle parent) {
    if (editor_) {
        editor_->GetSizeChangedEvent().DisconnectAll(&sizeCommand_);
        // The class name makes the call non-virtual, so it does the same from the destructor as
        // elsewhere.
        CPluginEditorWindow::Destroy();
    }
    editor_ = std::move(editor);
    if (!editor_) return false;
    pluginName_ = product ? product->GetName() : "Plug-In";
    editor_->GetSizeChangedEvent().Connect(sizeCommand_);
    SetTitle("Loading...");
    const bool isCreated = Create(parent);
    if (!isCreated) CloseEditor();
    ShowTitle();
    return isCreated;
}

void CPluginEditorWindow::SetTitlePrefix(const char* prefix) {
    if (titlePrefix_ == prefix) return;
    titlePrefix_ = prefix;
    ShowTitle();
}

void CPluginEditorWindow::ShowTitle() { SetTitle((titlePrefix_ + pluginName_).c_str()); }

void CPluginEditorWindow::Destroy() {
    CloseEditor();
    CFrameWindow::Destroy();
}

bool CPluginEditorWindow::OnCreate(const GUI::IWindowCreateEvent&) {
    GetTimerProvider().StartTimer(IdlePeriodMs, &idleCommand_);
    const GUI::IWidget* const content = GetContentWidget();
    if (!editor_ || !content || !editor_->Open(content->GetNativeHandle())) return false;
    OnEditorSizeChanged();
    // The editor may have run messages, and this window lost it in one of them.
    return editor_ != nullptr;
}

void CPluginEditorWindow::OnDestroy(const GUI::IEvent& event) {
    CloseEditor();
    CWidgetEventsTarget::OnDestroy(event);
}

void CPluginEditorWindow::CloseEditor() {
    // Runs more than once for the same editor, for example after a failed creation and again from
    // Destroy, so Close has to bear repeated calls.
    GetTimerProvider().StopTimer(&idleCommand_, false);
    if (editor_) editor_->Close();
}

void CPluginEditorWindow::OnEditorSizeChanged() {
    GUI::IWidget* const content = IsCreated() ? GetContentWidget() : nullptr;
    if (!content || !editor_) return;
    // A closed editor has none.
    const Core::C2DSize size = editor_->GetSize();
    if (!(size == Core::C2DSize())) content->SetSize({LimitSide(size.width), LimitSide(size.height)});
}

void CPluginEditorWindow::OnIdle() {
    // The copy keeps the editor alive until Idle returns, even if SetEditor replaces it meanwhile.
    if (const std::shared_ptr<Plugin::IPluginEditor> editor = editor_) editor->Idle();
}

} // namespace Brisk::Audio::PluginHost
