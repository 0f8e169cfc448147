#pragma once

#include "core/Capture.h"
#include "core/CharString.h"
#include "gui/core/ChildCreate.h"
#include "gui/core/LightWidget.h"
#include "gui/layout/TableLayoutCell.h"
#include "skin/model/SkinModel.h"

#include <memory>
#include <vector>

namespace Brisk::AppEngine {

// What a skin, or one item of a collection in it, consists of besides the tree of its widgets: the model, and
// all that was made for the skin and goes with it. Whoever builds an element hands over what it makes. The
// capture state tells whether the user is in the middle of a gesture on any control of the skin.
//
// GUI thread only.
class ISkinUI : public virtual Core::ICapture, public virtual Core::IDisconnect {
public:
    // A file whose fonts the skin uses.
    virtual void AddLoadedFont(const char* path) = 0;
    // These are handed over. Windows, tooltips among them, count as widgets.
    virtual void AddWidget(GUI::IChildCreate* widget) = 0;
    virtual void AddLightWidget(GUI::ILightWidget* widget) = 0;
    // The outermost cells: the root of the skin, or what an item adds to the cell that its collection is in.
    virtual void SetRootCell(Layout::ILayoutCell* cell) = 0;
    // A row that an item adds to the table that its collection is in, and which owns it.
    virtual void AddTableRow(Layout::ITableLayoutRow* row) = 0;
    // Runs once, when the skin ends and its widgets still live, and is destroyed.
    virtual void AddDisconnectCommand(Core::ICommand* command) = 0;
    // A control whose gestures count as those of the skin. It is taken off before it dies, or lives until the
    // skin is cleared.
    virtual void AddCapture(const Core::IConstCapture& source) = 0;
    virtual void RemoveCapture(const Core::IConstCapture& source) = 0;

    // How fast the skin follows its model: 0 with the GUI's own timers, 1 and 2 with timers that a busy GUI
    // does not delay. With 2 the widgets also draw at once.
    virtual int GetRefreshPriority() const = 0;
    virtual void SetRefreshPriority(int priority) = 0;

    // The skin goes as a whole. Items then stay in the layout to their end: it may be at work.
    virtual bool IsEnding() const = 0;

    virtual ISkinModel& GetSkinModel() = 0;
    virtual const ISkinModel& GetSkinModel() const = 0;
};

class CGUISkinData : public virtual ISkinUI {
public:
    // All are the model's.
    CGUISkinData(System::ITimerProvider* timerProvider, System::IThreadInvoker* threadInvoker,
                 Core::IMessageLog* log);
    CGUISkinData(const CGUISkinData&) = delete;
    CGUISkinData& operator=(const CGUISkinData&) = delete;
    ~CGUISkinData() override;

    Core::IEventProvider& GetBeginCaptureEvent() const override { return beginCaptureEvent_; }
    Core::IEventProvider& GetEndCaptureEvent() const override { return endCaptureEvent_; }
    bool IsCaptured() const override { return captureCount_ > 0; }
    // Gestures may overlap: only the first begin and the last end are notified.
    void BeginCapture() override;
    void EndCapture() override;

    void AddLoadedFont(const char* path) override { fonts_.emplace_back(path); }
    void AddWidget(GUI::IChildCreate* widget) override { widgets_.emplace_back(widget); }
    void AddLightWidget(GUI::ILightWidget* widget) override { lightWidgets_.emplace_back(widget); }
    void SetRootCell(Layout::ILayoutCell* cell) override { rootCells_.emplace_back(cell); }
    void AddTableRow(Layout::ITableLayoutRow* row) override { tableRows_.push_back(row); }
    void AddDisconnectCommand(Core::ICommand* command) override { disconnectCommands_.emplace_back(command); }
    void AddCapture(const Core::IConstCapture& source) override;
    void RemoveCapture(const Core::IConstCapture& source) override;
    int GetRefreshPriority() const override { return refreshPriority_; }
    void SetRefreshPriority(int priority) override { refreshPriority_ = priority; }
    bool IsEnding() const override { return isEnding_; }
    CSkinModel& GetSkinModel() override { return model_; }
    const CSkinModel& GetSkinModel() const override { return model_; }

    // Takes the focus away from its widgets, so that what the user is typing gets into the model.
    void EndTyping();
    // Takes the skin out of the trees that it is in and cuts it from its model. All objects stay.
    void Disconnect() override { CutOff(true); }
    // The same, but it may keep its place in the layout.
    void CutOff(bool leavesLayout);
    // Disconnects everything, and destroys it as soon as none of it can be running. Another skin may follow
    // at once.
    void Clear();

private:
    template <class T>
    using TOwned = std::vector<std::unique_ptr<T>>;

    void Listen(const Core::IConstCapture& source, bool listen);
    void LeaveLayout();
    void End();

    CSkinModel model_;
    int refreshPriority_ = 0;
    TOwned<GUI::IChildCreate> widgets_;
    TOwned<GUI::ILightWidget> lightWidgets_;
    TOwned<Layout::ILayoutCell> rootCells_;
    std::vector<Layout::ITableLayoutRow*> tableRows_;
    std::vector<Core::CCharString> fonts_;
    std::vector<const Core::IConstCapture*> captures_;
    TOwned<Core::ICommand> disconnectCommands_;
    TOwned<Core::ICommand> endedCommands_;
    int captureCount_ = 0;
    bool isEnding_ = false;
    mutable Core::CEventProvider beginCaptureEvent_;
    mutable Core::CEventProvider endCaptureEvent_;
    Core::TCommand<CGUISkinData> beginListener_{this, &CGUISkinData::BeginCapture};
    Core::TCommand<CGUISkinData> endListener_{this, &CGUISkinData::EndCapture};
};

} // namespace Brisk::AppEngine
