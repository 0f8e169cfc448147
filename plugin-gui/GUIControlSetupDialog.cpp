/*
 * Puts the fields of one controller setting into a model as parameters, and shows them in a table
 * of controls while the window is open. The model is filled in the constructor and stays when the
 * window closes; the controls are made in OnCreate, on parameters found by id, and dropped in
 * OnDestroy. Their gestures are passed on as captures of the skin. Disconnect closes the window
 * before it clears the model, since the controls work on its parameters.
 */
#include "plugin-gui/GUIControlSetupDialog.h"

#include "datamodel/wrappers/ParamTimerProxy.h"
#include "gui/layout/WidgetLayoutCell.h"

#include <string>

namespace Brisk::Audio::Plugin {

using DataModel::Objects::ICaptureParam;
using Layout::ELayoutType;

namespace {

constexpr uint32_t AllNames = 7;

// The ids must stand in the order of the enumeration, whose value is the index. AddParams files
// the parameters under them and OnCreate looks them up again, so a new field needs its id at the
// same place.
const char* GetId(EMIDICCField field) {
    constexpr const char* Ids[] = {
        "automationEnabled", "midiEnabled", "channel", "number", "learn", "curve", "min", "max"};
    return Ids[static_cast<size_t>(field)];
}

} // namespace

CGUIControlSetupDialog::CGUIControlSetupDialog(IMIDICCSetting& setting,
                                               const IConstMIDICCMessage& lastMessage,
                                               const DataModel::Objects::IConstParamInfo& param,
                                               Core::ICapture& skinCapture, bool isOutput)
    : CWidgetEventsTarget(CWindow::GetEventsTarget()),
      param_(param),
      skinCapture_(skinCapture),
      isOutput_(isOutput),
      learner_(lastMessage, setting, false) {
    AddParams(setting);
}

// Done here and not left to the base, because OnDestroy reaches this class only while the object
// is still whole.
CGUIControlSetupDialog::~CGUIControlSetupDialog() { Destroy(); }

void CGUIControlSetupDialog::Disconnect() {
    Destroy();
    model_.Clear();
}

void CGUIControlSetupDialog::AddParams(IMIDICCSetting& setting) {
    // Presets and controllers change the setting on their own threads.
    const auto add = [&](EMIDICCField field, const DataModel::Objects::CParamInfo& info) {
        // The controls get the proxy, which stands under the id. The wrapper that it refers to is
        // handed to the model separately.
        IWrappedParam* const param = WrapMIDICCField(field, setting, info, true).release();
        model_.AddDisconnect(param, 1);
        model_.AddParam(GetId(field),
                        new DataModel::Objects::CCaptureParamTimerProxy(*param, &GetTimerProvider()),
                        AllNames, 1);
    };
    if (isOutput_) add(EMIDICCField::Automation, MakeSwitchInfo());
    for (const EMIDICCField field : {EMIDICCField::MIDI, EMIDICCField::Channel, EMIDICCField::Number,
                                     EMIDICCField::Curve, EMIDICCField::Min, EMIDICCField::Max})
        add(field, DescribeMIDICCField(field, isOutput_, &param_));
    model_.AddParam(GetId(EMIDICCField::Learn),
                    WrapParam(learner_, &Core::IEnable::IsEnabled, &Core::IEnable::Enable, MakeSwitchInfo(),
                              &learner_.GetEnableChangedEvent())
                        .release(),
                    AllNames, 1);
}

bool CGUIControlSetupDialog::OnCreate(const GUI::IWindowCreateEvent& event) {
    if (!CWidgetEventsTarget::OnCreate(event)) return false;
    const char* const name = param_.GetName();
    SetTitle((std::string("\"") + (name ? name : "") + "\" - MIDI & Automation Setttings").c_str());
    GUI::IWidget* const content = GetContentWidget();
    if (!content || !form_.Create(*content)) return false;
    // Takes over what changed while there was no window.
    model_.Enable(true);

    // These two cells live on the stack, since they are needed only until LayoutAt has placed
    // everything. Both take their size from what is in them, so the table is filled before that
    // call.
    GUI::CWidgetLayoutCell root(*content, 0, 0, 0, ELayoutType::Vertical);
    GUI::CWidgetLayoutCell form(form_, 10, 10, 0, ELayoutType::Vertical);
    root.SetAutoSize(true);
    form.SetAutoSize(true);
    root.InsertCell(&form, {}, 0);
    auto* const table = new CMIDICCTable(form_, isOutput_);
    form.InsertCell(table, {}, 1);
    table->AddRow({});
    table->AddHeaders();
    table->AddRow({});
    table->AddControls(
        [this](EMIDICCField field) {
            return AppEngine::ISkinDynamicObjectsDictionary::GetTypedObject<ICaptureParam>(
                model_.GetAllObjects(), GetId(field), true);
        },
        [this](const CForm::CControl& control) { Watch(*control.gestures); });
    root.LayoutAt({});
    return true;
}

void CGUIControlSetupDialog::Watch(const Core::IConstCapture& gestures) {
    // Kept so that ClearContent can undo the connections and end a gesture that is still under
    // way.
    gestures_.push_back(&gestures);
    gestures.GetBeginCaptureEvent().Connect(beginCommand_);
    gestures.GetBeginCaptureEvent().Connect(changedCommand_);
    gestures.GetEndCaptureEvent().Connect(endCommand_);
}

void CGUIControlSetupDialog::OnDestroy(const GUI::IEvent& event) {
    CWidgetEventsTarget::OnDestroy(event);
    ClearContent();
}

void CGUIControlSetupDialog::ClearContent() {
    learner_.Enable(false);
    model_.Enable(false);
    // First, since the user may be in the middle of a gesture.
    form_.CloseControls();
    for (const Core::IConstCapture* const gestures : std::exchange(gestures_, {})) {
        // A gesture that is still on has begun a capture of the skin, and its end would go unheard
        // once the commands are disconnected. Ending the capture here keeps begins and ends
        // paired.
        if (gestures->IsCaptured()) skinCapture_.EndCapture();
        gestures->GetBeginCaptureEvent().DisconnectAll(&beginCommand_);
        gestures->GetBeginCaptureEvent().DisconnectAll(&changedCommand_);
        gestures->GetEndCaptureEvent().DisconnectAll(&endCommand_);
    }
    // Comes last, because the gestures used above belong to the controls that are destroyed here.
    form_.Clear();
}

} // namespace Brisk::Audio::Plugin
