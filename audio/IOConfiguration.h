#pragma once

#include "core/containers/InterfaceVector.h"
#include "datamodel/ObjectInfo.h"

// Which channel layouts a filter supports. The owner describes them before others read them.
namespace Brisk::Audio::DSP {

// One channel of a layout.
class IInputInfo : public virtual DataModel::IConstObjectInfo {};
class IOutputInfo : public virtual DataModel::IConstObjectInfo {};

// Consecutive channels that belong together.
class IBusInfo : public virtual DataModel::IConstObjectInfo {
public:
    // An index among the inputs or outputs of the layout.
    virtual uint32_t GetFirstChannel() const = 0;
    virtual uint32_t GetChannelCount() const = 0;
};

class IIOConfiguration : public virtual DataModel::IConstObjectInfo {
public:
    virtual const Containers::IConstVector<IInputInfo>& GetInputs() const = 0;
    virtual const Containers::IConstVector<IOutputInfo>& GetOutputs() const = 0;
    virtual const Containers::IConstVector<IBusInfo>& GetInputBuses() const = 0;
    virtual const Containers::IConstVector<IBusInfo>& GetOutputBuses() const = 0;
};

// All layouts. It is itself the main one, which covers the largest.
class IProcessInfo : public virtual IIOConfiguration {
public:
    virtual const Containers::IConstVector<IIOConfiguration>& GetIOConfigurations() const = 0;
    // An index into the configurations, -1 for none. It may lie outside.
    virtual int32_t GetDefaultIOConfiguration() const = 0;
};

class CInputInfo : public DataModel::CObjectInfo, public virtual IInputInfo {
public:
    explicit CInputInfo(const char* name = "In", const char* comment = "") : CObjectInfo(name, comment) {}
};

class COutputInfo : public DataModel::CObjectInfo, public virtual IOutputInfo {
public:
    explicit COutputInfo(const char* name = "Out", const char* comment = "") : CObjectInfo(name, comment) {}
};

class CBusInfo : public DataModel::CObjectInfo, public virtual IBusInfo {
public:
    explicit CBusInfo(const char* name = "", uint32_t firstChannel = 0, uint32_t channelCount = 0)
        : CObjectInfo(name), firstChannel_(firstChannel), channelCount_(channelCount) {}

    using CObjectInfo::Assign;
    virtual void Assign(const IBusInfo& other);
    void SetChannels(uint32_t first, uint32_t count);

    uint32_t GetFirstChannel() const override { return firstChannel_; }
    uint32_t GetChannelCount() const override { return channelCount_; }

private:
    uint32_t firstChannel_;
    uint32_t channelCount_;
};

// The writable getters give the lists themselves, to be sized and filled. New channels are named "In" and
// "Out".
class CIOConfiguration : public DataModel::CObjectInfo, public virtual IIOConfiguration {
public:
    template <class C, class I>
    using TList = CoreUtilities::TDynamicCollection<C, I, Containers::IVector<I>>;

    CIOConfiguration() = default;
    // One bus for all inputs and one for all outputs. The arrays describe the channels and may be null.
    CIOConfiguration(int32_t inputCount, int32_t outputCount, const char* name,
                     const CInputInfo* inputs = nullptr, const COutputInfo* outputs = nullptr);

    const Containers::IConstVector<IInputInfo>& GetInputs() const override { return inputs_; }
    const Containers::IConstVector<IOutputInfo>& GetOutputs() const override { return outputs_; }
    const Containers::IConstVector<IBusInfo>& GetInputBuses() const override { return inputBuses_; }
    const Containers::IConstVector<IBusInfo>& GetOutputBuses() const override { return outputBuses_; }

    TList<CInputInfo, IInputInfo>& GetInputs() { return inputs_; }
    TList<COutputInfo, IOutputInfo>& GetOutputs() { return outputs_; }
    TList<CBusInfo, IBusInfo>& GetInputBuses() { return inputBuses_; }
    TList<CBusInfo, IBusInfo>& GetOutputBuses() { return outputBuses_; }

private:
    TList<CInputInfo, IInputInfo> inputs_;
    TList<COutputInfo, IOutputInfo> outputs_;
    TList<CBusInfo, IBusInfo> inputBuses_;
    TList<CBusInfo, IBusInfo> outputBuses_;
};

class CProcessInfo : public CIOConfiguration, public virtual IProcessInfo {
public:
    // Nothing yet: fill the configurations, then call UpdateMainBuses and UpdateMainChannels.
    CProcessInfo() = default;
    // One layout, which is the default.
    CProcessInfo(int32_t inputCount, int32_t outputCount, const CInputInfo* inputs = nullptr,
                 const COutputInfo* outputs = nullptr);
    CProcessInfo(int32_t count, const CIOConfiguration* configurations, int32_t defaultConfiguration);

    const Containers::IConstVector<IIOConfiguration>& GetIOConfigurations() const override {
        return configurations_;
    }
    TList<CIOConfiguration, IIOConfiguration>& GetIOConfigurations() { return configurations_; }
    int32_t GetDefaultIOConfiguration() const override { return defaultConfiguration_; }

    // The main buses become those of the configuration with the most buses, then the most channels.
    void UpdateMainBuses();
    // The main channels become as many as the largest configuration has.
    void UpdateMainChannels();

private:
    TList<CIOConfiguration, IIOConfiguration> configurations_;
    int32_t defaultConfiguration_ = -1;
};

} // namespace Brisk::Audio::DSP
