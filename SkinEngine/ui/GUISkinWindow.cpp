/*
 * Runs a skin in a window: loads it when the window is created, unloads it when that ends, and
 * keeps its values in state_ in between. LoadSkin parses, reports the messages, applies the state,
 * and only then enables the model and listens to its changes. Reports and notifications can run
 * foreign code that closes the window or ends this object. So code that goes on after them asks a
 * watch on lifetime_ first, and LoadSkin also compares turn_.
 */
#include "SkinEngine/ui/GUISkinWindow.h"

#include "SkinEngine/ui/SkinParsingReport.h"
#include "gui/core/GUIUtils.h"

namespace Brisk::AppEngine {

namespace {

constexpr int CommandsPeriod = 50;

// An object of the model with one interface, which belongs to others.
template <class I>
void AddInterfaceObject(ISkinModel& model, const char* id, I* object) {
    auto entry = std::make_unique<Runtime::CDynamicObject>(1);
    entry->AddInterface(new Core::TOwnership<I>(object, 0));
    model.GetAllObjects().Add(id, entry.release(), 1);
}

} // namespace

CGUISkinWindow::CGUISkinWindow()
    : CCustomWidget(false),
      CWidgetEventsTarget(CWidget::GetEventsTarget()),
      CMouseTarget(CWidget::GetMouseTarget()),
      threadedTimer_(&GetThreadInvoker(), false),
      timers_(&GetTimerProvider()),
      commands_(&GetThreadInvoker(), &timers_, CommandsPeriod),
      skinUI_(&timers_, &commands_, &log_),
      parser_(&log_),
      factory_(&log_, &parser_, this, GUI::CResourcesManager::GetInstance()) {
    skinUI_.GetBeginCaptureEvent().Connect(gestureBegun_);
    skinUI_.GetEndCaptureEvent().Connect(gestureEnded_);
    GetWindowChangedEvent().Connect(windowChanged_);
}

// The listeners go first, so that nothing that happens while the skin is taken apart comes back
// into this object.
CGUISkinWindow::~CGUISkinWindow() {
    skinUI_.GetBeginCaptureEvent().DisconnectAll(&gestureBegun_);
    skinUI_.GetEndCaptureEvent().DisconnectAll(&gestureEnded_);
    GetWindowChangedEvent().DisconnectAll(&windowChanged_);
    UnloadSkin();
    timers_.Enable(false);
    GUI::CResourcesManager::GetInstance().Clear(false);
}

bool CGUISkinWindow::Open(GUI::IWidget& parent, const char* skinFile, bool visible) {
    // Stored before Create, since OnCreate loads the skin from this member.
    skinFile_ = skinFile;
    SetVisible(visible);
    return Create(parent);
}

ISkinModelExposure* CGUISkinWindow::PreParseModel(const char* skinFile) {
    const GUI::CLifetime::CWatch watch(lifetime_);
    const bool isParsed = factory_.PreParse(skinFile);
    // ReportMessages stands first so that messages are shown also when parsing failed. The watch
    // comes before any use of skinUI_, because the report may have ended this window.
    return ReportMessages() && !watch.IsOver() && isParsed ? &skinUI_.GetSkinModel().GetExposure() : nullptr;
}

bool CGUISkinWindow::ReportMessages() {
    // The user may take his time, and the next messages are others.
    CoreUtilities::CMemMessageLog log(log_);
    log_.Clear();
    if (showReport_) ShowSkinParsingReport(log, this, showWarnings_, showInfo_);
    // Asks the local copy, since this object may be gone once the report closes.
    return log.GetCount(0) == 0;
}

bool CGUISkinWindow::OnCreate(const GUI::IWindowCreateEvent& event) {
    // The opacity starts again at 1, and the old value tells whether the native window must be
    // made opaque again.
    const double old = std::exchange(opacity_, 1);
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    // The host may show another skin in the same window.
    if (const GUI::NativeHandle window = GetNativeWindow(); window && old != 1)
        GUI::GUIUtils::SetWindowAlpha(window, 1);
    return LoadSkin();
}

void CGUISkinWindow::AddWindowObjects() {
    AddInterfaceObject<Core::IRefreshTime>(skinUI_.GetSkinModel(), "briskUI.model_thread", &commands_);
    AddInterfaceObject<GUI::IWidget>(skinUI_.GetSkinModel(), "briskUI.widget", this);
}

bool CGUISkinWindow::LoadSkin() {
    // Each load and each unload takes a new number. If turn_ differs after the report, another
    // load or an unload ran in the meantime, and this one must not go on.
    const unsigned turn = ++turn_;
    // What an earlier skin had to say while it ran does not count against this one.
    log_.Clear();
    CSkinModel& model = skinUI_.GetSkinModel();
    AddWindowObjects();
    // Its objects get their saved values first.
    GetModelFactory().SetEnableAfterCompile(false);
    const bool isParsed = factory_.Parse(skinFile_.GetString());
    parser_.ResetElementHandlers();
    parser_.ClearFileCache();
    factory_.ResetHandlerState();
    const Core::C2DSize size = GetSize();
    if (size.width == 0 || size.height == 0) SetSize({20, 20});

    const GUI::CLifetime::CWatch watch(lifetime_);
    const bool hasNoErrors = ReportMessages();
    if (watch.IsOver()) return false;
    // While the user read the report, the host closed the window or even opened it again.
    if (turn != turn_) return loaded_;
    if (!isParsed || !hasNoErrors) return false;

    GUI::CResourcesManager::GetInstance().Clear(false);
    // The state goes in before the model is enabled and before the listeners are connected, so
    // restoring the saved values is not taken for a change by the user.
    ApplyState(state_, false);
    model.Enable(true);
    model.GetPersistentChangedEvent().Connect(persistentChanged_);
    model.GetNotifiedChangedEvent().Connect(markChanged_);
    commands_.Register();
    if (skinUI_.GetRefreshPriority() != 0) threadedTimer_.Enable(true);
    SetLoaded(true);
    // SetLoaded notifies listeners, which may end this object or unload the skin, so both are
    // checked once more.
    return !watch.IsOver() && loaded_;
}

void CGUISkinWindow::OnDestroy(const GUI::IEvent& event) {
    // The last chance to keep the values, as UnloadSkin clears the objects that hold them.
    if (loaded_) CaptureState();
    CWidgetEventsTarget::OnDestroy(event);
    UnloadSkin();
}

// The new turn tells a LoadSkin that still waits for its report to give up. Timer and commands
// stop before the objects they work on are cleared, and the second DiscardPending drops what was
// posted during the clearing.
void CGUISkinWindow::UnloadSkin() {
    ++turn_;
    threadedTimer_.Enable(false);
    commands_.Unregister();
    commands_.DiscardPending();
    CSkinModel& model = skinUI_.GetSkinModel();
    model.GetPersistentChangedEvent().DisconnectAll(&persistentChanged_);
    model.GetNotifiedChangedEvent().DisconnectAll(&markChanged_);
    skinUI_.Clear();
    commands_.DiscardPending();
    SetLoaded(false);
}

// Only a real change is announced, so a second unload, as when the destructor follows OnDestroy,
// sends no further event.
void CGUISkinWindow::SetLoaded(bool loaded) {
    if (std::exchange(loaded_, loaded) != loaded) loadedEvent_.Notify();
}

// Only picks where the ticks come from: the threaded timer for 1 and 2, the window's own for other
// values. The threaded timer is started by LoadSkin, from the priority that holds by then.
void CGUISkinWindow::SetRefreshPriority(int priority) {
    if (priority == skinUI_.GetRefreshPriority()) return;
    skinUI_.SetRefreshPriority(priority);
    if (priority == 1 || priority == 2)
        timers_.SetTimerProvider(&threadedTimer_);
    else
        timers_.SetTimerProvider(&GetTimerProvider());
}

void CGUISkinWindow::SetSizeObserver(Graphics::I2DGraphics* background) {
    background_.reset(background);
    // A new observer gets the current size at once, as OnSize tells it only of later changes.
    if (background) background->SetSize(GetSize());
    InvalidateAll();
}

void CGUISkinWindow::OnSize(const GUI::ISizeEvent& event) {
    if (background_) background_->SetSize(event.GetSize());
    CWidgetEventsTarget::OnSize(event);
}

void CGUISkinWindow::OnWindowChanged() {
    // Puts the stored opacity on the present native window. The value stays the same, so no event
    // goes out.
    if (loaded_) SetOpacity(opacity_);
}

void CGUISkinWindow::SetOpacity(double opacity) {
    const double old = std::exchange(opacity_, opacity);
    const GUI::NativeHandle window = GetNativeWindow();
    // Without a window the value is just stored, and nobody is notified.
    if (!window) return;
    // Opacity 0 gives 35.5 / 255, about 0.14, so the window stays faintly visible; 0.5 gives 145.5
    // / 255, about 0.57.
    GUI::GUIUtils::SetWindowAlpha(window, static_cast<float>(opacity * 220.0 + 35.5) * (1.0f / 255.0f));
    if (opacity != old) opacityChangedEvent_.Notify();
}

double CGUISkinWindow::GetOpacity() const {
    const GUI::NativeHandle window = GetNativeWindow();
    return window && GUI::GUIUtils::IsWindowOpaque(window) ? 1 : opacity_;
}

void CGUISkinWindow::OnRightClick(const GUI::IMouseEvent&) {
    // Either may open a menu, and end the window.
    if (rightClickAction_)
        rightClickAction_->Execute();
    else if (defaultRightClick_)
        defaultRightClick_->Execute();
}

void CGUISkinWindow::OnLeftClick(const GUI::IMouseEvent& event) {
    if (event.IsModifierDown(GUI::EModifier::Control)) OnRightClick(event);
}

void CGUISkinWindow::PostPersistentChanged() {
    // Dropped when the view ends, and at once without a view.
    GetThreadInvoker().Post(
        new Core::TCommand<Core::CEventProvider>(&persistentChangedEvent_, &Core::CEventProvider::Notify),
        true);
}

void CGUISkinWindow::OnGestureEnd() {
    // Taking the mark back here means that a gesture without changes stores nothing. A change made
    // by the history itself adds no step to it either.
    if (!changed_.exchange(false)) return;
    const GUI::CLifetime::CWatch watch(lifetime_);
    stateChangedEvent_.Notify();
    if (!watch.IsOver() && history_ && !history_->IsRestoring()) history_->StoreState();
}

// Before the skin is loaded its objects do not have their saved values yet, and while it gets others the
// state is in use.
void CGUISkinWindow::CaptureState() const {
    if (loaded_ && !applying_) skinUI_.GetSkinModel().GetState(state_);
}

// Without a loaded skin this writes the state that was last captured or read, so saved values
// survive a closed window.
bool CGUISkinWindow::Serialize(Serialization::IWriteDataStream& stream) const {
    constexpr int32_t Version = 2;
    CaptureState();
    const bool ok = stream.WriteInt("version", Version);
    return stream.WriteObject("state", state_) && ok;
}

// An incremental stream holds only some of the values, so they are laid over the current ones of
// the model. A full stream starts from an empty state.
bool CGUISkinWindow::ReadState(const Serialization::IReadDataStream& stream,
                               CSkinModel::CState& state) const {
    if (!stream.IsIncremental())
        state.Clear();
    else if (loaded_)
        skinUI_.GetSkinModel().GetState(state);
    // What was read counts, also when some is missing.
    stream.ReadObject("state", state);
    return true;
}

// The state stays in state_ also when no skin is loaded yet, and LoadSkin applies it later.
bool CGUISkinWindow::DeSerialize(const Serialization::IReadDataStream& stream) {
    ReadState(stream, state_);
    ApplyState(state_, stream.IsIncremental());
    return true;
}

// While applying_ is set, CaptureState does not write into the state that SetState is reading. The
// earlier value is put back instead of false, so an inner call does not lift the guard of the
// outer one.
void CGUISkinWindow::ApplyState(const CSkinModel::CState& state, bool incremental) {
    const bool wasApplying = applying_.exchange(true);
    skinUI_.GetSkinModel().SetState(state, incremental);
    applying_ = wasApplying;
}

} // namespace Brisk::AppEngine
