#pragma once

#include "core/Lifetime.h"
#include "core/serialization/HistoryManager.h"
#include "core/system/ThreadInvokerSerializer.h"
#include "core/system/ThreadedTimer.h"
#include "core/system/TimerSerializer.h"
#include "gui/core/Widget.h"
#include "skin/ui/SkinUIFactory.h"

#include <atomic>

namespace Brisk::AppEngine {

// A native widget that shows a skin. It loads the skin file when its view is created and unloads it with the
// view; the values that the skin saves are kept in between, and are part of the window's own state. When the
// file has faults the user is told, and there is no view.
//
//   CGUISkinWindow window;
//   window.Open(parent, "Skins/default.xml", true);
//
// GUI thread only.
class CGUISkinWindow : public GUI::CCustomWidget,
                       public virtual ISkinWindow,
                       public virtual Serialization::ISerializable,
                       private GUI::CWidgetEventsTarget,
                       private GUI::CMouseTarget {
public:
    CGUISkinWindow();
    ~CGUISkinWindow() override;

    // False when there is no window afterwards: the host may also have closed it while the user read the
    // report.
    bool Open(GUI::IWidget& parent, const char* skinFile, bool visible);
    // What the skin file refers to, so that the caller can add it to the model; null, and a report, when the
    // file has faults.
    ISkinModelExposure* PreParseModel(const char* skinFile);
    // That of the last Open.
    const char* GetSkinFile() const { return skinFile_.GetString(); }
    // Takes custom actions, and constants for the skin, before it is loaded.
    CSkinModelFactory& GetModelFactory() { return engine_->factory.GetElementsHandler().GetModelFactory(); }
    // Takes custom widgets.
    CSkinUIFactory& GetUIFactory() { return engine_->factory; }

    // All start empty and are never null.
    const char* GetAuthor() const { return author_.GetString(); }
    const char* GetComment() const { return comment_.GetString(); }
    const char* GetName() const { return name_.GetString(); }
    const char* GetLanguageVersion() const { return languageVersion_.GetString(); }
    const char* GetEngineVersion() const { return engineVersion_.GetString(); }
    void SetAuthor(const char* author) override { author_ = author; }
    void SetComment(const char* comment) override { comment_ = comment; }
    void SetName(const char* name) override { name_ = name; }
    void SetLanguageVersion(const char* version) override { languageVersion_ = version; }
    void SetEngineVersion(const char* version) override { engineVersion_ = version; }

    void SetShowInfo(bool show) override { showInfo_ = show; }
    void SetShowWarnings(bool show) override { showWarnings_ = show; }
    // Whether there is a report at all.
    void SetShowReport(bool show) { showReport_ = show; }

    CGUISkinData& GetSkinUI() override { return engine_->ui; }
    const CGUISkinData& GetSkinUI() const override { return engine_->ui; }
    void SetRefreshPriority(int priority) override;
    bool IsLoaded() const override { return loaded_; }
    // An item of the skin may show a dialog while the rest is still being read. Until that is over no other
    // skin can be loaded, nor pre-parsed.
    bool IsReading() const { return isReading_; }
    // Any thread. As long as somebody holds the model back, a skin that is loaded does not enable it: whoever
    // ends that does.
    void HoldModel(bool hold) { holds_ += hold ? 1 : -1; }
    bool IsModelHeld() const { return holds_ > 0; }
    Core::IEventProvider& GetLoadedEvent() const override { return loadedEvent_; }
    void SetSizeObserver(Graphics::I2DGraphics* background) override;
    void SetOpacity(double opacity) override;
    double GetOpacity() const override;
    Core::IEventProvider& GetOpacityChangedEvent() const { return opacityChangedEvent_; }
    void SetRightClickAction(DataModel::Objects::IConstAction* action) override {
        rightClickAction_ = action;
    }
    // For skins without an action of their own. Not owned; may be null.
    void SetDefaultRightClickCommand(Core::ICommand* command) { defaultRightClick_ = command; }

    // Some time after each change of a saved value, in a turn of the message loop of its own.
    Core::IEventProvider& GetExtraEventProvider() const { return persistentChangedEvent_; }
    // After a gesture of the user that changed any saved value. The history, if given, stores a state then.
    Core::IEventProvider& GetStateChangedEvent() const { return stateChangedEvent_; }
    void SetHistory(Serialization::IHistoryManager* history) { history_ = history; }
    // For values that are saved elsewhere but belong to the same document: their owner runs both after a
    // change, on any thread.
    Core::ICommand& GetModelChangedCommand() { return persistentChanged_; }
    Core::ICommand& GetMarkChangedCommand() { return markChanged_; }

    // The saved values, also of a skin that is not loaded now.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;
    // The same in two steps, of which any thread may take the first with a complete stream.
    bool ReadState(const Serialization::IReadDataStream& stream, CSkinModel::CState& state) const;
    void ApplyState(std::shared_ptr<const CSkinModel::CState> state, bool incremental);

    Graphics::I2DGraphics* GetGraphics() const override { return background_.get(); }
    GUI::IWidgetEventsTarget& GetEventsTarget() override { return *this; }
    GUI::IMouseTarget& GetMouseTarget() override { return *this; }

private:
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void OnSize(const GUI::ISizeEvent& event) override;
    void OnRightClick(const GUI::IMouseEvent& event) override;
    // With the Control key it is a right click, for mice with one button.
    void OnLeftClick(const GUI::IMouseEvent& event) override;

    // What the objects of a skin use to their end, which may come after that of the window.
    struct CEngine {
        explicit CEngine(CGUISkinWindow& window);

        // Has the timers and the invoker of the window.
        const std::shared_ptr<void> nativeHalf;
        CSkinMessageLog log;
        // All periodic work of the skin hangs on one timer.
        System::CThreadedTimer threadedTimer;
        System::CTimerSerializer timers;
        System::CThreadInvokerSerializer commands;
        CGUISkinData ui;
        CSkinParser parser;
        CSkinUIFactory factory;
    };

    bool LoadSkin();
    void UnloadSkin();
    void AddWindowObjects();
    // True without errors. The window may be gone afterwards.
    bool ReportMessages();
    void SetLoaded(bool loaded);

    void CaptureState() const;
    CSkinModel::CState& GetStateToChange() const;
    void PostPersistentChanged();
    void MarkChanged() {
        if (!applying_) changed_ = true;
    }
    void UnmarkChanged() { changed_ = false; }
    void OnGestureEnd();
    void OnWindowChanged();

    std::unique_ptr<Graphics::I2DGraphics> background_;
    Core::TCommand<CGUISkinWindow> persistentChanged_{this, &CGUISkinWindow::PostPersistentChanged};
    Core::TCommand<CGUISkinWindow> markChanged_{this, &CGUISkinWindow::MarkChanged};
    Core::TCommand<CGUISkinWindow> gestureBegun_{this, &CGUISkinWindow::UnmarkChanged};
    Core::TCommand<CGUISkinWindow> gestureEnded_{this, &CGUISkinWindow::OnGestureEnd};
    Core::TCommand<CGUISkinWindow> windowChanged_{this, &CGUISkinWindow::OnWindowChanged};
    // A saved value changed since the gesture began.
    std::atomic<bool> changed_{false};
    std::atomic<bool> applying_{false};
    Core::CCharString author_;
    Core::CCharString comment_;
    Core::CCharString name_;
    Core::CCharString languageVersion_;
    Core::CCharString engineVersion_;
    Core::CCharString skinFile_;
    bool showWarnings_ = true;
    bool showInfo_ = false;
    bool showReport_ = true;
    bool loaded_ = false;
    std::atomic<int> holds_{0};
    bool isReading_ = false;
    // Renewed with each begin and end.
    Core::CLifetime skin_;
    mutable Core::CEventProvider loadedEvent_;
    mutable Core::CEventProvider persistentChangedEvent_;
    mutable Core::CEventProvider opacityChangedEvent_;
    mutable Core::CEventProvider stateChangedEvent_;
    std::unique_ptr<CEngine> engine_;
    double opacity_ = 1;
    Serialization::IHistoryManager* history_ = nullptr;
    DataModel::Objects::IConstAction* rightClickAction_ = nullptr;
    Core::ICommand* defaultRightClick_ = nullptr;
    // What the skin's saved values were when it was last seen. Whoever gives them to the skin shares it, and
    // others then change a copy.
    mutable std::shared_ptr<CSkinModel::CState> state_ = std::make_shared<CSkinModel::CState>();
    Core::CLifetime lifetime_;
};

} // namespace Brisk::AppEngine
