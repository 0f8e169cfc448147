#pragma once

#include "sdk/aax/Interface.h"

#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

struct AaxRelease {
    void operator()(ACF_IObject* object) const { object->Release(); }
};
template <class Interface>
using AaxObject = std::unique_ptr<Interface, AaxRelease>;

using AaxProperties = std::map<int32_t, int32_t>;

// What a plug-in says about one of its components.
struct AaxComponent final : AAX_IComponentDescriptor, AAX_IPropertyMap {
    enum Kind { DataIn, AudioIn, AudioOut, BufferLength, SideChain, MIDIInput, MIDIOutput };
    struct Aux {
        AAX_StemFormat format;
        std::string name;
    };

    AAX_Result AddDataInPort(int32_t field, int32_t packetSize, AAX_EBuffering buffering) override;
    AAX_Result AddAudioIn(int32_t field) override { return AddField(field, AudioIn); }
    AAX_Result AddAudioOut(int32_t field) override { return AddField(field, AudioOut); }
    AAX_Result AddAudioBufferLength(int32_t field) override { return AddField(field, BufferLength); }
    AAX_Result AddSideChainIn(int32_t field) override { return AddField(field, SideChain); }
    AAX_Result AddAuxOutputStem(int32_t field, AAX_StemFormat format, const char* name) override;
    AAX_Result AddMIDINode(int32_t field, AAX_ENodeType type, const char* name, uint32_t channels) override;
    AAX_IPropertyMap* NewPropertyMap() override { return this; }
    AAX_Result AddProcessProc(AAX_ProcessProc proc, AAX_IPropertyMap* map) override;
    AAX_Result AddProperty(int32_t id, int32_t value) override;

    std::map<int32_t, Kind> fields;
    std::map<int32_t, int32_t> packetSizes;
    std::vector<std::string> nodes;
    std::vector<Aux> auxOutputs;
    AaxProperties properties;
    AAX_ProcessProc process = nullptr;

private:
    AAX_Result AddField(int32_t field, Kind kind);
};

// What it says about an effect.
struct AaxEffect final : AAX_IEffectDescriptor, AAX_IPropertyMap {
    AAX_Result AddName(const char* name) override;
    AAX_Result AddCategory(uint32_t mask) override;
    AAX_Result AddCreateProc(AAX_CreateProc create, AAX_EProcID id) override;
    AAX_IPropertyMap* NewPropertyMap() override { return this; }
    AAX_Result SetProperties(AAX_IPropertyMap*) override { return AAX_Ok; }
    AAX_IComponentDescriptor* NewComponentDescriptor() override;
    AAX_Result AddComponent(AAX_IComponentDescriptor* component) override;
    AAX_Result AddProperty(int32_t id, int32_t value) override;

    // Null when there is none with these channels.
    const AaxComponent* FindComponent(int32_t inputs, int32_t outputs) const;
    template <class Interface>
    AaxObject<Interface> Create(AAX_EProcID id) const {
        return AaxObject<Interface>(static_cast<Interface*>(procs.at(id)()));
    }

    std::string identifier;
    std::vector<std::string> names;
    uint32_t category = 0;
    std::map<int32_t, AAX_CreateProc> procs;
    AaxProperties properties;
    std::vector<const AaxComponent*> components;

private:
    std::deque<AaxComponent> descriptors_;
};

// What a host has registered of a module.
struct AaxCollection final : AAX_ICollection {
    AAX_IEffectDescriptor* NewDescriptor() override { return &descriptors_.emplace_back(); }
    AAX_Result AddEffect(const char* identifier, AAX_IEffectDescriptor* effect) override;
    AAX_Result SetManufacturerName(const char* name) override;
    AAX_Result AddPackageName(const char* name) override;
    AAX_Result SetPackageVersion(uint32_t version) override;

    std::vector<const AaxEffect*> effects;
    std::string manufacturer;
    std::vector<std::string> packageNames;
    uint32_t packageVersion = 0;

private:
    std::deque<AaxEffect> descriptors_;
};

// A plug-in module, loaded and registered as hosts do it.
class AaxModule {
public:
    explicit AaxModule(const std::string& path);
    // The module stays loaded while it is in use.
    ~AaxModule();
    AaxModule(const AaxModule&) = delete;
    AaxModule& operator=(const AaxModule&) = delete;

    const AaxEffect& GetEffect() const { return *collection.effects.front(); }

    AaxCollection collection;

private:
    template <class Function>
    Function* Find(Function* declaration, const char* name) const;

    void* handle_;
};

// A host with one instance. It gives it audio, MIDI and the time, plays back what the plug-in wants to have
// automated, and remembers what happened.
class AaxHost final : private AAX_IController,
                      private AAX_ITransport,
                      private AAX_IAutomationDelegate,
                      private AAX_IViewContainer {
public:
    // Samples by channel.
    using Audio = std::vector<std::vector<float>>;

    // What the host says about its time. Render moves the sample on while it plays.
    struct Time {
        double tempo = 120;
        AAX_CLoop loop{};
        AAX_CBarPosition bar{1, 1, 0};
        AAX_CTimeCode timeCode{};
        int64_t tick = 0;
        int64_t sample = 0;
        bool playing = false;
        // Everything but the tempo fails.
        bool fails = false;
        int questions = 0;
    };
    struct Automation {
        enum Kind { Touch, Release, Request, Report } kind;
        std::string identifier;
        double value;
    };

    // The component stays where it is; without a time there is no transport.
    AaxHost(AaxObject<AAX_IEffectParameters> effect, const AaxComponent& component, Time* time = nullptr,
            double sampleRate = 44100);
    ~AaxHost();
    AaxHost(const AaxHost&) = delete;
    AaxHost& operator=(const AaxHost&) = delete;

    AAX_IEffectParameters& GetEffect() const { return *effect_; }
    AAX_Result GetInitResult() const { return initResult_; }

    // Null when there is none.
    AAX_IParameter* FindParameter(const std::string& identifier) const;
    double GetParameter(const std::string& identifier) const { return FindParameter(identifier)->GetValue(); }
    // With the packets that follow from it.
    void SetParameter(const std::string& identifier, double value) const;

    // An empty one when the plug-in has none to give.
    std::vector<char> GetChunk(uint32_t id) const;
    void SetChunk(const std::vector<char>& chunk) const;
    bool IsActive(const std::vector<char>& chunk) const;
    static std::string GetText(const std::vector<char>& chunk);

    // One block, with as many channels as the component has. A side-chain is the last input.
    Audio Process(const Audio& inputs);
    // The same without any memory but the caller's.
    void Process(float** inputs, float** outputs, int32_t frames);
    Audio Render(const Audio& inputs, size_t blockSize);

    // Opens the GUI in a view of the host, which stays open until CloseGUI.
    void OpenGUI(AaxObject<AAX_IEffectGUI> gui, void* view, AAX_EViewType type);
    void CloseGUI();

    // Since the last call.
    std::vector<Automation> TakeAutomation();

    // For the next block; the plug-in's own events come back in midiOutput.
    std::vector<AAX_CMIDIPacket> midiInput;
    std::vector<AAX_CMIDIPacket> midiOutput;
    // The index among the inputs; 0 without one.
    int32_t sideChain = 0;
    // The last packet by field.
    std::map<int32_t, std::vector<char>> packets;
    std::vector<int32_t> latencies;
    AAX_Point viewSize{};
    // Off for tests that count what the audio thread allocates.
    bool remembers = true;

private:
    struct Node : AAX_IMIDINode {
        explicit Node(AaxHost& host) : host(host) {}
        const AAX_CMIDIStream* GetBuffer() override;
        AAX_Result PostPacket(const AAX_CMIDIPacket& packet) override;

        AaxHost& host;
        AAX_CMIDIStream stream{};
    };

    AAX_Result GetInputStemFormat(AAX_StemFormat& format) override;
    AAX_Result GetOutputStemFormat(AAX_StemFormat& format) override;
    AAX_Result GetSampleRate(double& sampleRate) override;
    AAX_Result SetSignalLatency(int32_t samples) override;
    AAX_Result PostPacket(int32_t field, const void* packet, int32_t size) override;

    template <class T>
    AAX_Result Answer(T& result, T value) const;
    AAX_Result GetTempo(double& tempo) override;
    AAX_Result GetMeter(int32_t& numerator, int32_t& denominator) override;
    AAX_Result IsPlaying(bool& isPlaying) override { return Answer(isPlaying, time_->playing); }
    AAX_Result GetLoop(AAX_CLoop& loop) override { return Answer(loop, time_->loop); }
    AAX_Result GetSampleLocation(int64_t& sample) override { return Answer(sample, time_->sample); }
    AAX_Result GetTickPosition(int64_t& tick) override { return Answer(tick, time_->tick); }
    AAX_Result GetTickResolution(int32_t& ticks) override { return Answer(ticks, 1000); }
    AAX_Result GetBarPosition(int64_t, AAX_CBarPosition& bar) override { return Answer(bar, time_->bar); }
    AAX_Result GetTimeCode(AAX_CTimeCode& code) override { return Answer(code, time_->timeCode); }

    AAX_Result Remember(Automation::Kind kind, const char* identifier, double value = 0);
    AAX_Result TouchParameter(const char* identifier) override;
    AAX_Result ReleaseParameter(const char* identifier) override;
    AAX_Result RequestValue(const char* identifier, double normalized) override;
    AAX_Result ReportValue(const char* identifier, double normalized) override;

    AAX_EViewType GetType() override { return viewType_; }
    void* GetView() override { return view_; }
    AAX_Result SetViewSize(const AAX_Point& size) override;

    const AaxComponent& component_;
    Time* const time_;
    const double sampleRate_;
    Node input_{*this};
    Node output_{*this};
    void* view_ = nullptr;
    AAX_EViewType viewType_{};

    // The plug-in automates on any thread.
    std::mutex lock_;
    std::vector<Automation> automation_;

    AaxObject<AAX_IEffectParameters> effect_;
    AAX_Result initResult_;
    AaxObject<AAX_IEffectGUI> gui_;
};
