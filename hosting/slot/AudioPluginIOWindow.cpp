/*
 * Builds and runs the dialog that edits a channel map: a count for each direction and, for each
 * channel in use, the slot channel that it is on. Two CSide objects do the same work for inputs
 * and outputs, told apart by a table of texts and a table of pointers to map members. The sides
 * and their rows last as long as the window object, while cells and labels are made in OnCreate
 * and dropped in OnDestroy. A pick in a list goes straight into the map, and a new count also runs
 * countCommand_, so that ShowRows shows the rows that now apply.
 */
#include "hosting/slot/AudioPluginIOWindow.h"

#include "gui/layout/WidgetLayoutCell.h"
#include "gui/light/LightWidgetAdapter.h"
#include "gui/light/LightWidgets.h"
#include "gui/widgets/SystemControls.h"

#include <algorithm>
#include <cstdio>
#include <string>

namespace Brisk::Audio::PluginHost {

using Core::Align::EHAlign;
using Core::Align::EVAlign;
using DSP::CProcessorIOMap;
using GUI::CWidgetLayoutCell;
using GUI::IWidget;
using Layout::CGroupLayoutCell;
using Layout::ELayoutType;

namespace {

constexpr int32_t LabelWidth = 120;
constexpr int32_t ListWidth = 140;
constexpr int32_t MostRowsHeight = 420;

CGroupLayoutCell* MakeGroup(ELayoutType type, int32_t spacing = 0, int32_t margin = 0) {
    return new CGroupLayoutCell(0, 0, margin, margin, spacing, type);
}

// Automatic width is off so that the given width holds, whatever the text inside; that lines up
// the lists of both sides.
CGroupLayoutCell* MakeWideGroup(int32_t width, int32_t spacing = 0) {
    auto* const group = new CGroupLayoutCell(width, 0, 0, 0, spacing, ELayoutType::Horizontal);
    group->SetAutoWidth(false);
    return group;
}

// Half the height goes in as the vertical margin, which counts above and below the empty cell: 8
// gives a margin of 4. An odd height loses one to the division.
Layout::ILayoutCell* MakeGap(int32_t height) {
    return new CGroupLayoutCell(0, 0, 0, height / 2, 0, ELayoutType::Vertical);
}

CWidgetLayoutCell* MakeCell(IWidget& widget) {
    return new CWidgetLayoutCell(widget, 0, 0, 0, ELayoutType::Vertical);
}

struct CSideTexts {
    const char* label;
    const char* unit;
    const char* title;
};

// The members of a map for one side.
struct CSideOfMap {
    int32_t (CProcessorIOMap::*getCount)() const;
    void (CProcessorIOMap::*setCount)(int32_t);
    int32_t (CProcessorIOMap::*getChannel)(int32_t) const;
    void (CProcessorIOMap::*setChannel)(int32_t, int32_t);
};

constexpr CSideTexts InputTexts = {"Audio Inputs:", "Inputs", "Input Channels"};
constexpr CSideTexts OutputTexts = {"Audio Outputs:", "Outputs", "Output Channels"};
constexpr CSideOfMap InputMap = {&CProcessorIOMap::GetInputsCount, &CProcessorIOMap::SetInputsCount,
                                 &CProcessorIOMap::GetInputMap, &CProcessorIOMap::SetInputMap};
constexpr CSideOfMap OutputMap = {&CProcessorIOMap::GetOutputsCount, &CProcessorIOMap::SetOutputsCount,
                                  &CProcessorIOMap::GetOutputMap, &CProcessorIOMap::SetOutputMap};

} // namespace

class CAudioPluginIOWindow::CSide {
public:
    // The channels are those that the plug-in can have, and those that it has now. The command runs when the
    // user picks another number.
    CSide(const CSideTexts& texts, const CSideOfMap& members, CProcessorIOMap& map, int32_t most,
          int32_t current, int32_t hostChannels, Core::ICommand& countCommand)
        : texts_(texts),
          members_(members),
          map_(map),
          current_(current),
          hostChannels_(hostChannels),
          count_(&map, members.getCount, members.setCount) {
        // -1 stands for automatic and is the least value, so the range fits the list of
        // MakeCountRow item by item: for a most of 2, the values -1, 0, 1 and 2 are "Automatic",
        // "0 Inputs", "1 Input" and "2 Inputs".
        count_.GetInfo().SetType(DataModel::Objects::EParamType::Integer);
        count_.GetInfo().SetMin(-1);
        count_.GetInfo().SetDefault(-1);
        count_.GetInfo().SetMax(most);
        // The window declares countCommand_ before both sides, so it exists by now and is
        // destroyed after count_.
        count_.GetValueChangedEvent().Connect(countCommand);
        // One row for each channel that the plug-in can have, even if it is not in use, so that a
        // new count only shows or hides rows. Held by pointer, since each row's command keeps the
        // row's address.
        for (int32_t i = 0; i < most; ++i)
            rows_.push_back(std::make_unique<CRow>(*this, i));
    }

    // How many channels are used.
    Layout::ILayoutCell* MakeCountRow(IWidget& content) {
        auto* const row = MakeGroup(ELayoutType::Horizontal);
        auto* const label = MakeWideGroup(LabelWidth);
        label->InsertCell(AddLabel(content, texts_.label), {}, 1);
        row->InsertCell(label, {}, 1);

        auto list = std::make_unique<DataModel::GUIWidgets::CGUISysParamDropDownList>(count_);
        list->Create(content);
        // The current count is told only while the map is on automatic, for otherwise it need not
        // be what automatic would give.
        const std::string automatic =
            (map_.*members_.getCount)() < 0 ? "Automatic (" + std::to_string(current_) + ")" : "Automatic";
        list->AddItem(automatic.c_str());
        for (int32_t i = 0; i <= static_cast<int32_t>(rows_.size()); ++i) {
            std::string text = std::to_string(i) + " " + texts_.unit;
            // "1 Inputs" loses its last letter; the texts of both sides end in an s.
            if (i == 1) text.pop_back();
            list->AddItem(text.c_str());
        }
        list->SetSize({ListWidth, list->GetSize().height});
        row->InsertCell(MakeCell(*list), {}, 1);
        widgets_.push_back(std::move(list));
        return row;
    }

    // Which channel each is on.
    Layout::ILayoutCell* MakeColumn(IWidget& content) {
        auto* const column = MakeGroup(ELayoutType::Vertical);
        titleCell_ = AddLabel(content, texts_.title);
        column->InsertCell(titleCell_, {}, 1);
        auto* const channels = MakeGroup(ELayoutType::Vertical, 0, 4);
        channels->SetReflow(true);
        channels->SetMaxSize({-1, MostRowsHeight});
        for (const auto& row : rows_) {
            char number[16];
            std::snprintf(number, sizeof number, "%02d.", row->index + 1);
            row->cell = MakeWideGroup(ListWidth, 1);
            row->cell->InsertCell(AddLabel(content, number), {}, 1);
            row->list.Create(content);
            row->cell->InsertCell(MakeCell(row->list), {}, 1)->SetFlex(1);
            channels->InsertCell(row->cell, {}, 1);
        }
        column->InsertCell(channels, {}, 1);
        return column;
    }

    // Needs the cells of MakeColumn. An automatic count is -1 and no index is below that, so the
    // title and all rows are hidden then.
    void ShowRows() {
        const int32_t count = (map_.*members_.getCount)();
        titleCell_->SetDisplay(count > 0);
        for (const auto& row : rows_) {
            row->cell->SetDisplay(row->index < count);
            row->list.RemoveAllItems();
            row->list.AddItem("None");
            for (int32_t channel = 1; channel <= hostChannels_; ++channel)
                row->list.AddItem(("Channel " + std::to_string(channel)).c_str());
            // A channel that the slot does not have stays in the map.
            const int32_t channel = (map_.*members_.getChannel)(row->index);
            // Item 0 is "None", and channel n of the map, counted from 0, is item n + 1. With two
            // host channels, -1 gives 0, 1 gives 2 ("Channel 2"), and 5 gives 0, as the list has
            // no item for it.
            row->list.SetSelectedIndex(channel < hostChannels_ ? std::max(channel, -1) + 1 : 0);
        }
    }

    // The cells are gone already.
    void Clear() {
        titleCell_ = nullptr;
        widgets_.clear();
    }

private:
    struct CRow {
        CRow(CSide& rowSide, int32_t rowIndex) : side(rowSide), index(rowIndex) {
            list.GetEventProvider().Connect(command);
        }
        // The way back from ShowRows: "None" is item 0 and stores -1, "Channel 3" is item 3 and
        // stores 2. An index of -1 would give -2, which the bound turns into -1 too.
        void OnSelected() {
            (side.map_.*side.members_.setChannel)(index, std::max(list.GetSelectedIndex() - 1, -1));
        }

        CSide& side;
        const int32_t index;
        Layout::IGroupLayoutCell* cell = nullptr;
        Core::TCommand<CRow> command{this, &CRow::OnSelected};
        GUI::Widgets::CDropDownList list;
    };

    // The label is kept in widgets_; the cell that is returned only refers to it.
    CWidgetLayoutCell* AddLabel(IWidget& content, const char* text) {
        auto* const label = new GUI::LightWidgets::CTextLightWidget(true);
        label->GetText().SetValue(text);
        widgets_.push_back(std::make_unique<GUI::CLightWidgetAdapter>(label, 1));
        widgets_.back()->Create(content);
        return MakeCell(*widgets_.back());
    }

    const CSideTexts& texts_;
    const CSideOfMap& members_;
    CProcessorIOMap& map_;
    const int32_t current_;
    const int32_t hostChannels_;
    DataModel::TCaptureValueWrapper<CProcessorIOMap, int32_t> count_;
    std::vector<std::unique_ptr<CRow>> rows_;
    // Those below are made with the window.
    Layout::ILayoutCell* titleCell_ = nullptr;
    std::vector<std::unique_ptr<GUI::CWidget>> widgets_;
};

CAudioPluginIOWindow::CAudioPluginIOWindow(CProcessorIOMap& map, Plugin::IAudioProcessor& processor,
                                           int32_t hostInputs, int32_t hostOutputs)
    : CWidgetEventsTarget(CWindow::GetEventsTarget()),
      inputs_(std::make_unique<CSide>(
          InputTexts, InputMap, map, processor.GetProcessInfo().GetInputs().GetCount(),
          processor.GetCurrentIOConfiguration().GetInputs().GetCount(), hostInputs, countCommand_)),
      outputs_(std::make_unique<CSide>(
          OutputTexts, OutputMap, map, processor.GetProcessInfo().GetOutputs().GetCount(),
          processor.GetCurrentIOConfiguration().GetOutputs().GetCount(), hostOutputs, countCommand_)) {
    okButton_.GetClickEvent().Connect(okCommand_);
    cancelButton_.GetClickEvent().Connect(cancelCommand_);
    GetDefaultButtonManager().AddButton(&okButton_);
    SetCloseOnEscape(true);
}

// Done here and not left to the base class, where OnDestroy would no longer reach this class and
// the sides would be gone.
CAudioPluginIOWindow::~CAudioPluginIOWindow() { Destroy(); }

// Cancel and Escape leave isAccepted_ as it is set here, so only OnOk makes the result true, also
// when the same object is shown again.
bool CAudioPluginIOWindow::ShowModal(GUI::NativeHandle owner) {
    isAccepted_ = false;
    // Hidden until it is centred, so that it does not jump on the screen.
    SetVisible(false);
    if (!Create(owner)) return false;
    CenterOnScreen();
    SetVisible(true);
    SetFocus(true);
    RunModal();
    return isAccepted_;
}

bool CAudioPluginIOWindow::OnCreate(const GUI::IWindowCreateEvent&) {
    IWidget* const content = GetContentWidget();
    if (!content) return false;
    auto* const root = new CWidgetLayoutCell(*content, 15, 10, 4, ELayoutType::Vertical);
    root_.reset(root);
    root->SetAutoSize(true);
    root->InsertCell(inputs_->MakeCountRow(*content), {}, 1);
    root->InsertCell(outputs_->MakeCountRow(*content), {}, 1);
    root->InsertCell(MakeGap(8), {}, 1);

    auto* const columns = MakeGroup(ELayoutType::Horizontal, 4);
    columns->InsertCell(inputs_->MakeColumn(*content), {}, 1)->SetVAlign(EVAlign::Top);
    columns->InsertCell(outputs_->MakeColumn(*content), {}, 1)->SetVAlign(EVAlign::Top);
    root->InsertCell(columns, {}, 1);
    root->InsertCell(MakeGap(4), {}, 1);

    auto* const buttons = MakeGroup(ELayoutType::Horizontal);
    for (const auto& [button, text] : {std::pair(&okButton_, "Ok"), std::pair(&cancelButton_, "Cancel")}) {
        button->Create(*content);
        button->SetText(text);
        buttons->InsertCell(MakeCell(*button), {}, 1);
    }
    GetDefaultButtonManager().SetDefaultButton(&okButton_);
    root->InsertCell(buttons, {}, 1)->SetHAlign(EHAlign::Right);
    root->LayoutAt({});
    ShowRows();
    return true;
}

// Runs from OnCreate and whenever a count changes. Without a window there are no cells to show.
void CAudioPluginIOWindow::ShowRows() {
    if (!root_) return;
    // All at once.
    root_->SetLayoutActive(false);
    inputs_->ShowRows();
    outputs_->ShowRows();
    root_->SetLayoutActive(true);
}

void CAudioPluginIOWindow::OnDestroy(const GUI::IEvent& event) {
    // The cells refer to widgets of both sides and go before them.
    root_.reset();
    inputs_->Clear();
    outputs_->Clear();
    CWidgetEventsTarget::OnDestroy(event);
}

void CAudioPluginIOWindow::OnOk() {
    // Set before the window goes, as ShowModal reads it once RunModal returns.
    isAccepted_ = true;
    Destroy();
}

} // namespace Brisk::Audio::PluginHost
