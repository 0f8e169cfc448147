#pragma once

#include "core/EventProvider.h"
#include "core/Geometry.h"
#include "core/serialization/DataStream.h"

namespace Brisk::System {
class IThreadInvoker;
}

namespace Brisk::Audio::Plugin {

class CGUIConnections;

// The GUI of a plug-in instance, which owns it. Native views are those of the system. Serializing and the
// model's suspension may come from any thread, all else belongs to the GUI thread: the one that opens it.
class IPluginGUI : public virtual Serialization::ISerializable {
public:
    // What the GUI may show and change of the plug-in. It keeps a copy; null disconnects it.
    virtual void SetConnections(const CGUIConnections* connections) = 0;
    // Runs commands on the GUI thread while the GUI is open, and none while it is closed. Any thread. Null
    // for a GUI that belongs to no thread.
    virtual System::IThreadInvoker* GetThreadInvoker() const = 0;

    virtual bool Open(void* parentView) = 0;
    // Any thread: from another one it leaves this to the GUI thread, unless that opens the GUI again before.
    virtual void Close() = 0;
    // Any thread. The host has ended the plug-in: what works on threads of its own stops without waiting for
    // the GUI thread.
    virtual void CutOff() {}
    virtual bool Show(bool show) = 0;
    virtual void SetBounds(const Core::C2DRectangle& bounds) = 0;
    virtual void Redraw() = 0;
    virtual Core::C2DSize GetSize() const = 0;
    virtual const char* GetTitle() const = 0;
    virtual void* GetNativeHandle() const = 0;
    virtual Core::IEventProvider& GetSizeChangedEvent() const = 0;
    // After a change of what the GUI stores.
    virtual Core::IEventProvider& GetStateChangedEvent() const = 0;
    virtual double GetOpacity() const = 0;
    virtual Core::IEventProvider& GetOpacityChangedEvent() const = 0;

    // Around the reading of stored states, which several threads may do at once: the last ResumeModel counts.
    virtual void SuspendModel() = 0;
    virtual void ResumeModel() = 0;
};

} // namespace Brisk::Audio::Plugin
