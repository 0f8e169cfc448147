/*
 * Shows the plug-in's GUI in the view of an AAX host. The GUI is looked up through the custom data
 * of the effect parameters at each use, so no pointer to it is kept here that could grow stale. A
 * size query may open it in the hidden frame, and attaching opens it in the host's container.
 * Detaching and destruction both end in Close, which acts only on a GUI that was opened here. Size
 * changes travel back to the container through sizeChanged_.
 */
#include "wrappers/aax/AAXPluginGUI.h"

#include "audio/plugin/PluginGUI.h"
#include "separation/plugin/ProductDefinition.h"
#include "wrappers/aax/AAXPluginParameters.h"

#include <memory>

namespace BriskExt::AAXPlugin {

using namespace Brisk;
using Audio::Plugin::IPluginGUI;

namespace {

AAX_Point GetHostSize(const IPluginGUI& gui) {
    const Core::C2DSize size = gui.GetSize();
    // AAX_Point takes the vertical extent first: a GUI 800 wide and 600 high gives {600, 800}.
    return {static_cast<float>(size.height), static_cast<float>(size.width)};
}

} // namespace

ACF_IObject* CAAXPluginGUI::Create() {
    if (!Audio::Plugin::CanCreatePlugin()) return nullptr;
    try {
        return new CAAXPluginGUI;
    } catch (...) {
        return nullptr;
    }
}

CAAXPluginGUI::~CAAXPluginGUI() { Close(); }

IPluginGUI* CAAXPluginGUI::GetPluginGUI() const {
    IPluginGUI* gui = nullptr;
    int32_t size = 0;
    AAX_IEffectParameters* const parameters = GetEffectParameters();
    const bool isKnown = parameters && parameters->GetCustomData(CAAXPluginParameters::GUIData, sizeof gui,
                                                                 &gui, size) == AAX_Ok;
    // An instance without a GUI also answers AAX_Ok, with a null pointer, so callers need to check
    // for null in either case.
    return isKnown && size == sizeof gui ? gui : nullptr;
}

AAX_Result CAAXPluginGUI::GetViewSize(AAX_Point* size) {
    if (!size) return AAX_Failed;
    *size = {};
    return AAX_Guard([&] {
        IPluginGUI* const gui = GetPluginGUI();
        if (!gui) return AAX_Ok;
        // Only a GUI without a native window is opened here; one that is already in a view stays
        // there and is just measured.
        if (!gui->GetNativeHandle()) {
            if (!frame_.IsCreated()) frame_.Create(nullptr);
            const GUI::IWidget* const content = frame_.GetContentWidget();
            isOpen_ = gui->Open(content ? content->GetNativeHandle() : nullptr);
        }
        *size = GetHostSize(*gui);
        return AAX_Ok;
    });
}

void CAAXPluginGUI::AttachToViewContainer() {
    IPluginGUI* const gui = GetPluginGUI();
    if (!gui || GetViewContainer()->GetType() != NativeViewType) return;
    // Disconnecting first leaves a single connection when the host attaches more than once, so a
    // size change is handled once.
    gui->GetSizeChangedEvent().DisconnectAll(&sizeChanged_);
    gui->GetSizeChangedEvent().Connect(sizeChanged_);
    isOpen_ = true;
    gui->Open(GetViewContainer()->GetView());
    gui->Show(true);
}

void CAAXPluginGUI::DetachFromViewContainer() { Close(); }

void CAAXPluginGUI::Close() {
    // The flag makes a second call harmless: after a detach, the destructor does not even ask the
    // effect parameters for the GUI.
    IPluginGUI* const gui = isOpen_ ? GetPluginGUI() : nullptr;
    if (!gui) return;
    isOpen_ = false;
    gui->GetSizeChangedEvent().DisconnectAll(&sizeChanged_);
    gui->Close();
}

void CAAXPluginGUI::OnSizeChanged() {
    IPluginGUI* const gui = GetPluginGUI();
    // The size can change while the GUI is in the hidden frame, when there may be no container to
    // resize.
    if (gui && GetViewContainer()) GetViewContainer()->SetViewSize(GetHostSize(*gui));
}

} // namespace BriskExt::AAXPlugin
