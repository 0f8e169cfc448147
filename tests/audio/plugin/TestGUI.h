/*
 * Stands in for a plug-in's GUI and records what it is given. Connections are kept as a copy,
 * suspend and resume calls move a counter, and one number is written and read as the state. Tests
 * can refuse saving or run work in the middle of a save.
 */
#pragma once

#include "audio/plugin/GUIConnections.h"
#include "audio/plugin/PluginGUI.h"

#include <functional>
#include <utility>

namespace Brisk::Audio::Plugin {

// A GUI without a window. It stores one number, and shows tests what the plug-in gives it.
class CTestGUI : public virtual IPluginGUI {
public:
    void SetConnections(const CGUIConnections* given) override {
        connections = given ? *given : CGUIConnections();
    }

    System::IThreadInvoker* GetThreadInvoker() const override { return invoker; }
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

    void SuspendModel() override { ++suspended; }
    void ResumeModel() override { --suspended; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        // Cleared before it is run, so a save that the work itself causes, or a repeated one, does
        // not run it again.
        if (const auto work = std::exchange(whileSaving, nullptr)) work();
        return canSave && stream.WriteInt("value", value);
    }
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        readWhileSuspended = suspended > 0;
        if (stream.ReadInt("value", value)) return true;
        // A full document without the value resets it to 0 and reports failure; an incremental one
        // may leave it out.
        if (!stream.IsIncremental()) value = 0;
        return stream.IsIncremental();
    }

    CGUIConnections connections;
    System::IThreadInvoker* invoker = nullptr;
    int32_t value = 0;
    bool canSave = true;
    // Runs once.
    mutable std::function<void()> whileSaving;
    // Back at 0 when each SuspendModel was matched by a ResumeModel.
    int suspended = 0;
    bool readWhileSuspended = false;

private:
    mutable Core::CEventProvider event_;
};

} // namespace Brisk::Audio::Plugin
