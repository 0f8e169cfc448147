/*
 * Builds the popup menu of the slot from its present state and runs what the user chooses. Execute
 * shows the menu, FillMenu decides which items it has, and the other methods add the submenus for
 * presets, mapping and MIDI. Items hold the slot and their own arguments, not the menu, because
 * both the menu and the plug-in may change before an item runs. Check marks and the action behind
 * an item are fixed when the menu is built, so a checked item is one that takes something away.
 */
#include "gui/core/GUIUtils.h"
#include "gui/dialogs/MenuItems.h"
#include "hosting/slot/LoadAudioPluginAction.h"
#include "hosting/slot/PluginFormat.h"
#include "hosting/slot/SlotClipboard.h"

#include <algorithm>
#include <functional>

// The menu of a slot, made anew from its state each time.
namespace Brisk::Audio::PluginHost {

using GUI::CMenu;
using GUI::IMenu;
using EEnd = CMIDIRoutingTable::EEnd;
using Slot = CLoadAudioPluginAction;

namespace {

constexpr int32_t ChannelCount = 16;

// The menu takes over the submenu, so the submenu has to be complete before it comes here.
void AddCheckedSubMenu(IMenu& menu, std::unique_ptr<IMenu> subMenu, bool isChecked, bool isEnabled = true) {
    const int item = menu.AddSubMenu(subMenu.release(), 1);
    menu.CheckItem(item, isChecked);
    menu.EnableItem(item, isEnabled);
}

} // namespace

void Slot::Execute() {
    if (!property_ || !sampleRate_ || !skinWindow_) return;
    menuPosition_ = GUI::GUIUtils::GetMousePosition();
    menu_ = std::make_unique<GUI::CPopupMenu>();
    FillMenu(*menu_);
    // Other code can run while the menu is open and may replace or drop menu_. It is reset
    // afterwards only if it still holds the menu shown here.
    const GUI::CPopupMenu* const shown = menu_.get();
    menu_->TrackPopup(*skinWindow_, menuPosition_);
    if (menu_.get() == shown) menu_.reset();
}

// An item that runs a member or anything else that takes the slot. What it uses is kept until it is done: the
// menu may be gone before.
template <class Call>
int Slot::AddItem(IMenu& menu, const std::string& text, Call call, bool enabled) {
    // The shared pointer keeps the slot alive as long as the item exists. The call may be a
    // pointer to a member or a lambda, as std::invoke takes both.
    return AddMenuItem(
        menu, text.c_str(),
        [slot = shared_from_this(), call] {
            const auto kept = slot;
            const Call run = call;
            std::invoke(run, *kept);
        },
        enabled);
}

// The same for what makes sense with this plug-in only: the slot may have another one when the user has
// chosen.
template <class Call>
int Slot::AddPluginItem(IMenu& menu, const std::string& text, Call call, bool enabled) {
    // The plug-in at the time of building is compared with the one at the time of the choice. If
    // the host has exchanged it in between, an item such as "Cut" does nothing.
    const auto checked = [plugin = plugin_, call](Slot& slot) {
        if (slot.plugin_ == plugin) std::invoke(call, slot);
    };
    return AddItem(menu, text, checked, enabled);
}

// Three states matter: no value, a value whose plug-in is missing, and a value with its plug-in.
// The second offers "More Info" and, for VST, "Relocate...", while most other items for the
// plug-in need the third.
void Slot::FillMenu(IMenu& menu) {
    const IAudioPluginPropertyValue* const value = GetSlotValue();
    const CSlotClipboard clipboard;
    if (value) {
        const bool isShown = plugin_ && IsEditorWanted();
        const char* const shownText = isShown ? "Hide Editor" : "Show Editor";
        // The item does the opposite of the state seen when the menu was built, in line with its
        // text.
        AddItem(menu, plugin_ ? shownText : "More Info",
                [=](Slot& slot) { slot.ShowEditor(!isShown, true); });
        if (!plugin_ && value->GetConstInterface(GetVSTFormat().valueClassId))
            AddItem(menu, "Relocate...", &Slot::Relocate);
        const int bypass = AddPluginItem(menu, "Bypass", &Slot::ToggleBypass, IsLoaded());
        menu.CheckItem(bypass, plugin_ && GetProcessor().IsBypassed());
    }
    if (plugin_) {
        AddPresetsMenu(menu);
        AddPluginItem(menu, "Cut", &Slot::Cut);
        AddPluginItem(menu, "Copy", &Slot::Copy);
        AddPluginItem(menu, "Center Editor", &Slot::CenterEditor);
    }
    if (value) menu.AddSeparator();
    // Items keep only the pointer, so a format has to outlive the menu. GetVSTFormat ensures this
    // with a static object.
    for (const CPluginFormat* const format : GetPluginFormats())
        AddItem(menu, std::string("Load ") + format->name + "...",
                [=](Slot& slot) { slot.LoadPlugin(*format); });
    AddItem(menu, "Paste", &Slot::Paste, clipboard.HasPlugin());
    if (mappingProperty_)
        AddItem(menu, "Paste with Map", &Slot::PasteWithMap, clipboard.HasPlugin() && clipboard.HasParams());
    if (value) AddItem(menu, "No Plug-in", &Slot::RemovePlugin);
    menu.AddSeparator();
    if (plugin_) {
        // Readiness is asked for again when an item runs, since the property may have changed by
        // then.
        if (IsMappingReady()) AddMappingMenu(menu);
        if (IsRoutingReady() && !inputPorts_.empty()) AddMIDIInputMenu(menu);
        if (IsRoutingReady() && !outputPorts_.empty()) AddMIDIOutputMenu(menu);
        AddPluginItem(menu, "Audio I/O...", &Slot::EditAudioIO);
        menu.AddSeparator();
        if (name_ && customName_) AddPluginItem(menu, "Rename...", &Slot::Rename);
    }
    menu.CheckItem(AddItem(menu, "Track Undo", &Slot::ToggleTrackUndo), trackUndo_);
}

void Slot::AddPresetsMenu(IMenu& menu) {
    // This reference serves only to build the submenu. The items keep the index and look the
    // preset up again when chosen.
    Containers::IVector<Plugin::IPreset>& presets = plugin_->Get()->GetPresets();
    auto subMenu = std::make_unique<CMenu>("Presets");
    for (int32_t i = 0; i < presets.GetCount(); ++i)
        AddPluginItem(*subMenu, presets.GetAt(i).GetName(),
                      [i](Slot& slot) { slot.plugin_->Get()->GetPresets().GetAt(i).Load(); });
    AddCheckedSubMenu(menu, std::move(subMenu), false, presets.GetCount() > 0);
}

void Slot::AddMappingMenu(IMenu& menu) {
    auto subMenu = std::make_unique<CMenu>("Params Map");
    AddPluginItem(*subMenu, "Map All Params", &Slot::MapAllParameters);
    const int learning =
        AddPluginItem(*subMenu, isLearning_ ? "Learn Mode (On)" : "Learn Mode (Off)", &Slot::ToggleLearnMode);
    subMenu->CheckItem(learning, isLearning_);
    // Leads to the switch in MapParameterInTable: choosing a checked parameter frees its control,
    // and -1 frees all controls of this slot.
    const auto addParam = [&](const std::string& text, int32_t index) {
        return AddPluginItem(*subMenu, text, [index](Slot& slot) { slot.MapParameterAndReport(index); });
    };
    addParam("Reset All Assignments", -1);
    subMenu->AddSeparator();

    Plugin::IAudioProcessor::IParameters& params = GetParameters();
    // The control of each parameter; -1 for none.
    std::vector<int32_t> controls(static_cast<size_t>(params.GetCount()), -1);
    const CParamsMappingTable table = GetMappingTable();
    for (int32_t i = 0; i < table.GetCount(); ++i) {
        // Negative indexes become huge and drop out with those beyond the parameters. If a
        // parameter stands in the table twice, the later control is shown.
        const auto index = static_cast<size_t>(table[i].paramIndex);
        if (table[i].pluginPropIndex == slotIndex_ && index < controls.size()) controls[index] = i;
    }
    bool isAnyMapped = false;
    for (int32_t i = 0; i < params.GetCount(); ++i) {
        const int32_t control = controls[static_cast<size_t>(i)];
        const char* const name = params.GetAt(i).GetInfo().GetName();
        std::string text = name ? name : "";
        // The control is shown by its name or, if it has none or is not in the skin, by its
        // number. A parameter "Cutoff" on control 3 reads "Cutoff (Knob)" when that control is
        // called "Knob" and "Cutoff (Assign # 3)" otherwise.
        if (control >= 0) {
            const auto place = static_cast<size_t>(control);
            const char* const controlName = place < controls_.size() && controls_[place]
                                                ? controls_[place]->GetInfo().GetName()
                                                : nullptr;
            text += controlName ? " (" + std::string(controlName) + ")"
                                : " (Assign # " + std::to_string(control) + ")";
            isAnyMapped = true;
        }
        subMenu->CheckItem(addParam(text, i), control >= 0);
    }
    AddCheckedSubMenu(menu, std::move(subMenu), isAnyMapped, params.GetCount() > 0);
}

void Slot::AddMIDIInputMenu(IMenu& menu) {
    // When the property holds no table, the submenu shows everything as unconnected.
    const CMIDIRoutingTable table = GetRoutingTable().value_or(CMIDIRoutingTable());
    // The lowest channel of the connections that fit, or -1. With 0 all channels are connected.
    const auto find = [&](int32_t port, int32_t channel) {
        const auto& all = table.GetConnections();
        const auto found = CMIDIRoutingTable::Find(all.begin(), all.end(),
                                                   {EEnd::Port, port, EEnd::Slot, slotIndex_, channel});
        return found == all.end() ? -1 : found->channel;
    };
    const auto add = [&](IMenu& to, const std::string& text, MIDIInSpec input, bool connects,
                         bool isChecked) {
        // Channel 0 in the input stands for all channels and port -1 for all ports, both here and
        // in the methods that are called.
        const auto change = connects ? &Slot::ConnectMIDIInput : &Slot::DisconnectMIDIInput;
        to.CheckItem(AddItem(to, text, [=](Slot& slot) { (slot.*change)(input); }), isChecked);
    };

    auto subMenu = std::make_unique<CMenu>("MIDI Input");
    // For each port -1 without a connection, 0 with all channels, else the lowest connected
    // channel.
    std::vector<int32_t> channels;
    for (int32_t i = 0; i < static_cast<int32_t>(inputPorts_.size()); ++i)
        channels.push_back(find(i, 0));
    // With the channels 0, -1 and 3 one of three ports is unconnected. So some input is connected,
    // and neither "None" nor "All Inputs" is checked. FillMenu leaves out this submenu when there
    // are no ports, so a count of 0 does mean that all are connected.
    const auto unconnected = std::count(channels.begin(), channels.end(), -1);
    const bool isAnyConnected = unconnected < static_cast<int64_t>(channels.size());
    add(*subMenu, "None", {-1, 0}, false, !isAnyConnected);
    add(*subMenu, "All Inputs", {-1, 0}, true, unconnected == 0);
    subMenu->AddSeparator();
    for (int32_t i = 0; i < static_cast<int32_t>(channels.size()); ++i) {
        const auto place = static_cast<size_t>(i);
        auto portMenu = std::make_unique<CMenu>(inputPorts_[place].c_str());
        add(*portMenu, "None", {i, 0}, false, channels[place] < 0);
        add(*portMenu, "All Channels", {i, 0}, true, channels[place] == 0);
        portMenu->AddSeparator();
        for (int32_t channel = 1; channel <= ChannelCount; ++channel) {
            // A result of 0 does not count: when only "All Channels" is connected, the single
            // channels stay unchecked, and choosing one connects it.
            const bool isOn = find(i, channel) > 0;
            add(*portMenu, "Channel " + std::to_string(channel), {i, channel}, !isOn, isOn);
        }
        AddCheckedSubMenu(*subMenu, std::move(portMenu), channels[place] >= 0);
    }
    AddCheckedSubMenu(menu, std::move(subMenu), isAnyConnected);
}

// The counterpart for outputs has no submenus for channels: connections from the slot are made and
// looked for with channel 0.
void Slot::AddMIDIOutputMenu(IMenu& menu) {
    const CMIDIRoutingTable table = GetRoutingTable().value_or(CMIDIRoutingTable());
    const auto isConnected = [&](int32_t port) {
        const auto& all = table.GetConnections();
        return CMIDIRoutingTable::Find(all.begin(), all.end(),
                                       {EEnd::Slot, slotIndex_, EEnd::Port, port, 0}) != all.end();
    };
    const auto add = [&](IMenu& to, const std::string& text, int32_t port, bool connects, bool isChecked) {
        const auto change = connects ? &Slot::ConnectMIDIOutput : &Slot::DisconnectMIDIOutput;
        to.CheckItem(AddItem(to, text, [=](Slot& slot) { (slot.*change)(port); }), isChecked);
    };

    auto subMenu = std::make_unique<CMenu>("MIDI Output");
    // Starting with true is right because FillMenu adds this submenu only if there is at least one
    // port.
    bool isAllConnected = true;
    for (int32_t i = 0; i < static_cast<int32_t>(outputPorts_.size()); ++i)
        isAllConnected = isAllConnected && isConnected(i);
    // Port -1 asks for a connection to any port, so "None" is checked when there is none at all.
    add(*subMenu, "None", -1, false, !isConnected(-1));
    add(*subMenu, "All Outputs", -1, true, isAllConnected);
    subMenu->AddSeparator();
    // Each port is a switch: a connected one is checked and gets disconnected when chosen.
    for (int32_t i = 0; i < static_cast<int32_t>(outputPorts_.size()); ++i)
        add(*subMenu, outputPorts_[static_cast<size_t>(i)], i, !isConnected(i), isConnected(i));
    AddCheckedSubMenu(menu, std::move(subMenu), isConnected(-1));
}

} // namespace Brisk::Audio::PluginHost
