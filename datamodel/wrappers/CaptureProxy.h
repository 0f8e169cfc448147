#pragma once

#include "core/Connect.h"
#include "core/Enable.h"
#include "core/system/CriticalSection.h"
#include "datamodel/CaptureValues.h"

// Proxies stand on one thread for a capture object that changes on another. The source's thread leaves notes
// of what happened; the proxy takes them over on its own thread, where its listeners run. Many changes may
// arrive as one, and the last of them always arrives.
namespace Brisk::DataModel {

// Disconnect ends the proxy's gesture on the source and lets go of it for good: the source may die then. The
// proxy keeps the last value, and what is written to it goes nowhere.
class IProxyValueUpdate : public virtual Core::IDisconnect {
public:
    // Takes over what the source reported, on the proxy's thread.
    virtual void Update() = 0;
    // While disabled, Update leaves the value and a pending change as they are. Any thread; waits for nobody.
    virtual void SetUpdateEnabled(bool enable) = 0;
};

// Const is a read-only capture-object interface, Object its editable one.
template <class Const>
class TIConstCaptureObjectProxy : public virtual Const, public virtual IProxyValueUpdate {};

template <class Const>
class TIConstCaptureObjectTimerProxy : public virtual TIConstCaptureObjectProxy<Const>,
                                       public virtual Core::IRefreshTime {};

template <class Const, class Object>
class TICaptureObjectProxy : public virtual TIConstCaptureObjectProxy<Const>, public virtual Object {};

template <class Const, class Object>
class TICaptureObjectTimerProxy : public virtual TIConstCaptureObjectTimerProxy<Const>,
                                  public virtual TICaptureObjectProxy<Const, Object> {};

// The class that holds a copy of an info.
template <class InfoI>
struct TInfoCopy;
template <>
struct TInfoCopy<Objects::IConstParamInfo> {
    using Type = Objects::CParamInfo;
};
template <>
struct TInfoCopy<Objects::IConstStringInfo> {
    using Type = Objects::CStringInfo;
};
template <>
struct TInfoCopy<Objects::IConstCurveInfo> {
    using Type = Objects::CCurveInfo;
};
template <>
struct TInfoCopy<Objects::IConstSurfaceInfo> {
    using Type = Objects::CSurfaceInfo;
};
template <>
struct TInfoCopy<Objects::IConstCustomPropertyInfo> {
    using Type = Objects::CCustomPropertyInfo;
};

// What proxies of all kinds share. Each has an info of its own, since widgets and links on its thread listen
// to that.
template <class Interface>
class TConstProxy : public TCaptureEvents<Interface> {
public:
    using InfoI = std::decay_t<decltype(std::declval<const Interface&>().GetInfo())>;
    using Info = typename TInfoCopy<InfoI>::Type;

    const InfoI& GetInfo() const override { return info_; }
    void Update() override {
        if (!updateEnabled_ || !isConnected_) return;
        // The flag first: a change that comes while the value is taken over raises it again.
        if (Refresh(changePending_.exchange(false))) this->valueChangedEvent_.Notify();
    }
    void SetUpdateEnabled(bool enable) override { updateEnabled_ = enable; }

protected:
    // Brings the value up to date with the source, which reported a change or not. True when the proxy's
    // listeners are to hear of it.
    virtual bool Refresh(bool changed) = 0;

    bool IsConnected() const { return isConnected_; }
    void ForgetSource() { isConnected_ = false; }

    // The source's thread leaves its notes here.
    std::atomic<bool> sourceCaptured_{false};
    std::atomic<bool> changePending_{false};

    Info info_;

private:
    std::atomic<bool> updateEnabled_{true};
    bool isConnected_ = true;
};

// Adds the gestures of an editable proxy, which reach the source at once. Const is the read-only proxy, whose
// CallSource runs a call where the source may be used.
template <class Const, class Interface, class EditableSource>
class TEditableProxy : public Const, public virtual Interface {
public:
    // The other arguments are those of the read-only proxy.
    template <class... Arguments>
    explicit TEditableProxy(EditableSource& source, Arguments... arguments)
        : Const(source, arguments...), editableSource_(source) {}

    void BeginCapture() override {
        hasGesture_ = true;
        const bool changed = this->StoreCaptured(true);
        this->CallSource([this] { editableSource_.BeginCapture(); });
        if (changed) this->NotifyCapture(true);
    }
    void EndCapture() override {
        hasGesture_ = false;
        const bool changed = this->StoreCaptured(false);
        this->CallSource([this] { editableSource_.EndCapture(); });
        if (changed) this->NotifyCapture(false);
    }
    void Disconnect() override {
        // Hosts record automation until they hear the end.
        if (hasGesture_) EndCapture();
        Const::Disconnect();
    }

protected:
    EditableSource& editableSource_;

private:
    bool hasGesture_ = false;
};

} // namespace Brisk::DataModel
