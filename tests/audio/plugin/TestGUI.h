#pragma once

#include "audio/plugin/GUIConnections.h"
#include "audio/plugin/PluginGUI.h"

namespace Brisk::Audio::Plugin {

// A GUI without a window. It stores one number, and shows tests what the plug-in gives it.
class CTestGUI : public virtual IPluginGUI {
public:
    void SetConnections(const CGUIConnections* given) override {
        connections = given ? *given : CGUIConnections();
    }

    bool Open(void*) override { return true; }
    void Close() override {}
    bool Show(bool) override { return true; }
    void SetBounds(const Core::C2DRectangle&) override {}
    void Redraw() override {}
    Core::C2DSize GetSize() const override { return {}; }
    const char* GetTitle() const override { return ""; }
    void* GetNativeHandle() const override { return nullptr; }
    Core::IEventProvider& GetSizeChangedEvent() const override { return event_; }
    Core::IEventProvider& GetStateChangedEvent() const override { return event_; }
    double GetOpacity() const override { return 1; }
    Core::IEventProvider& GetOpacityChangedEvent() const override { return event_; }

    void SuspendModel() override { suspended = true; }
    void ResumeModel() override { suspended = false; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return canSave && stream.WriteInt("value", value);
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        readWhileSuspended = suspended;
        if (stream.ReadInt("value", value)) return true;
        if (!stream.IsIncremental()) value = 0;
        return stream.IsIncremental();
    }

    CGUIConnections connections;
    int32_t value = 0;
    bool canSave = true;
    bool suspended = false;
    bool readWhileSuspended = false;

private:
    mutable Core::CEventProvider event_;
};

} // namespace Brisk::Audio::Plugin
