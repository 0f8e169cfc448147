#pragma once

#include "datamodel/CaptureListeners.h"
#include "datamodel/LinkedValue.h"
#include "datamodel/wrappers/CaptureProxy.h"
#include "datamodel/wrappers/PostedCalls.h"

#include <cmath>
#include <optional>

// Multi-thread proxies stand for capture objects of any kind that may only be touched on their own thread,
// such as those of another model. The source's thread sends its changes and never waits; what the proxy's
// side writes is run on the source's thread and waited for.
//
// A proxy belongs to one thread, on which it is built, used and destroyed. The source's thread runs
// meanwhile, and must itself never wait for the proxy's thread. Neither the source nor the invokers are
// owned.
namespace Brisk::DataModel {

// The value that a proxy shows, and the latest one on its way from the source.
template <class T>
class TProxyValue {
public:
    // Objects are not compared: each new one counts as a change.
    static constexpr bool IsCompared = !std::is_reference_v<T>;
    using CGiven = typename TLinkedValue<T>::CGiven;

    // Source's thread.
    void Send(const TIConstCaptureValue<T>& source) {
        const TLinkedValue<T>* const linked = GetLinkedValue(source);
        CSent sent{CreateOwnedCopy<T>(source.GetValue()), GetValueNumber(source),
                   linked ? linked->GetGiven() : nullptr};
        Core::CAutoLock lock(lock_);
        std::swap(sent_, sent);
    }

    // Proxy's thread, all of them.

    // True when what is shown changed.
    bool Receive() {
        CSent received;
        {
            Core::CAutoLock lock(lock_);
            std::swap(received, sent_);
        }
        if (!received.value || !Differs(GetCopiedValue<T>(received.value))) return false;
        shown_ = std::move(received.value);
        number_ = received.number;
        given_ = std::move(received.given);
        return true;
    }
    T Get() const { return GetCopiedValue<T>(shown_); }
    // Both of what was received last.
    uint64_t GetNumber() const { return number_; }
    const CGiven& GetGiven() const { return given_; }
    bool Differs(T value) const {
        if constexpr (IsCompared)
            return !Core::CCharString::SafeEquals(shown_.get(), value ? value : "");
        else
            return true;
    }
    // Returns the old one, which the caller may still be using.
    TOwnedCopy<T> Show(T value) {
        TOwnedCopy<T> copy = CreateOwnedCopy<T>(value);
        shown_.swap(copy);
        return copy;
    }

private:
    struct CSent {
        TOwnedCopy<T> value;
        uint64_t number = 0;
        CGiven given;
    };

    System::CCriticalSection lock_;
    CSent sent_;
    TOwnedCopy<T> shown_;
    uint64_t number_ = 0;
    CGiven given_;
};

// Numbers need neither a lock nor memory. A NaN differs from nothing.
template <>
class TProxyValue<double> {
public:
    static constexpr bool IsCompared = true;

    void Send(const TIConstCaptureValue<double>& source) { sent_ = source.GetValue(); }
    bool Receive() {
        const double received = sent_;
        return Differs(received) && (Show(received), true);
    }
    double Get() const { return shown_; }
    uint64_t GetNumber() const { return 0; }
    std::nullptr_t GetGiven() const { return nullptr; }
    bool Differs(double value) const { return value < shown_ || value > shown_; }
    double Show(double value) { return std::exchange(shown_, std::isnan(value) ? shown_ : value); }

private:
    std::atomic<double> sent_{0};
    double shown_ = 0;
};

// Without a proxy invoker nothing is sent to the proxy's thread: GetValue and IsCaptured then take over what
// happened, and notify it, before they answer. The info then stays as it was at first, else it follows the
// source's.
template <class T, class InfoI>
class TConstCaptureValueMTProxy
    : public TConstProxy<TIConstCaptureObjectProxy<TIConstCaptureObject<T, InfoI>>> {
public:
    using Source = TIConstCaptureObject<T, InfoI>;

    // Returns after the source's thread has connected the proxy.
    TConstCaptureValueMTProxy(const Source& source, System::IThreadInvoker* proxyInvoker,
                              System::IThreadInvoker* sourceInvoker);
    ~TConstCaptureValueMTProxy() override;

    // An object stays as it is until the next update or write.
    T GetValue() const override;
    bool IsCaptured() const override;
    // Returns after the source's thread has disconnected the proxy.
    void Disconnect() override;

protected:
    bool Refresh(bool changed) override { return changed && value_.Receive(); }

    // Runs a call on the source's thread and waits for it. Once that thread has ended, any may touch the
    // source.
    template <class Call>
    void CallSource(Call call) {
        if (!this->IsConnected()) return;
        TCall<Call> command(std::move(call));
        if (!sourceInvoker_->Invoke(&command, false)) command.Execute();
    }
    // Source's thread.
    void OnSourceValueChanged();

    TProxyValue<T> value_;

private:
    // Source's thread.
    void Follow();
    void Leave();
    void OnSourceInfoChanged();
    void OnSourceBeginCapture() { OnSourceCapture(true); }
    void OnSourceEndCapture() { OnSourceCapture(false); }
    void OnSourceCapture(bool begin);

    // Proxy's thread.
    void OnUpdatePosted();
    void UpdateCapture() { this->SetCaptured(this->sourceCaptured_); }

    const Source& source_;
    // This proxy, when it has to take over by itself; else null.
    TConstCaptureValueMTProxy* const pulling_;
    System::IThreadInvoker* sourceInvoker_;
    std::optional<TCaptureListeners<TConstCaptureValueMTProxy>> listeners_;
    Core::TCommand<TConstCaptureValueMTProxy> infoListener_{this,
                                                            &TConstCaptureValueMTProxy::OnSourceInfoChanged};
    // At most one update waits, however fast the source changes.
    std::atomic<bool> updatePosted_{false};
    TPostedCalls<TConstCaptureValueMTProxy> toProxy_;
};

// Shows at once what is written. When the source makes something else of it, that follows.
template <class T, class InfoI>
class TCaptureValueMTProxy
    : public TEditableProxy<TConstCaptureValueMTProxy<T, InfoI>,
                            TICaptureObjectProxy<TIConstCaptureObject<T, InfoI>, TICaptureObject<T, InfoI>>,
                            TICaptureObject<T, InfoI>>,
      public TLinkedValue<T> {
public:
    TCaptureValueMTProxy(TICaptureObject<T, InfoI>& source, System::IThreadInvoker* proxyInvoker,
                         System::IThreadInvoker* sourceInvoker)
        : TCaptureValueMTProxy::TEditableProxy(source, proxyInvoker, sourceInvoker) {
        TakeOrigin();
    }

    void SetValue(T value) override { SetCopy(value, this->CreateNumber()); }
    // Objects are notified when they come back from the source.
    void SetCopy(T value, uint64_t number) override;

protected:
    bool Refresh(bool changed) override {
        const bool refreshed = TCaptureValueMTProxy::TEditableProxy::Refresh(changed);
        if (refreshed) TakeOrigin();
        return refreshed;
    }

private:
    // What the source knows of the value.
    void TakeOrigin() {
        this->number_ = this->value_.GetNumber();
        this->SetGiven(this->value_.Get(), this->number_, this->value_.GetGiven());
    }
};

// The same for values that are whole objects of interface I.
template <class I, class InfoI>
using TConstObjectMTProxy = TConstCaptureValueMTProxy<const I&, InfoI>;
template <class I, class InfoI>
using TObjectMTProxy = TCaptureValueMTProxy<const I&, InfoI>;

template <class T, class InfoI>
TConstCaptureValueMTProxy<T, InfoI>::TConstCaptureValueMTProxy(const Source& source,
                                                               System::IThreadInvoker* proxyInvoker,
                                                               System::IThreadInvoker* sourceInvoker)
    : source_(source),
      pulling_(proxyInvoker ? nullptr : this),
      sourceInvoker_(sourceInvoker),
      toProxy_(proxyInvoker, this) {
    CallSource([this] { Follow(); });
}

template <class T, class InfoI>
TConstCaptureValueMTProxy<T, InfoI>::~TConstCaptureValueMTProxy() {
    TConstCaptureValueMTProxy::Disconnect();
}

template <class T, class InfoI>
void TConstCaptureValueMTProxy<T, InfoI>::Disconnect() {
    CallSource([this] { Leave(); });
    this->ForgetSource();
}

template <class T, class InfoI>
T TConstCaptureValueMTProxy<T, InfoI>::GetValue() const {
    if (pulling_) pulling_->Update();
    return value_.Get();
}

template <class T, class InfoI>
bool TConstCaptureValueMTProxy<T, InfoI>::IsCaptured() const {
    if (pulling_) pulling_->UpdateCapture();
    return TConstCaptureValueMTProxy::TConstProxy::IsCaptured();
}

template <class T, class InfoI>
void TConstCaptureValueMTProxy<T, InfoI>::Follow() {
    listeners_.emplace(source_, this, &TConstCaptureValueMTProxy::OnSourceValueChanged,
                       &TConstCaptureValueMTProxy::OnSourceBeginCapture,
                       &TConstCaptureValueMTProxy::OnSourceEndCapture);
    value_.Send(source_);
    value_.Receive();
    this->sourceCaptured_ = source_.IsCaptured();
    this->StoreCaptured(this->sourceCaptured_);
    source_.GetInfo().GetChangeEvent().Connect(infoListener_);
    this->info_.CopyFrom(source_.GetInfo());
}

template <class T, class InfoI>
void TConstCaptureValueMTProxy<T, InfoI>::Leave() {
    listeners_.reset();
    source_.GetInfo().GetChangeEvent().DisconnectAll(&infoListener_);
}

template <class T, class InfoI>
void TConstCaptureValueMTProxy<T, InfoI>::OnSourceInfoChanged() {
    if (pulling_) return;
    toProxy_.Post(
        [info = std::make_unique<const typename TConstCaptureValueMTProxy::Info>(source_.GetInfo())](
            TConstCaptureValueMTProxy& proxy) { proxy.info_.CopyFrom(*info); });
}

template <class T, class InfoI>
void TConstCaptureValueMTProxy<T, InfoI>::OnSourceValueChanged() {
    value_.Send(source_);
    this->changePending_ = true;
    if (!updatePosted_.exchange(true)) toProxy_.Post(&TConstCaptureValueMTProxy::OnUpdatePosted);
}

template <class T, class InfoI>
void TConstCaptureValueMTProxy<T, InfoI>::OnSourceCapture(bool begin) {
    this->sourceCaptured_ = begin;
    toProxy_.Post(&TConstCaptureValueMTProxy::UpdateCapture);
}

template <class T, class InfoI>
void TConstCaptureValueMTProxy<T, InfoI>::OnUpdatePosted() {
    // The flag first: what the source sends from now on has an update of its own.
    updatePosted_ = false;
    this->Update();
}

template <class T, class InfoI>
void TCaptureValueMTProxy<T, InfoI>::SetCopy(T value, uint64_t number) {
    constexpr bool IsCompared = TProxyValue<T>::IsCompared;
    const bool changed = this->value_.Differs(value);
    // The value may be the old one, so that goes last.
    [[maybe_unused]] decltype(this->value_.Show(value)) old{};
    if (changed) old = this->value_.Show(value);
    this->number_ = number;
    const typename TLinkedValue<T>::CGiven given = this->GetGiven();
    this->CallSource([&, number] {
        DataModel::SetCopy<T>(this->editableSource_, value, number, given);
        // A source that was at its limit already says nothing.
        if (IsCompared) this->OnSourceValueChanged();
    });
    if (changed && IsCompared) this->valueChangedEvent_.Notify();
}

} // namespace Brisk::DataModel
