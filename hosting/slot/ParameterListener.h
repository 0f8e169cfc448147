#pragma once

#include "core/system/ThreadInvoker.h"
#include "datamodel/CaptureListeners.h"

#include <atomic>
#include <memory>
#include <optional>

namespace Brisk::Audio::PluginHost {

// Hears of a parameter of a hosted plug-in, which may change on any thread, on the thread of a skin. The rest
// belongs on that thread, too. Always shared, and disconnected before it is let go: what is still on its way
// then reaches nobody. However fast the parameter changes, the skin only hears of what came of it.
class CParameterListener : public std::enable_shared_from_this<CParameterListener> {
public:
    using IParam = DataModel::Objects::ICaptureParam;

    CParameterListener(IParam& param, System::IThreadInvoker& invoker) : param_(param), invoker_(invoker) {}
    CParameterListener(const CParameterListener&) = delete;
    CParameterListener& operator=(const CParameterListener&) = delete;
    virtual ~CParameterListener() = default;

    void Connect() {
        listeners_.emplace(param_, this, &CParameterListener::PostValueChanged,
                           &CParameterListener::PostBeginCapture, &CParameterListener::PostEndCapture);
    }
    virtual void Disconnect() { listeners_.reset(); }

    virtual void OnBeginCapture() {}
    virtual void OnValueChanged() {}
    virtual void OnEndCapture() {}

protected:
    IParam& param_;

private:
    enum EEvent : uint32_t { BeginCapture = 1, ValueChanged = 2, EndCapture = 4 };

    void PostBeginCapture() { Post(BeginCapture); }
    void PostValueChanged() { Post(ValueChanged); }
    void PostEndCapture() { Post(EndCapture); }
    void Post(EEvent event);
    void Deliver();

    System::IThreadInvoker& invoker_;
    // What happened since the last delivery. While there is anything, one is on its way.
    std::atomic<uint32_t> events_{0};
    std::optional<DataModel::TCaptureListeners<CParameterListener>> listeners_;
};

} // namespace Brisk::Audio::PluginHost
