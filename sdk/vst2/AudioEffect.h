#pragma once

#include "sdk/vst2/Interface.h"

#include <atomic>
#include <cstddef>
#include <memory>

// The plug-in's side of VST 2.4 as classes: a plug-in derives from AudioEffectX and replaces what it answers
// itself. Hosts send requests from their GUI thread and process on their audio thread. No exception gets
// through to the host: a request that throws is answered 0, a block that throws is silent.

class AudioEffect;

// The plug-in's window inside the host's. GUI thread.
class AEffEditor {
public:
    explicit AEffEditor(AudioEffect* effect) : effect_(effect) {}
    AEffEditor(const AEffEditor&) = delete;
    AEffEditor& operator=(const AEffEditor&) = delete;
    virtual ~AEffEditor() = default;

    AudioEffect* getEffect() const { return effect_; }
    // Points the host at a rectangle that stays the editor's.
    virtual bool getRect(ERect** rect) = 0;
    // The parent is a native view or window.
    virtual bool open(void* parent) {
        systemWindow = parent;
        return true;
    }
    virtual void close() { systemWindow = nullptr; }
    virtual bool isOpen() const { return systemWindow != nullptr; }
    virtual void idle() {}
    // True when the key was used.
    virtual bool onKeyDown(int32_t character, int32_t virtualKey, int32_t modifiers) { return false; }
    virtual bool onKeyUp(int32_t character, int32_t virtualKey, int32_t modifiers) { return false; }
    virtual bool setKnobMode(int32_t mode) { return false; }

protected:
    void* systemWindow = nullptr;

private:
    AudioEffect* effect_;
};

// Owns the record that the host works with. The host ends the plug-in's life.
class AudioEffect {
public:
    AudioEffect(audioMasterCallback host, int32_t numPrograms, int32_t numParams);
    AudioEffect(const AudioEffect&) = delete;
    AudioEffect& operator=(const AudioEffect&) = delete;
    virtual ~AudioEffect() = default;

    AEffect* getAeffect() { return &cEffect; }

    // Once each, right after the construction and before the destruction.
    virtual void open() {}
    virtual void close() {}
    // Destroys the plug-in; the host has let go of it.
    virtual void end() { delete this; }
    // Around processing.
    virtual void resume() {}
    virtual void suspend() {}
    virtual void setSampleRate(float rate) { sampleRate = rate; }
    virtual void setBlockSize(int32_t frames) { blockSize = frames; }
    // Audio thread.
    virtual void processReplacing(float** inputs, float** outputs, int32_t frames) = 0;

    // Any thread. The value is from 0 to 1.
    virtual void setParameter(int32_t index, float value) {}
    virtual float getParameter(int32_t index) { return 0; }
    // Tells the host, too.
    virtual void setParameterAutomated(int32_t index, float value);
    // Texts have room for 24 characters, the closing NUL included.
    virtual void getParameterName(int32_t index, char* text) { *text = 0; }
    virtual void getParameterLabel(int32_t index, char* text) { *text = 0; }
    virtual void getParameterDisplay(int32_t index, char* text) { *text = 0; }

    virtual void setProgram(int32_t program) { curProgram = program; }
    virtual int32_t getProgram() { return curProgram; }
    virtual void setProgramName(const char* name) {}
    virtual void getProgramName(char* name) { *name = 0; }
    // The data stay the plug-in's until it is asked again.
    virtual int32_t getChunk(void** data, bool isPreset) { return 0; }
    // Not 0 when the plug-in took it.
    virtual int32_t setChunk(const void* data, int32_t byteSize, bool isPreset) { return 0; }

    float getSampleRate() const { return sampleRate; }
    int32_t getBlockSize() const { return blockSize; }

    // For the creator, before the host gets the record.
    void setUniqueID(int32_t id) { cEffect.uniqueID = id; }
    void setEditor(std::unique_ptr<AEffEditor> newEditor);

protected:
    void setNumInputs(int32_t count) { cEffect.numInputs = count; }
    void setNumOutputs(int32_t count) { cEffect.numOutputs = count; }
    void setInitialDelay(int32_t frames) { cEffect.initialDelay = frames; }
    void canProcessReplacing() { cEffect.flags |= effFlagsCanReplacing; }
    void programsAreChunks() { cEffect.flags |= effFlagsProgramChunks; }
    void isSynth() { cEffect.flags |= effFlagsIsSynth; }

    virtual intptr_t dispatcher(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt);
    // 0 after cutOffHost.
    intptr_t callHost(int32_t opcode, int32_t index = 0, intptr_t value = 0, void* ptr = nullptr,
                      float opt = 0);
    void cutOffHost() { host_ = nullptr; }

    AEffect cEffect{};
    // Null for a plug-in without one.
    std::unique_ptr<AEffEditor> editor;
    float sampleRate = 44100;
    int32_t blockSize = 1024;
    int32_t curProgram = 0;

private:
    static AudioEffect& Get(AEffect* effect) { return *static_cast<AudioEffect*>(effect->object); }
    static intptr_t Dispatch(AEffect* effect, int32_t opcode, int32_t index, intptr_t value, void* ptr,
                             float opt) noexcept;
    static void Process(AEffect* effect, float** inputs, float** outputs, int32_t frames) noexcept;
    static void SetParameter(AEffect* effect, int32_t index, float value) noexcept;
    static float GetParameter(AEffect* effect, int32_t index) noexcept;

    std::atomic<audioMasterCallback> host_;
};

// Adds events, layouts and what a plug-in says about itself.
class AudioEffectX : public AudioEffect {
public:
    using AudioEffect::AudioEffect;

    // Asks the host for events when the plug-in takes them.
    void resume() override;

    virtual bool canParameterBeAutomated(int32_t index) { return true; }
    virtual bool getProgramNameIndexed(int32_t category, int32_t index, char* text) { return false; }

    // Audio thread: what is to happen in the next block. The events are the host's.
    virtual int32_t processEvents(const VstEvents* events) { return 0; }
    virtual int32_t getNumMidiInputChannels() { return 0; }
    virtual int32_t getNumMidiOutputChannels() { return 0; }

    virtual bool getInputProperties(int32_t index, VstPinProperties* properties) { return false; }
    virtual bool getOutputProperties(int32_t index, VstPinProperties* properties) { return false; }
    // False when the plug-in cannot do so; the host then leaves it at what it had.
    virtual bool setSpeakerArrangement(const VstSpeakerArrangement* input,
                                       const VstSpeakerArrangement* output) {
        return false;
    }
    virtual bool setBypass(bool onOff) { return false; }
    // In samples; 0 when the plug-in does not say, 1 for none.
    virtual int32_t getGetTailSize() { return 0; }

    // Texts of 32, 64 and 64 characters.
    virtual bool getEffectName(char* name) { return false; }
    virtual bool getVendorString(char* text) { return false; }
    virtual bool getProductString(char* text) { return false; }
    virtual int32_t getVendorVersion() { return 0; }
    virtual VstPlugCategory getPlugCategory();
    // 1 for what the plug-in can do.
    virtual int32_t canDo(const char* text) { return 0; }

    // Requests to the host.
    void beginEdit(int32_t index) { callHost(audioMasterBeginEdit, index); }
    void endEdit(int32_t index) { callHost(audioMasterEndEdit, index); }
    // Null when the host has no time to give. The record is valid during the block.
    const VstTimeInfo* getTimeInfo(int32_t wantedFields);
    VstProcessLevels getCurrentProcessLevel() {
        return static_cast<VstProcessLevels>(callHost(audioMasterGetCurrentProcessLevel));
    }
    bool sizeWindow(int32_t width, int32_t height) {
        return callHost(audioMasterSizeWindow, width, height) != 0;
    }

protected:
    // Channel counts or latency changed.
    bool ioChanged() { return callHost(audioMasterIOChanged) != 0; }
    // Something to save changed that is no parameter.
    bool updateDisplay() { return callHost(audioMasterUpdateDisplay) != 0; }
    int32_t canHostDo(const char* text);
    bool sendVstEventsToHost(VstEvents* events) {
        return callHost(audioMasterProcessEvents, 0, 0, events) == 1;
    }

    intptr_t dispatcher(int32_t opcode, int32_t index, intptr_t value, void* ptr, float opt) override;
};

// What the module's entry point asks the plug-in for: a new instance, which becomes the host's; null to
// refuse.
AudioEffect* createEffectInstance(audioMasterCallback host);
