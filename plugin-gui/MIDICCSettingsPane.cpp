/*
 * Builds a scrollable table of controls that edit controller settings in place: a row of common
 * fields, then a row for each parameter. CContent owns the parameters behind the controls and the
 * links between them, while the form owns the controls. Creation makes the content first, then the
 * controls that refer to it, then the layout; destruction clears the controls before the content.
 * Links carry a common value to all rows, keep Learn to one row, and copy the last message into
 * the row that learns.
 */
#include "plugin-gui/MIDICCSettingsPane.h"

#include "core/EventListener.h"
#include "datamodel/CaptureParam.h"
#include "datamodel/links/CaptureParamLink.h"

#include <algorithm>
#include <array>
#include <string>

namespace Brisk::Audio::Plugin {

using namespace DataModel::Objects;
using Core::Align::EHAlign;
using Layout::CGroupLayoutCell;
using Layout::ELayoutType;

namespace {

// Holds only while Max is the last enumerator. Arrays of this size are indexed by the field
// itself: Automation is 0 and Max is 7, which makes 8.
constexpr int FieldCount = static_cast<int>(EMIDICCField::Max) + 1;

// The last message as two parameters, to be learnt from.
class CMessageParams {
public:
    // Both parameters read the message directly and share its one event, so a single message
    // notifies the links of channel and number alike.
    CMessageParams(const IConstMIDICCMessage& message, bool isOutput)
        : channel(&message, &IConstMIDICCMessage::GetChannel, &message.GetValueChangedEvent()),
          number(&message, &IConstMIDICCMessage::GetNumber, &message.GetValueChangedEvent()) {
        channel.GetInfo() = DescribeMIDICCField(EMIDICCField::Channel, isOutput);
        number.GetInfo() = MakeParamInfo(EParamType::Integer, 0, 127, 0);
    }

    using CParam = DataModel::TConstCaptureValueWrapper<const IConstMIDICCMessage, int32_t>;
    CParam channel;
    CParam number;
};

// The fields of one parameter.
class CRow {
public:
    // Wraps each field of the setting in a parameter of its own. Learn belongs to no setting, so
    // its slot in `fields_` stays null and `learn` takes its place.
    CRow(IMIDICCSetting& setting, const IConstParamInfo& param, bool isOutput) {
        for (int i = 0; i < FieldCount; ++i) {
            const auto field = static_cast<EMIDICCField>(i);
            CParamInfo info = DescribeMIDICCField(field, isOutput, &param);
            // The description is a copy of the parameter's own and would otherwise bear the same
            // name for both limits. A parameter "Cutoff" gets "Min Cutoff" and "Max Cutoff".
            if (field == EMIDICCField::Min) info.SetName(("Min " + GetName(param)).c_str());
            if (field == EMIDICCField::Max) info.SetName(("Max " + GetName(param)).c_str());
            fields_[static_cast<size_t>(i)] = WrapMIDICCField(field, setting, info);
        }
        learn.GetInfo() = MakeSwitchInfo();
        // The one Learn switch of the row drives the enabled state of both links, so channel and
        // number are learnt together or not at all.
        for (CLearnLink* const link : {&channelLink_, &numberLink_})
            learnSwitch_.AddTargetObject(link->isOn.get());
        learnSwitch_.Enable(true);
        learnSwitch_.AddLinkedObject(&learn);
    }

    static std::string GetName(const IConstParamInfo& param) {
        const char* const name = param.GetName();
        // Constructing a std::string from a null pointer is undefined, so a parameter without a
        // name gets an empty one.
        return name ? name : "";
    }

    ICaptureParam* Get(EMIDICCField field) {
        // Must come before the array access, whose slot for Learn is null.
        if (field == EMIDICCField::Learn) return &learn;
        return fields_[static_cast<size_t>(field)].get();
    }
    // Gives both links their ends, which are null until then. The message is the source and the
    // row's own fields are the targets, so learning writes to the setting through the same
    // parameters that the user edits.
    void LearnFrom(const CMessageParams& message) {
        channelLink_.link.SetTargetObject(Get(EMIDICCField::Channel));
        numberLink_.link.SetTargetObject(Get(EMIDICCField::Number));
        channelLink_.link.SetLinkedObject(&message.channel);
        numberLink_.link.SetLinkedObject(&message.number);
    }

    CCaptureParam learn;

private:
    struct CLearnLink {
        CCaptureParamLink link{nullptr, nullptr};
        // Comes after `link`, because its initializer already refers to it.
        std::unique_ptr<IWrappedParam> isOn =
            WrapParam(link, &Core::IEnable::IsEnabled, &Core::IEnable::Enable, MakeSwitchInfo());
    };

    std::array<std::unique_ptr<IWrappedParam>, FieldCount> fields_;
    CLearnLink channelLink_;
    CLearnLink numberLink_;
    // Declared after the two learn links, so it is destroyed before the switches in them that it
    // targets.
    CMultipleCaptureParamLink learnSwitch_;
};

// A field that is set for all parameters.
class CCommonField {
public:
    explicit CCommonField(const CParamInfo& info) {
        param.GetInfo() = info;
        // There are no targets yet, so this default reaches no row. A common field therefore
        // starts with its default, whatever the rows contain.
        param.SetValue(info.GetDefault());
        link_.SetTriggerOnModify(true);
        link_.Enable(true);
        link_.AddLinkedObject(&source_);
    }
    void AddTarget(ICaptureParam& target) { link_.AddTargetObject(&target); }

    CCaptureParam param;

private:
    // Also notifies when the user chooses the same value again: the rows may have changed meanwhile.
    DataModel::TCaptureValueWrapper<CCaptureParam, double> source_{&param,
                                                                   &CCaptureParam::GetValue,
                                                                   &CCaptureParam::SetValue,
                                                                   &CCaptureParam::BeginCapture,
                                                                   &CCaptureParam::EndCapture,
                                                                   &param.GetValueSetEvent(),
                                                                   &param.GetBeginCaptureEvent(),
                                                                   &param.GetEndCaptureEvent()};
    // Declared last and so destroyed first, while `source_` and `param` still exist.
    CMultipleCaptureParamLink link_;
};

// Gives 0 whatever the values are. As the mux function of `learnLink_` it is what the other Learn
// switches receive when one of them is modified.
double Zero(IConstParamValueIterator&) { return 0; }

} // namespace

// Whatever listens comes after what it listens to.
class CMIDICCSettingsPane::CContent {
public:
    CContent(const IConstMIDICCMessage& lastMessage, const IConstCaptureParams& params,
             IMIDICCSettings& settings, bool isOutput)
        : lastMessage_(lastMessage), message_(lastMessage, isOutput) {
        // Number, Learn, Min and Max get no common field and stay null here, which later leaves
        // gaps in the common row. The fields are made before the rows because AddRow connects each
        // row to them.
        for (const EMIDICCField field :
             {EMIDICCField::Automation, EMIDICCField::MIDI, EMIDICCField::Channel, EMIDICCField::Curve})
            commonFields_[static_cast<size_t>(field)] =
                std::make_unique<CCommonField>(DescribeMIDICCField(field, isOutput));
        learnLink_.SetMuxFunction(Zero);
        learnLink_.SetTriggerOnModify(true);
        learnLink_.Enable(true);
        // The shorter list decides, so each index is valid in both. With 10 settings and 8
        // parameters there are 8 rows.
        const int count = std::min(settings.GetCount(), params.GetCount());
        for (int i = 0; i < count; ++i)
            AddRow(std::make_unique<CRow>(settings.GetAt(i), params.GetAt(i).GetInfo(), isOutput));
        // Follows first and then looks at the message, so one that is already there is also used.
        // In the other order the listener would be started after LearnFromMessage had stopped it.
        messageListener_.Follow(lastMessage_.GetValueChangedEvent());
        LearnFromMessage();
    }

    ICaptureParam* GetCommonField(EMIDICCField field) const {
        const auto& common = commonFields_[static_cast<size_t>(field)];
        return common ? &common->param : nullptr;
    }
    const std::vector<std::unique_ptr<CRow>>& GetRows() const { return rows_; }

    std::unique_ptr<IWrappedParam> usesDefaults;
    CDisablingLink disablingLink;

private:
    void AddRow(std::unique_ptr<CRow> row) {
        // Only one row learns at a time.
        learnLink_.AddLinkedObject(&row->learn);
        // Each switch is source and target at once: any row may start to learn, and any may be
        // switched off by another.
        learnLink_.AddTargetObject(&row->learn);
        for (size_t i = 0; i < commonFields_.size(); ++i)
            if (commonFields_[i]) commonFields_[i]->AddTarget(*row->Get(static_cast<EMIDICCField>(i)));
        // Only the pointer moves. The row keeps its address, on which the links made above depend.
        rows_.push_back(std::move(row));
    }

    // Before the first message there is nothing to learn.
    void LearnFromMessage() {
        // Channels of real messages start at 1, so 0 stands for no message.
        if (lastMessage_.GetChannel() == 0) return;
        // One message is enough: from here on the links of the rows follow `message_` by
        // themselves.
        messageListener_.Stop();
        for (const auto& row : rows_)
            row->LearnFrom(message_);
    }

    const IConstMIDICCMessage& lastMessage_;
    const CMessageParams message_;
    std::vector<std::unique_ptr<CRow>> rows_;
    std::array<std::unique_ptr<CCommonField>, FieldCount> commonFields_;
    CMultipleCaptureParamLink learnLink_;
    Core::TEventListener<CContent> messageListener_{this, &CContent::LearnFromMessage};
};

// Only stores what it is given. The content is built on creation, which is why SetOutput still has
// an effect between the two.
CMIDICCSettingsPane::CMIDICCSettingsPane(const IConstMIDICCMessage& lastMessage,
                                         const IConstCaptureParams& params, IMIDICCSettings& settings,
                                         Core::TValue<bool>* usesDefaults)
    : CWidgetEventsTarget(CScrollablePane::GetEventsTarget()),
      lastMessage_(lastMessage),
      params_(params),
      settings_(settings),
      usesDefaults_(usesDefaults) {
    SetHorizontalLineScroll(5);
    SetVerticalLineScroll(20);
}

// Destroys the window while this class is still whole. In a base destructor, virtual calls would
// no longer reach OnDestroy here, and the content would not be cleared in order.
CMIDICCSettingsPane::~CMIDICCSettingsPane() { Destroy(); }

bool CMIDICCSettingsPane::OnCreate(const GUI::IWindowCreateEvent& event) {
    return CWidgetEventsTarget::OnCreate(event) && BuildContent();
}

void CMIDICCSettingsPane::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    ClearContent();
}

bool CMIDICCSettingsPane::BuildContent() {
    if (!form_.Create(*this)) return false;
    SetContent(&form_, 0);
    content_ = std::make_unique<CContent>(lastMessage_, params_, settings_, isOutput_);
    CDisablingLink& disablingLink = content_->disablingLink;

    CGroupLayoutCell root(0, 0, 15, 5, 15, ELayoutType::Vertical);
    Layout::CLayoutOptions left;
    left.SetHAlign(EHAlign::Left);
    if (usesDefaults_) {
        // Kept in the content, since the check box works on this wrapper for as long as it exists.
        content_->usesDefaults = WrapParam(*usesDefaults_, &Core::TValue<bool>::GetValue,
                                           &Core::TValue<bool>::SetValue, MakeSwitchInfo());
        auto* const row = new CGroupLayoutCell(0, 0, 0, 0, 5, ELayoutType::Horizontal);
        row->InsertCell(form_.AddCheckBox(*content_->usesDefaults).cell, {}, 1);
        row->InsertCell(form_.AddText("Use global setting"), {}, 1);
        root.InsertCell(row, left, 1);
    }

    auto* const table = new CMIDICCTable(form_, isOutput_);
    root.InsertCell(table, {}, 1);
    // Registers each control with the disabling link. The check box for the global setting is made
    // outside this helper and so stays usable when it has switched the others off.
    const auto addControls = [&](auto getParam) {
        table->AddGap();
        table->AddControls(getParam,
                           [&](const CForm::CControl& control) { disablingLink.AddWidget(*control.widget); });
    };
    table->AddRow({});
    table->AddHeader("Parameter Name");
    table->AddGap();
    table->AddHeaders();
    table->AddRow({});
    // The second call in succession, so the row begun before it stays empty and sets the headers
    // apart.
    table->AddRow({});
    Graphics::CSharedFont font = CMIDICCTable::GetBoldFont();
    font.SetItalic(true);
    table->InsertCell(form_.AddText("All Parameters ", font), left, 1);
    addControls([&](EMIDICCField field) { return content_->GetCommonField(field); });
    Layout::CTableRowOptions distance;
    distance.height = 5;
    table->AddRow(distance);
    int index = 0;
    // Row and parameter run in step, because the content made row i from parameter i.
    for (const auto& row : content_->GetRows()) {
        table->AddRow({});
        table->InsertCell(form_.AddText(params_.GetAt(index++).GetInfo().GetName()), left, 1);
        addControls([&](EMIDICCField field) { return row->Get(field); });
    }
    // The layout has to run before its size is known. The form takes that size, and the pane
    // scrolls over the form.
    root.LayoutAt({});
    form_.SetSize(root.GetSize());
    SetHasHorizontalScroller(true);
    SetHasVerticalScroller(true);
    // Last, when it finds all controls.
    if (content_->usesDefaults) disablingLink.SetSwitch(*content_->usesDefaults);
    return true;
}

void CMIDICCSettingsPane::ClearContent() {
    // The pane lets go of the form before the form's controls are removed.
    SetContent(nullptr, 0);
    // First the controls, whose parameters take what is being typed.
    form_.Clear();
    content_.reset();
}

} // namespace Brisk::Audio::Plugin
