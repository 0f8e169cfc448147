#pragma once

#include <cstddef>
#include <cstdint>

// The AAX interface as this code base uses it: what a host and a plug-in's module call of each other. A
// module describes its effects, each made of components: one for each channel layout, with the function that
// processes it. The host makes an effect's parameters object and, when the user wants to see it, its GUI
// object.
//
// Neither side throws into the other. Texts belong to whoever hands them out.

using AAX_Result = int32_t;
constexpr AAX_Result AAX_Ok = 0;
// An object is missing, or something went wrong.
constexpr AAX_Result AAX_Failed = -20004;
constexpr AAX_Result AAX_Unsupported = -20009;

// Four characters, the first in the highest byte.
constexpr uint32_t AAX_FourCC(const char (&text)[5]) {
    uint32_t code = 0;
    for (int i = 0; i < 4; ++i)
        code = code << 8 | static_cast<uint8_t>(text[i]);
    return code;
}

// What hosts and plug-ins count and end.
class ACF_IObject {
public:
    // The last call.
    virtual void Release() = 0;

protected:
    ~ACF_IObject() = default;
};

// The channels of a component's main bus: a layout in the upper half, their number in the lower one.
using AAX_StemFormat = int32_t;
constexpr AAX_StemFormat AAX_NoStemFormat = 0x7FFFFFFF;
constexpr int32_t AAX_GetChannelCount(AAX_StemFormat format) { return format & 0xFFF; }

// By the numbers that hosts know. Those without a name are switches.
enum AAX_EProperty : int32_t {
    AAX_ManufacturerID = 11,
    AAX_ProductID = 12,
    AAX_NativeID = 13,
    AAX_AudioSuiteID = 14,
    AAX_InputStemFormat = 51,
    AAX_OutputStemFormat = 52,
    AAX_Switch60 = 60,
    AAX_Switch110 = 110,
    AAX_HasSideChain = 116,
    AAX_Switch308 = 308,
};

enum AAX_ENodeType : int32_t { AAX_MIDIInput = 0, AAX_MIDIOutput = 1 };
enum AAX_EBuffering : int32_t { AAX_Buffered = 1 };

// What the host gives to a component for one block: one pointer for each field that it declared, in the order
// of their numbers.
//
//   data-in port          the last packet that was posted to it
//   audio in, audio out   an array of channels, each a float*
//   audio buffer length   an int32_t, the number of frames
//   MIDI node             an AAX_IMIDINode
//   side-chain            an int32_t, the channel among the inputs; 0 without one
using AAX_Context = void* const*;
// Processes one block of each instance from `first` up to `last`; contexts may be null. Audio thread.
using AAX_ProcessProc = void (*)(const AAX_Context* first, const AAX_Context* last);
// Makes a new object, or null.
using AAX_CreateProc = ACF_IObject* (*)();
enum AAX_EProcID : int32_t { AAX_CreateParameters = 0, AAX_CreateGUI = 1 };

// The host's records of what a module offers. It keeps all that it hands out here.

class AAX_IPropertyMap {
public:
    virtual AAX_Result AddProperty(int32_t id, int32_t value) = 0;

protected:
    ~AAX_IPropertyMap() = default;
};

class AAX_IComponentDescriptor {
public:
    virtual AAX_Result AddDataInPort(int32_t field, int32_t packetSize, AAX_EBuffering buffering) = 0;
    virtual AAX_Result AddAudioIn(int32_t field) = 0;
    virtual AAX_Result AddAudioOut(int32_t field) = 0;
    virtual AAX_Result AddAudioBufferLength(int32_t field) = 0;
    virtual AAX_Result AddSideChainIn(int32_t field) = 0;
    // Its channels follow those of the main bus.
    virtual AAX_Result AddAuxOutputStem(int32_t field, AAX_StemFormat format, const char* name) = 0;
    virtual AAX_Result AddMIDINode(int32_t field, AAX_ENodeType type, const char* name,
                                   uint32_t channelMask) = 0;
    virtual AAX_IPropertyMap* NewPropertyMap() = 0;
    virtual AAX_Result AddProcessProc(AAX_ProcessProc process, AAX_IPropertyMap* properties) = 0;

protected:
    ~AAX_IComponentDescriptor() = default;
};

class AAX_IEffectDescriptor {
public:
    // Several of decreasing length.
    virtual AAX_Result AddName(const char* name) = 0;
    virtual AAX_Result AddCategory(uint32_t mask) = 0;
    virtual AAX_Result AddCreateProc(AAX_CreateProc create, AAX_EProcID id) = 0;
    virtual AAX_IPropertyMap* NewPropertyMap() = 0;
    virtual AAX_Result SetProperties(AAX_IPropertyMap* properties) = 0;
    virtual AAX_IComponentDescriptor* NewComponentDescriptor() = 0;
    virtual AAX_Result AddComponent(AAX_IComponentDescriptor* component) = 0;

protected:
    ~AAX_IEffectDescriptor() = default;
};

class AAX_ICollection {
public:
    virtual AAX_IEffectDescriptor* NewDescriptor() = 0;
    virtual AAX_Result AddEffect(const char* identifier, AAX_IEffectDescriptor* effect) = 0;
    virtual AAX_Result SetManufacturerName(const char* name) = 0;
    virtual AAX_Result AddPackageName(const char* name) = 0;
    virtual AAX_Result SetPackageVersion(uint32_t version) = 0;

protected:
    ~AAX_ICollection() = default;
};

struct AAX_CMIDIPacket {
    // In samples from the start of the block.
    uint32_t timestamp;
    // The bytes in use.
    uint32_t length;
    uint8_t data[4];
    bool isImmediate;
};
static_assert(sizeof(AAX_CMIDIPacket) == 16);

struct AAX_CMIDIStream {
    uint32_t count;
    const AAX_CMIDIPacket* packets;
};

// Audio thread.
class AAX_IMIDINode {
public:
    // What came in for this block.
    virtual const AAX_CMIDIStream* GetBuffer() = 0;
    virtual AAX_Result PostPacket(const AAX_CMIDIPacket& packet) = 0;

protected:
    ~AAX_IMIDINode() = default;
};

struct AAX_CLoop {
    bool isEnabled;
    int64_t startTick;
    int64_t endTick;
};
// Bars and beats count from 1.
struct AAX_CBarPosition {
    int32_t bar;
    int32_t beat;
    // Behind the beat.
    int64_t ticks;
};
struct AAX_CTimeCode {
    int32_t frameRate;
    int32_t offset;
};

// The host's time, for the audio thread. What fails leaves the result alone.
class AAX_ITransport {
public:
    // In beats per minute.
    virtual AAX_Result GetTempo(double& tempo) = 0;
    virtual AAX_Result GetMeter(int32_t& numerator, int32_t& denominator) = 0;
    virtual AAX_Result IsPlaying(bool& isPlaying) = 0;
    virtual AAX_Result GetLoop(AAX_CLoop& loop) = 0;
    virtual AAX_Result GetSampleLocation(int64_t& sample) = 0;
    virtual AAX_Result GetTickPosition(int64_t& tick) = 0;
    // The ticks of a quarter note.
    virtual AAX_Result GetTickResolution(int32_t& ticks) = 0;
    virtual AAX_Result GetBarPosition(int64_t sample, AAX_CBarPosition& position) = 0;
    virtual AAX_Result GetTimeCode(AAX_CTimeCode& timeCode) = 0;

protected:
    ~AAX_ITransport() = default;
};

// The host's side of one instance.
class AAX_IController {
public:
    virtual AAX_Result GetInputStemFormat(AAX_StemFormat& format) = 0;
    virtual AAX_Result GetOutputStemFormat(AAX_StemFormat& format) = 0;
    virtual AAX_Result GetSampleRate(double& sampleRate) = 0;
    // Any thread.
    virtual AAX_Result SetSignalLatency(int32_t samples) = 0;
    // The following blocks find a copy of the packet in the data-in port.
    virtual AAX_Result PostPacket(int32_t field, const void* packet, int32_t size) = 0;

protected:
    ~AAX_IController() = default;
};

// Takes what the plug-in itself does with its parameters. Values go from 0 to 1. Any thread.
class AAX_IAutomationDelegate {
public:
    // Around a gesture of the user.
    virtual AAX_Result TouchParameter(const char* identifier) = 0;
    virtual AAX_Result ReleaseParameter(const char* identifier) = 0;
    // The host gives the value back by the parameter's Update, at once or later.
    virtual AAX_Result RequestValue(const char* identifier, double normalized) = 0;
    // What the parameter has now.
    virtual AAX_Result ReportValue(const char* identifier, double normalized) = 0;

protected:
    ~AAX_IAutomationDelegate() = default;
};

enum AAX_EParameterType : int32_t { AAX_Discrete = 0, AAX_Continuous = 1 };

// One parameter that the host automates. Values go from 0 to 1. Any thread.
class AAX_IParameter {
public:
    virtual const char* GetIdentifier() const = 0;
    // The longest name that has at most so many characters, or the shortest one of all.
    virtual const char* GetName(int32_t length) const = 0;
    virtual AAX_EParameterType GetType() const = 0;
    virtual int32_t GetNumberOfSteps() const = 0;
    virtual double GetDefaultValue() const = 0;
    virtual double GetValue() const = 0;
    // Shortened to the room there is, the closing NUL included.
    virtual AAX_Result GetValueText(double normalized, char* text, int32_t size) const = 0;
    virtual AAX_Result GetTextValue(const char* text, double& normalized) const = 0;
    // The new value from the host.
    virtual AAX_Result Update(double normalized) = 0;

protected:
    ~AAX_IParameter() = default;
};

// A stored part of a plug-in's state. The data follows the name directly.
struct AAX_CChunk {
    // Of the whole record.
    int32_t size;
    // These the host fills in.
    int32_t version;
    uint32_t manufacturerID;
    uint32_t productID;
    uint32_t plugInID;
    uint32_t chunkID;
    char name[32];
    char data[4];
};
static_assert(offsetof(AAX_CChunk, data) == 56);

// Types of curves that hosts draw.
constexpr uint32_t AAX_DynamicsCurve = AAX_FourCC("AXdy");
constexpr uint32_t AAX_EQCurve = AAX_FourCC("AXeq");

// One instance. The host's main thread, but for the parameters.
class AAX_IEffectParameters : public ACF_IObject {
public:
    // Once, before all others. The host's objects are there until Uninitialize; the last two may be null.
    virtual AAX_Result Initialize(AAX_IController& controller, AAX_ITransport* transport,
                                  AAX_IAutomationDelegate* automation) = 0;
    // Only Release may follow.
    virtual AAX_Result Uninitialize() = 0;

    virtual int32_t GetParameterCount() const = 0;
    virtual AAX_IParameter* GetParameter(int32_t index) const = 0;
    // After changes of parameters: posts what the audio thread needs of them.
    virtual AAX_Result DispatchPackets() = 0;

    // Rises with each change of something to be saved. Hosts compare chunks only then.
    virtual int32_t GetNumberOfChanges() const = 0;
    virtual AAX_Result GetNumberOfChunks(int32_t& count) const = 0;
    virtual AAX_Result GetChunkIDFromIndex(int32_t index, uint32_t& id) const = 0;
    // The host makes room for the chunk and then has it filled.
    virtual AAX_Result GetChunkSize(uint32_t id, int32_t& size) = 0;
    virtual AAX_Result GetChunk(uint32_t id, AAX_CChunk& chunk) = 0;
    virtual AAX_Result SetChunk(uint32_t id, const AAX_CChunk& chunk) = 0;
    // Whether the chunk holds what the plug-in has now.
    virtual AAX_Result CompareActiveChunk(const AAX_CChunk& chunk, bool& isEqual) = 0;

    virtual AAX_Result GetCurveData(uint32_t type, const float* positions, int32_t count, float* values) = 0;
    // Between the plug-in's own objects.
    virtual AAX_Result GetCustomData(uint32_t id, int32_t size, void* data, int32_t& writtenSize) = 0;

protected:
    ~AAX_IEffectParameters() = default;
};

struct AAX_Point {
    float vertical;
    float horizontal;
};

// What a view of the host is.
enum AAX_EViewType : int32_t { AAX_NSView = 1, AAX_HWND = 3 };

// The place of the plug-in's GUI in a window of the host.
class AAX_IViewContainer {
public:
    virtual AAX_EViewType GetType() = 0;
    virtual void* GetView() = 0;
    virtual AAX_Result SetViewSize(const AAX_Point& size) = 0;

protected:
    ~AAX_IViewContainer() = default;
};

// The GUI of one instance. GUI thread.
class AAX_IEffectGUI : public ACF_IObject {
public:
    // Once, before all others. The instance is there until Release.
    virtual AAX_Result Initialize(AAX_IEffectParameters& parameters) = 0;
    virtual AAX_Result GetViewSize(AAX_Point* size) = 0;
    // Null before the container goes.
    virtual AAX_Result SetViewContainer(AAX_IViewContainer* container) = 0;

protected:
    ~AAX_IEffectGUI() = default;
};

// Describes the module's effects to the host.
class AAX_IDescription : public ACF_IObject {
public:
    virtual AAX_Result Describe(AAX_ICollection& collection) = 0;

protected:
    ~AAX_IDescription() = default;
};

// What a module exports, in the order in which the host calls it. It has classes of which the host makes
// objects; the only one known here is that of AAX_IDescription.
constexpr const char* AAX_DescriptionClass = "AAX_IDescription";
constexpr uint32_t AAX_InterfaceVersion = 1;
extern "C" {
AAX_Result ACFGetSDKVersion(uint32_t* version);
AAX_Result ACFStartup();
AAX_Result ACFRegisterPlugin(int32_t* classCount);
AAX_Result ACFRegisterComponent(int32_t index, const char** classID);
AAX_Result ACFGetClassFactory(const char* classID, AAX_CreateProc* create);
AAX_Result ACFShutdown();
// AAX_Ok once there was a shutdown for each startup and all objects are gone.
AAX_Result ACFCanUnloadNow();
}
