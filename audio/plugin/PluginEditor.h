#pragma once

#include "audio/plugin/PluginGUI.h"
#include "core/2DSize.h"

namespace Brisk::Audio::Plugin {

// The editor of a plug-in as those see it who host the plug-in. Its size is 0 by 0 while it is closed. GUI
// thread.
class IPluginEditor : public virtual Graphics::IConst2DSize {
public:
    // The parent is a view or window of the system.
    virtual bool Open(void* parent) = 0;
    virtual void Close() = 0;
    // From a timer of the host while the editor is open.
    virtual void Idle() = 0;
};

// Presents a plug-in's GUI, which it does not own, as an editor.
class CPluginEditor : public virtual IPluginEditor {
public:
    explicit CPluginEditor(IPluginGUI& gui) : gui_(gui) {}

    Core::C2DSize GetSize() const override { return gui_.GetSize(); }
    Core::IEventProvider& GetSizeChangedEvent() const override { return gui_.GetSizeChangedEvent(); }
    bool Open(void* parent) override {
        const bool opened = gui_.Open(parent);
        gui_.Show(true);
        return opened;
    }
    void Close() override { gui_.Close(); }
    void Idle() override {}

private:
    IPluginGUI& gui_;
};

} // namespace Brisk::Audio::Plugin
