#pragma once

#include "audio/plugin/PluginEditor.h"
#include "hosting/vst/VSTHostParamsAdapter.h"

namespace Brisk::Audio::VSTHost {

// The plug-in's own editor. Its size is asked for with every idle call, until the plug-in shows that it
// reports changes by itself. GUI thread.
class CVSTEditorAdapter : public virtual Plugin::IPluginEditor {
public:
    explicit CVSTEditorAdapter(CVSTEffect effect) : effect_(std::move(effect)) {}
    CVSTEditorAdapter(const CVSTEditorAdapter&) = delete;
    CVSTEditorAdapter& operator=(const CVSTEditorAdapter&) = delete;
    ~CVSTEditorAdapter() override { Close(); }

    Core::C2DSize GetSize() const override { return size_; }
    Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent_; }
    // What plug-ins answer here means nothing. False only for an editor that was closed meanwhile.
    bool Open(void* parent) override;
    void Close() override;
    void Idle() override;

    // What the plug-in tells its host.
    void SetSize(const Core::C2DSize& size);
    void StopPollingSize() { pollsSize_ = false; }

private:
    // The plug-in makes or removes its views, for which some systems want preparations.
    void ChangeViews(int32_t opcode, void* parent) const;
    void ReadSize();

    CVSTEffect effect_;
    bool pollsSize_ = true;
    mutable Core::CEventProvider sizeChangedEvent_;
    Core::C2DSize size_;
    // Null while the editor is closed.
    void* parent_ = nullptr;
};

} // namespace Brisk::Audio::VSTHost
