/*
 * Runs a skin inside a widget: creating the view loads the skin file, destroying it captures the
 * state and unloads. The engine holds the parser, model, timers and commands, while the state is
 * kept beside it and so outlives a skin. Dialogs, actions and listeners may close or reopen the
 * window in the middle of a method, so two lifetimes are watched: lifetime_ for this object and
 * skin_ for the skin now loaded. After any such call the watches must be asked before members are
 * used.
 */
#include "skin/ui/GUISkinWindow.h"

#include "gui/core/GUIUtils.h"
#include "skin/ui/SkinParsingReport.h"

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

// The parts share one log, so ReportMessages finds what ui, parser and factory had to say in one
// place.
CGUISkinWindow::CEngine::CEngine(CGUISkinWindow& window)
    : nativeHalf(window.half_),
      threadedTimer(&window.GetThreadInvoker(), false),
      timers(&window.GetTimerProvider()),
      commands(&window.GetThreadInvoker(), &timers, CommandsPeriod),
      ui(&timers, &commands, &log),
      parser(&log),
      factory(&log, &parser, &window, &ui, GUI::CResourcesManager::GetInstance()) {}

CGUISkinWindow::CGUISkinWindow()
    : CCustomWidget(false),
      CWidgetEventsTarget(CWidget::GetEventsTarget()),
      CMouseTarget(CWidget::GetMouseTarget()),
      engine_(std::make_unique<CEngine>(*this)) {
    engine_->ui.GetBeginCaptureEvent().Connect(gestureBegun_);
    engine_->ui.GetEndCaptureEvent().Connect(gestureEnded_);
    GetWindowChangedEvent().Connect(windowChanged_);
}

// The listeners go first, so that unloading cannot call back into a window that is ending. The
// timers are stopped before the engine is handed over for later destruction; engine_ is null from
// then on.
CGUISkinWindow::~CGUISkinWindow() {
    engine_->ui.GetBeginCaptureEvent().DisconnectAll(&gestureBegun_);
    engine_->ui.GetEndCaptureEvent().DisconnectAll(&gestureEnded_);
    GetWindowChangedEvent().DisconnectAll(&windowChanged_);
    UnloadSkin();
    engine_->timers.Enable(false);
    GUI::CResourcesManager::GetInstance().Clear(false);
    Core::DestroyLater(std::move(engine_));
}

bool CGUISkinWindow::Open(GUI::IWidget& parent, const char* skinFile, bool visible) {
    // Set before Create, which leads through OnCreate to LoadSkin, where the name is read.
    skinFile_ = skinFile;
    SetVisible(visible);
    return Create(parent);
}

ISkinModelExposure* CGUISkinWindow::PreParseModel(const char* skinFile) {
    const Core::CLifetime::CWatch watch(lifetime_);
    const bool isParsed = engine_->factory.PreParse(skinFile);
    // ReportMessages stands first so that the messages are shown even if parsing failed. The watch
    // comes before engine_, because the window may have gone during the dialog. The result belongs
    // to the engine's model.
    return ReportMessages() && !watch.IsOver() && isParsed ? &engine_->ui.GetSkinModel().GetExposure()
                                                           : nullptr;
}

bool CGUISkinWindow::ReportMessages() {
    // The user may take his time, and the next messages are others.
    CoreUtilities::CMemMessageLog log(engine_->log);
    engine_->log.Clear();
    if (showReport_) ShowSkinParsingReport(log, this, showWarnings_, showInfo_);
    // Counts in the local copy, as this object may no longer exist after the dialog.
    return log.GetCount(0) == 0;
}

bool CGUISkinWindow::OnCreate(const GUI::IWindowCreateEvent& event) {
    const double old = std::exchange(opacity_, 1);
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    // The host may show another skin in the same window.
    if (const GUI::NativeHandle window = GetNativeWindow(); window && old != 1)
        GUI::GUIUtils::SetWindowAlpha(window, 1);
    return LoadSkin();
}

void CGUISkinWindow::AddWindowObjects() {
    AddInterfaceObject<Core::IRefreshTime>(engine_->ui.GetSkinModel(), "briskUI.model_thread",
                                           &engine_->commands);
    AddInterfaceObject<GUI::IWidget>(engine_->ui.GetSkinModel(), "briskUI.widget", this);
}

// Reads the skin file, reports faults, applies the saved state, enables the model and only then
// starts commands and timers. True means that a skin is loaded at the end, which may be another
// one that the host opened meanwhile.
bool CGUISkinWindow::LoadSkin() {
    // A load that is asked for while the file is still being read is refused.
    if (isReading_) return false;
    const Core::CCallFromOutside call;
    // Ends the watches of any earlier skin. The watch below has to be taken after this, so that it
    // is over as soon as this skin is unloaded or replaced.
    skin_.Renew();
    const Core::CLifetime::CWatch watch(lifetime_);
    const Core::CLifetime::CWatch skin(skin_);
    // In every dialog the host may close the window, or even open it again.
    // What an earlier skin had to say while it ran does not count against this one.
    engine_->log.Clear();
    CSkinModel& model = engine_->ui.GetSkinModel();
    AddWindowObjects();
    // Its objects get their saved values first.
    GetModelFactory().SetEnableAfterCompile(false);
    isReading_ = true;
    const bool isParsed = engine_->factory.Parse(skinFile_.GetString());
    // If the window is gone, not even isReading_ may be reset.
    if (watch.IsOver()) return false;
    isReading_ = false;
    // Cleared before the outcome is looked at, so nothing of this reading is left for the next,
    // whether it succeeded or not.
    engine_->parser.ResetElementHandlers();
    engine_->parser.ClearFileCache();
    engine_->factory.ResetHandlerState();
    if (skin.IsOver()) {
        // What was read after the end.
        engine_->ui.Clear();
        return false;
    }
    const Core::C2DSize size = GetSize();
    // One empty side is enough to replace both: 300 by 0 becomes 20 by 20.
    if (size.width == 0 || size.height == 0) SetSize({20, 20});

    const bool hasNoErrors = ReportMessages();
    // The skin ended during the report. If the window still exists, loaded_ tells whether the host
    // has opened another.
    if (skin.IsOver()) return !watch.IsOver() && loaded_;
    if (!isParsed || !hasNoErrors) return false;

    GUI::CResourcesManager::GetInstance().Clear(false);
    ApplyState(state_, false);
    // Applying the state may already have ended the skin, and enabling the model may do so too,
    // hence the question before and after.
    if (!skin.IsOver() && !IsModelHeld()) model.Enable(true);
    if (skin.IsOver()) return !watch.IsOver() && loaded_;
    // Connected only now, so that the saved values applied above are not taken for changes.
    model.GetPersistentChangedEvent().Connect(persistentChanged_);
    model.GetNotifiedChangedEvent().Connect(markChanged_);
    engine_->commands.Register();
    if (engine_->ui.GetRefreshPriority() != 0) engine_->threadedTimer.Enable(true);
    SetLoaded(true);
    // Listeners of the loaded event may have closed the window or unloaded the skin, so both are
    // asked again.
    return !watch.IsOver() && loaded_;
}

void CGUISkinWindow::OnDestroy(const GUI::IEvent& event) {
    // Typing ends before the capture, so that what it still changes gets into the state.
    if (loaded_) engine_->ui.EndTyping();
    if (loaded_) CaptureState();
    CWidgetEventsTarget::OnDestroy(event);
    UnloadSkin();
}

// Also works when nothing is loaded. Renewing skin_ comes first, so that a LoadSkin or ApplyState
// further up the stack sees that its skin is over.
void CGUISkinWindow::UnloadSkin() {
    const Core::CCallFromOutside call;
    skin_.Renew();
    // Reset here because ApplyState leaves the flag alone once its skin has ended.
    applying_ = false;
    engine_->threadedTimer.Enable(false);
    engine_->commands.Unregister();
    engine_->commands.DiscardPending();
    CSkinModel& model = engine_->ui.GetSkinModel();
    model.GetPersistentChangedEvent().DisconnectAll(&persistentChanged_);
    model.GetNotifiedChangedEvent().DisconnectAll(&markChanged_);
    engine_->ui.Clear();
    // A second time, for commands that clearing the skin may have added.
    engine_->commands.DiscardPending();
    SetLoaded(false);
}

void CGUISkinWindow::SetLoaded(bool loaded) {
    // Listeners hear only of a real change, so repeated unloading stays silent.
    if (std::exchange(loaded_, loaded) != loaded) loadedEvent_.Notify();
}

void CGUISkinWindow::SetRefreshPriority(int priority) {
    if (priority == engine_->ui.GetRefreshPriority()) return;
    engine_->ui.SetRefreshPriority(priority);
    // Chooses where the timers get their ticks; the threaded timer itself is started by LoadSkin.
    if (priority == 1 || priority == 2)
        engine_->timers.SetTimerProvider(&engine_->threadedTimer);
    else
        engine_->timers.SetTimerProvider(&GetTimerProvider());
}

void CGUISkinWindow::SetSizeObserver(Graphics::I2DGraphics* background) {
    background_.reset(background);
    // Sized at once, since OnSize comes only with the next change. Null removes the background.
    if (background) background->SetSize(GetSize());
    InvalidateAll();
}

void CGUISkinWindow::OnSize(const GUI::ISizeEvent& event) {
    if (background_) background_->SetSize(event.GetSize());
    CWidgetEventsTarget::OnSize(event);
}

void CGUISkinWindow::OnWindowChanged() {
    // Another native window does not know the opacity yet, so it is set again.
    if (loaded_) SetOpacity(opacity_);
}

void CGUISkinWindow::SetOpacity(double opacity) {
    const double old = std::exchange(opacity_, opacity);
    const GUI::NativeHandle window = GetNativeWindow();
    if (!window) return;
    // Even 0 leaves the window visible: it gives 35.5 / 255, about 0.14, and 0.5 gives 145.5 /
    // 255, about 0.57. Without a native window the method has returned above, with the value kept
    // for later.
    GUI::GUIUtils::SetWindowAlpha(window, static_cast<float>(opacity * 220.0 + 35.5) * (1.0f / 255.0f));
    if (opacity != old) opacityChangedEvent_.Notify();
}

double CGUISkinWindow::GetOpacity() const {
    const GUI::NativeHandle window = GetNativeWindow();
    // An opaque native window counts as 1, whatever value was stored.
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
    // A click with Control held counts as a right click.
    if (event.IsModifierDown(GUI::EModifier::Control)) OnRightClick(event);
}

void CGUISkinWindow::PostPersistentChanged() {
    // Dropped when the view ends, and at once without a view.
    GetThreadInvoker().Post(
        new Core::TCommand<Core::CEventProvider>(&persistentChangedEvent_, &Core::CEventProvider::Notify),
        true);
}

void CGUISkinWindow::OnGestureEnd() {
    // Reads and clears the mark in one step, so a change made by the listeners below counts for
    // the next gesture. A gesture that changed nothing ends here.
    if (!changed_.exchange(false)) return;
    const Core::CLifetime::CWatch watch(lifetime_);
    stateChangedEvent_.Notify();
    // A state that the history itself is restoring must not be stored as a new step.
    if (!watch.IsOver() && history_ && !history_->IsRestoring()) history_->StoreState();
}

// Before the skin is loaded its objects do not have their saved values yet, and while it gets others the
// state is in use.
void CGUISkinWindow::CaptureState() const {
    if (loaded_ && !applying_) engine_->ui.GetSkinModel().GetState(GetStateToChange());
}

// Copies before writing: if someone else still holds the state, as ApplyState does while it runs,
// state_ becomes a copy and the holder's stays as it was. With a single owner it is changed in
// place.
CSkinModel::CState& CGUISkinWindow::GetStateToChange() const {
    if (state_.use_count() > 1) {
        const auto shared = std::exchange(state_, std::make_shared<CSkinModel::CState>());
        state_->CopyFrom(*shared);
    }
    return *state_;
}

bool CGUISkinWindow::Serialize(Serialization::IWriteDataStream& stream) const {
    constexpr int32_t Version = 2;
    CaptureState();
    const bool ok = stream.WriteInt("version", Version);
    // The object is written even if the version failed; the result is true only if both succeeded.
    return stream.WriteObject("state", *state_) && ok;
}

bool CGUISkinWindow::ReadState(const Serialization::IReadDataStream& stream,
                               CSkinModel::CState& state) const {
    // A complete stream starts from nothing. An incremental one starts from the current values of
    // the loaded skin, so what it does not mention stays as it is.
    if (!stream.IsIncremental())
        state.Clear();
    else if (loaded_)
        engine_->ui.GetSkinModel().GetState(state);
    // What was read counts, also when some is missing.
    stream.ReadObject("state", state);
    return true;
}

bool CGUISkinWindow::DeSerialize(const Serialization::IReadDataStream& stream) {
    // Without a loaded skin the state is kept as well, and LoadSkin applies it later.
    ReadState(stream, GetStateToChange());
    ApplyState(state_, stream.IsIncremental());
    return true;
}

// Taken by value, so the state lives on and counts as shared even if state_ is replaced during the
// call.
void CGUISkinWindow::ApplyState(std::shared_ptr<const CSkinModel::CState> state, bool incremental) {
    const Core::CLifetime::CWatch skin(skin_);
    // The old value is put back at the end, so a nested call does not clear the flag while the
    // outer one is still applying.
    const bool wasApplying = applying_.exchange(true);
    engine_->ui.GetSkinModel().SetState(std::move(state), incremental);
    // What the new values set off may have ended the skin.
    if (!skin.IsOver()) applying_ = wasApplying;
}

} // namespace Brisk::AppEngine
