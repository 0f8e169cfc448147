#pragma once

#include "audio/FilterProductInfo.h"
#include "audio/plugin/PluginEditor.h"
#include "gui/core/Window.h"

#include <memory>
#include <string>

namespace Brisk::Audio::PluginHost {

// The window around the editor of a hosted plug-in. Its inside has the size of the editor, which it idles as
// long as it is open. It keeps the editor, and with it whatever the editor needs, until there is another one:
// editors run messages, and in these their owner may let go of them. GUI thread.
class CPluginEditorWindow : public GUI::CFrameWindow, private GUI::CWidgetEventsTarget {
public:
    CPluginEditorWindow();
    ~CPluginEditorWindow() override;

    // Opens the editor in a window of the system that belongs to the parent, after it has closed the one
    // before. The name in the title is the product's, if there is one. False when there is no window
    // afterwards, as always for a null editor.
    bool SetEditor(std::shared_ptr<Plugin::IPluginEditor> editor, const DSP::IConstFilterProductInfo* product,
                   GUI::NativeHandle parent);
    // What the title says before the name.
    void SetTitlePrefix(const char* prefix);

    void Destroy() override;
    GUI::IWidgetEventsTarget& GetEventsTarget() override { return *this; }

private:
    bool OnCreate(const GUI::IWindowCreateEvent& event) override;
    void OnDestroy(const GUI::IEvent& event) override;
    void CloseEditor();
    void ShowTitle();
    void OnEditorSizeChanged();
    void OnIdle();

    std::shared_ptr<Plugin::IPluginEditor> editor_;
    std::string titlePrefix_;
    std::string pluginName_;
    Core::TCommand<CPluginEditorWindow> sizeCommand_{this, &CPluginEditorWindow::OnEditorSizeChanged};
    Core::TCommand<CPluginEditorWindow> idleCommand_{this, &CPluginEditorWindow::OnIdle};
};

} // namespace Brisk::Audio::PluginHost
