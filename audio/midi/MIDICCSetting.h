#pragma once

#include "audio/midi/MIDICCMessage.h"
#include "core/EventListener.h"
#include "core/serialization/DataStream.h"
#include "datamodel/ParamValueCurve.h"

#include <tuple>

namespace Brisk::Audio::Plugin {

// Which messages a binding is for. Incoming ones drive parameters only through CC.
enum class EMIDICCSettingType : int32_t { CC, NoteOnOff, Note };

// Binds a parameter to MIDI and to the host's automation.
class IMIDICCSetting {
public:
    using EParamValueCurve = DataModel::Objects::EParamValueCurve;

    virtual ~IMIDICCSetting() = default;
    virtual void SetMIDIEnabled(bool enable) = 0;
    virtual bool IsMIDIEnabled() const = 0;
    virtual EMIDICCSettingType GetType() const = 0;
    virtual void SetType(EMIDICCSettingType type) = 0;
    // From 1 to 16, or 0 for all channels.
    virtual int32_t GetChannel() const = 0;
    virtual void SetChannel(int32_t channel) = 0;
    // The controller, from 0 to 127.
    virtual int32_t GetNumber() const = 0;
    virtual void SetNumber(int32_t number) = 0;
    virtual void SetAutomationEnabled(bool enable) = 0;
    virtual bool IsAutomationEnabled() const = 0;
    virtual EParamValueCurve GetCurve() const = 0;
    virtual void SetCurve(EParamValueCurve curve) = 0;
    // The parameter's values at the ends of the controller's range.
    virtual double GetMin() const = 0;
    virtual void SetMin(double min) = 0;
    virtual double GetMax() const = 0;
    virtual void SetMax(double max) = 0;
    // After each change, on the thread that made it.
    virtual Core::IEventProvider& GetChangeEvent() const = 0;
};

// Any thread may read and set it; the audio thread reads without a lock.
class CMIDICCSetting : public virtual IMIDICCSetting, public virtual Serialization::ISerializable {
public:
    explicit CMIDICCSetting(bool automationEnabled = false);
    // A copy has no listeners.
    CMIDICCSetting(const CMIDICCSetting& other);
    explicit CMIDICCSetting(const IMIDICCSetting& other);
    // Notifies nothing.
    CMIDICCSetting& operator=(const CMIDICCSetting& other);

    void SetMIDIEnabled(bool enable) override { Set(fields_.midiEnabled, enable); }
    bool IsMIDIEnabled() const override { return fields_.midiEnabled; }
    EMIDICCSettingType GetType() const override { return fields_.type; }
    void SetType(EMIDICCSettingType type) override { Set(fields_.type, type); }
    int32_t GetChannel() const override { return fields_.channel; }
    void SetChannel(int32_t channel) override { Set(fields_.channel, channel); }
    int32_t GetNumber() const override { return fields_.number; }
    void SetNumber(int32_t number) override { Set(fields_.number, number); }
    void SetAutomationEnabled(bool enable) override { Set(fields_.automationEnabled, enable); }
    bool IsAutomationEnabled() const override { return fields_.automationEnabled; }
    EParamValueCurve GetCurve() const override { return fields_.curve; }
    void SetCurve(EParamValueCurve curve) override { Set(fields_.curve, curve); }
    double GetMin() const override { return fields_.min; }
    void SetMin(double min) override { Set(fields_.min, min); }
    double GetMax() const override { return fields_.max; }
    void SetMax(double max) override { Set(fields_.max, max); }
    Core::IEventProvider& GetChangeEvent() const override { return changeEvent_; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    // Notifies once when anything changed. What the stream lacks stays, but for the curve, which a complete
    // stream without a known one makes linear.
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    // Once with atomic fields and once with plain ones, to be read and compared.
    template <template <class> class Field>
    struct TFields {
        Field<int32_t> channel{0};
        Field<int32_t> number{0};
        Field<bool> midiEnabled{false};
        Field<bool> automationEnabled{false};
        Field<double> min{0};
        Field<double> max{0};
        Field<EParamValueCurve> curve{EParamValueCurve::Linear};
        Field<EMIDICCSettingType> type{EMIDICCSettingType::CC};

        auto All() {
            return std::tie(channel, number, midiEnabled, automationEnabled, min, max, curve, type);
        }
        auto All() const {
            return std::tie(channel, number, midiEnabled, automationEnabled, min, max, curve, type);
        }
    };
    template <class T>
    using TPlain = T;
    template <class T>
    using TAtomic = std::atomic<T>;

    TFields<TPlain> GetFields() const;
    template <class T>
    void Set(std::atomic<T>& field, T value) {
        if (field.exchange(value) != value) changeEvent_.Notify();
    }

    TFields<TAtomic> fields_;
    // What settings mean that were stored before automation could be switched.
    std::atomic<bool> defaultAutomation_;
    mutable System::CMTEventProvider changeEvent_;
};

// The binding of an input parameter, which hosts may automate unless told otherwise.
class CInputMIDICCSetting : public CMIDICCSetting {
public:
    CInputMIDICCSetting() : CMIDICCSetting(true) {}
};

// While enabled, binds the target to the controller of each message that differs from the one before. The
// source and the target outlive it.
class CMIDILearner : public Core::CEnable {
public:
    CMIDILearner(const IConstMIDICCMessage& source, IMIDICCSetting& target, bool learning)
        : CEnable(learning), source_(source), target_(target) {}

private:
    void OnMessage();

    const IConstMIDICCMessage& source_;
    IMIDICCSetting& target_;
    Core::TEventListener<CMIDILearner> listener_{this, &CMIDILearner::OnMessage,
                                                 &source_.GetValueChangedEvent()};
};

} // namespace Brisk::Audio::Plugin
