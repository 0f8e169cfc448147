#pragma once

#include "audio/plugin/MIDIController.h"
#include "core/serialization/IncrementalMemDataObject.h"
#include "datamodel/ParamInfo.h"

#include <atomic>
#include <memory>
#include <string>
#include <vector>

namespace Brisk::Audio::Plugin {

class IAudioPluginDataPath;

// The user's settings for all instances of a module. Any thread; listeners run on the thread that changes a
// setting, where they may read it back.
class IAudioPluginDefaultSettings {
public:
    virtual ~IAudioPluginDefaultSettings() = default;
    // From and to the global preferences file. False when the settings could not be written; the next call
    // tries again. Without a file there is nothing to write.
    virtual void Load() = 0;
    virtual bool Save() = 0;

    virtual void SetSkinFile(const char* path) = 0;
    // The settings of parameters that both sides have are copied.
    virtual void SetInputCCSettings(const IConstMIDICCSettings& settings) = 0;
    virtual void SetOutputCCSettings(const IConstMIDICCSettings& settings) = 0;
    // Publications of outputs per second.
    virtual void SetOutputRefreshRate(double rate) = 0;
    // -1 ignores program changes, 0 takes them from any channel, 1 to 16 from one.
    virtual void SetProgramChangeChannel(int32_t channel) = 0;

    // Texts are new arrays that the caller frees with delete[].
    virtual void GetSkinFile(char*& path) const = 0;
    virtual void GetInputCCSettings(IMIDICCSettings& settings) const = 0;
    virtual void GetOutputCCSettings(IMIDICCSettings& settings) const = 0;
    virtual double GetOutputRefreshRate() const = 0;
    // Audio thread, too.
    virtual int32_t GetProgramChangeChannel() const = 0;

    virtual void GetDefaultSkinFile(char*& path) const = 0;
    // Give the settings the values that they have before the user changes any.
    virtual void ResetInputCCSettings(IMIDICCSettings& settings) const = 0;
    virtual void ResetOutputCCSettings(IMIDICCSettings& settings) const = 0;
    // Neither notifies nor touches the current rate.
    virtual void SetDefaultOutputRefreshRate(double rate) = 0;
    virtual double GetDefaultOutputRefreshRate() const = 0;

    virtual Core::IEventProvider& GetInputCCSettingsChangedEvent() const = 0;
    virtual Core::IEventProvider& GetOutputCCSettingsChangedEvent() const = 0;
    virtual Core::IEventProvider& GetSpareChangedEvent() const = 0;
    virtual Core::IEventProvider& GetOutputRefreshRateChangedEvent() const = 0;
};

// Keeps them in the global preferences file, which several processes may have open: each writes what it
// changed and leaves alone what others changed.
class CAudioPluginDefaultSettings : public virtual IAudioPluginDefaultSettings,
                                    public virtual Serialization::ISerializable {
public:
    using IParamsInfo = Containers::IConstVector<DataModel::Objects::IConstParamInfo>;

    // The paths outlive the settings.
    explicit CAudioPluginDefaultSettings(const IAudioPluginDataPath& paths);
    // Makes a default setting for each parameter. Before anything else is called.
    void SetParamsInfo(const IParamsInfo& inputs, const IParamsInfo& outputs);

    void Load() override;
    bool Save() override;

    void SetSkinFile(const char* path) override;
    void SetInputCCSettings(const IConstMIDICCSettings& settings) override { inputs_.Set(settings); }
    void SetOutputCCSettings(const IConstMIDICCSettings& settings) override { outputs_.Set(settings); }
    void SetOutputRefreshRate(double rate) override;
    void SetProgramChangeChannel(int32_t channel) override { programChangeChannel_ = channel; }

    void GetSkinFile(char*& path) const override;
    void GetInputCCSettings(IMIDICCSettings& settings) const override { inputs_.Get(settings); }
    void GetOutputCCSettings(IMIDICCSettings& settings) const override { outputs_.Get(settings); }
    double GetOutputRefreshRate() const override { return refreshRate_; }
    int32_t GetProgramChangeChannel() const override { return programChangeChannel_; }

    void GetDefaultSkinFile(char*& path) const override;
    void ResetInputCCSettings(IMIDICCSettings& settings) const override { inputs_.Reset(settings); }
    void ResetOutputCCSettings(IMIDICCSettings& settings) const override { outputs_.Reset(settings); }
    void SetDefaultOutputRefreshRate(double rate) override { defaultRefreshRate_ = rate; }
    double GetDefaultOutputRefreshRate() const override { return defaultRefreshRate_; }

    Core::IEventProvider& GetInputCCSettingsChangedEvent() const override { return inputs_.changedEvent; }
    Core::IEventProvider& GetOutputCCSettingsChangedEvent() const override { return outputs_.changedEvent; }
    Core::IEventProvider& GetSpareChangedEvent() const override { return spareChangedEvent_; }
    Core::IEventProvider& GetOutputRefreshRateChangedEvent() const override {
        return refreshRateChangedEvent_;
    }

    // As the global preferences file holds them.
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    struct Range {
        double min;
        double max;
    };
    using Ranges = std::vector<Range>;

    // The settings of one side's parameters.
    struct CCCSettings {
        explicit CCCSettings(bool areForInputs) : forInputs(areForInputs) {}

        void SetRanges(const Ranges& paramRanges);
        void Set(const IConstMIDICCSettings& source);
        void Get(IMIDICCSettings& target) const;
        void Reset();
        void Reset(IMIDICCSettings& target) const;
        bool Write(Serialization::IWriteDataStream& stream, const char* name) const;
        bool Read(const Serialization::IReadDataStream& stream, const char* name);

        const bool forInputs;
        mutable System::CCriticalSection lock;
        CoreUtilities::TDynamicCollection<CMIDICCSetting, IMIDICCSetting> settings;
        // Of the parameters.
        Ranges ranges;
        mutable System::CMTEventProvider changedEvent;
    };

    bool ReadFile();
    bool WriteFile() const;

    const IAudioPluginDataPath& paths_;
    const std::string dataFolder_;
    CCCSettings inputs_{true};
    CCCSettings outputs_{false};
    mutable System::CCriticalSection skinLock_;
    Core::CCharString skinFile_;
    std::atomic<double> refreshRate_{50};
    std::atomic<double> defaultRefreshRate_{50};
    std::atomic<int32_t> programChangeChannel_{-1};
    mutable System::CMTEventProvider spareChangedEvent_;
    mutable System::CMTEventProvider refreshRateChangedEvent_;

    // The settings as they were loaded or saved last: what differs from them was changed here.
    System::CCriticalSection fileLock_;
    std::unique_ptr<Serialization::CIncrementalMemDataObject> known_;
};

} // namespace Brisk::Audio::Plugin
