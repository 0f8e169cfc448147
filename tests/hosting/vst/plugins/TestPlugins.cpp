#include "sdk/vst2/AudioEffect.h"
#include "tests/hosting/vst/plugins/TestPlugin.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <stdexcept>

// The plug-ins that the tests host. Each module is built with one of the classes as TEST_PLUGIN.
namespace {

CTestPluginState state;

void Copy(char* to, const char* text) { std::memcpy(to, text, std::strlen(text) + 1); }

class CTestPlugin : public AudioEffectX {
public:
    CTestPlugin(audioMasterCallback host, int32_t programs, int32_t params, int32_t inputs, int32_t outputs)
        : AudioEffectX(host, programs, params) {
        setNumInputs(inputs);
        setNumOutputs(outputs);
        setUniqueID(VstFourCC("Test"));
        state.host = host;
        state.effect = getAeffect();
        state.askedID = callHost(audioMasterCurrentId);
    }

    void open() override {
        state.openingSampleRate = callHost(audioMasterGetSampleRate);
        state.openingBlockSize = callHost(audioMasterGetBlockSize);
    }
    void processReplacing(float**, float** outputs, int32_t frames) override {
        state.blocks.push_back(frames);
        for (int32_t i = 0; i < cEffect.numOutputs; ++i)
            std::fill_n(outputs[i], frames, 0.0f);
    }
    bool setSpeakerArrangement(const VstSpeakerArrangement* input,
                               const VstSpeakerArrangement* output) override {
        state.input = *input;
        state.output = *output;
        return output->numChannels <= cEffect.numOutputs;
    }

protected:
    intptr_t dispatcher(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) override {
        state.requests.push_back({opcode, index, value, opt});
        if (state.onRequest) state.onRequest(opcode);
        return AudioEffectX::dispatcher(opcode, index, value, ptr, opt);
    }
};

class CTestEditor : public AEffEditor {
public:
    using AEffEditor::AEffEditor;
    bool getRect(ERect** rect) override {
        *rect = &rect_;
        return true;
    }

private:
    // Its size grows while it is open.
    void idle() override { ++rect_.right; }

    ERect rect_{10, 20, 310, 420};
};

// Two channels times "Level". The latency is three samples.
class CEffect : public CTestPlugin {
public:
    explicit CEffect(audioMasterCallback host) : CTestPlugin(host, 3, 2, 2, 2) {
        setInitialDelay(3);
        setEditor(std::make_unique<CTestEditor>(this));
    }

    void processReplacing(float** inputs, float** outputs, int32_t frames) override {
        state.blocks.push_back(frames);
        for (int i = 0; i < 2; ++i)
            std::transform(inputs[i], inputs[i] + frames, outputs[i],
                           [this](float sample) { return sample * values_[0]; });
    }
    void setParameter(int32_t index, float value) override { values_[index] = value; }
    float getParameter(int32_t index) override { return values_[index]; }
    void getParameterName(int32_t index, char* text) override { Copy(text, index == 0 ? "Level" : "Tone"); }
    void getParameterLabel(int32_t index, char* text) override { Copy(text, index == 0 ? "%" : ""); }
    void getParameterDisplay(int32_t index, char* text) override {
        if (index == 0) Copy(text, values_[0] == 1 ? "full" : "less");
    }
    bool getProgramNameIndexed(int32_t, int32_t index, char* text) override {
        text[0] = static_cast<char>('A' + index);
        text[1] = 0;
        return true;
    }
    // In an old encoding.
    void getProgramName(char* name) override { Copy(name, "Caf\xE9"); }
    bool getInputProperties(int32_t index, VstPinProperties* properties) override {
        Copy(properties->label, index == 0 ? "Left" : "Right");
        return true;
    }
    bool getEffectName(char* name) override { return Copy(name, "Test Effect"), true; }
    bool getVendorString(char* text) override { return Copy(text, "Vendor"), true; }
    bool getProductString(char* text) override { return Copy(text, "Product"), true; }
    VstPlugCategory getPlugCategory() override { return kPlugCategMastering; }
    int32_t getGetTailSize() override { return 300; }

private:
    std::atomic<float> values_[2] = {1, 0.5f};
};

// Sends each event back an octave higher.
class CInstrument : public CTestPlugin {
public:
    explicit CInstrument(audioMasterCallback host) : CTestPlugin(host, 1, 0, 0, 2) { isSynth(); }

    int32_t processEvents(const VstEvents* events) override {
        for (int32_t i = 0; i < events->numEvents; ++i)
            events_.push_back(*reinterpret_cast<const VstMidiEvent*>(events->events[i]));
        return 1;
    }
    void processReplacing(float** inputs, float** outputs, int32_t frames) override {
        CTestPlugin::processReplacing(inputs, outputs, frames);
        if (const VstTimeInfo* time = getTimeInfo(0)) state.time = *time;
        for (VstMidiEvent& event : events_) {
            event.midiData[1] = static_cast<uint8_t>(event.midiData[1] + 12);
            VstEvents events{1, 0, {reinterpret_cast<VstEvent*>(&event)}};
            sendVstEventsToHost(&events);
        }
        state.events = std::move(events_);
        events_.clear();
    }
    int32_t canDo(const char* text) override { return std::strcmp(text, "receiveVstMidiEvent") == 0; }

private:
    std::vector<VstMidiEvent> events_;
};

// Keeps a text as its state, which each selected program replaces, and bypasses itself.
class CChunk : public CTestPlugin {
public:
    explicit CChunk(audioMasterCallback host) : CTestPlugin(host, 1, 1, 1, 1) {
        setUniqueID(VstFourCC("Chnk"));
        programsAreChunks();
        state.text = "new";
    }
    void setProgram(int32_t) override { state.text = "program"; }
    int32_t getChunk(void** data, bool) override {
        *data = state.text.data();
        return static_cast<int32_t>(state.text.size());
    }
    int32_t setChunk(const void* data, int32_t byteSize, bool isPreset) override {
        state.text.assign(static_cast<const char*>(data), static_cast<size_t>(byteSize));
        state.chunkIsPreset = isPreset;
        return 1;
    }
    int32_t canDo(const char* text) override { return std::strcmp(text, "bypass") == 0; }
};

// Three plug-ins; 0 stands for the shell itself.
class CShell : public CTestPlugin {
public:
    explicit CShell(audioMasterCallback host) : CTestPlugin(host, 0, 0, 2, 2) {
        setUniqueID(static_cast<int32_t>(state.askedID));
    }
    VstPlugCategory getPlugCategory() override {
        return state.askedID == 0 ? kPlugCategShell : kPlugCategRoomFx;
    }

protected:
    intptr_t dispatcher(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) override {
        if (opcode != effShellGetNextPlugin) return CTestPlugin::dispatcher(opcode, index, value, ptr, opt);
        constexpr const char* Names[] = {"First", "Second", "Third"};
        if (listed_ == 3) return 0;
        Copy(static_cast<char*>(ptr), Names[listed_]);
        return 101 + listed_++;
    }

private:
    int32_t listed_ = 0;
};

// Does all that a plug-in must not do.
class CBadPlugin : public CTestPlugin {
public:
    explicit CBadPlugin(audioMasterCallback host) : CTestPlugin(host, 1, 1, 1, 1) {
        programsAreChunks();
        getAeffect()->dispatcher = [](AEffect* effect, int32_t opcode, int32_t, intptr_t, void* ptr,
                                      float) -> intptr_t {
            switch (opcode) {
            case effClose:
                delete static_cast<AudioEffect*>(effect->object);
                return 0;
            case effGetPlugCategory:
                return kPlugCategShell;
            case effShellGetNextPlugin: // without an end
            case effGetEffectName:
                std::memset(ptr, 'x', 256);
                return 1;
            case effGetChunk:
                return -1;
            }
            throw std::runtime_error("nobody catches this");
        };
        getAeffect()->processReplacing = [](AEffect* effect, float**, float** outputs, int32_t) {
            outputs[0][0] = 99;
            effect->numOutputs = 3;
            effect->initialDelay = 0x7fffffff;
            throw 1;
        };
        getAeffect()->getParameter = [](AEffect*, int32_t) -> float { throw 1; };
    }
};

// Changes its mind about how much of everything it has, once it is open.
class CRestless : public CTestPlugin {
public:
    explicit CRestless(audioMasterCallback host) : CTestPlugin(host, 1, 1, 1, 1) {}

    void open() override { SetCounts(-1); }
    // Values choose the number of channels.
    void setParameter(int32_t, float value) override { SetCounts(static_cast<int32_t>(value)); }

private:
    void SetCounts(int32_t count) {
        cEffect.numInputs = cEffect.numOutputs = cEffect.numParams = cEffect.numPrograms = count;
    }
};

// Hands out a record that is none. No host closes it.
class CNoPlugin : public CTestPlugin {
public:
    explicit CNoPlugin(audioMasterCallback host) : CTestPlugin(host, 0, 0, 0, 0) {
        getAeffect()->magic = 0;
        static std::unique_ptr<CNoPlugin> self;
        self.reset(this);
    }
};

} // namespace

AudioEffect* createEffectInstance(audioMasterCallback host) { return new TEST_PLUGIN(host); }

extern "C" CTestPluginState* GetTestPlugin() { return &state; }
