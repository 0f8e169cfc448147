#pragma once

#include "audio/plugin/PluginEditor.h"
#include "core/EventProvider.h"
#include "platform/macos/gui/core/ObjectiveC.h"

#include <AudioUnit/AudioUnit.h>

namespace Brisk::Audio::AUHost {

// A unit's own view, made by a class in a bundle that the unit names. Each Open makes a new one. Its size is
// looked at with every idle call. GUI thread.
class CAUEditorAdapter : public virtual Plugin::IPluginEditor {
public:
    // Whether the unit names a view; whether there is one shows when it is opened.
    static bool HasCocoaView(AudioUnit unit);

    explicit CAUEditorAdapter(AudioUnit unit) : unit_(unit) {}
    CAUEditorAdapter(const CAUEditorAdapter&) = delete;
    CAUEditorAdapter& operator=(const CAUEditorAdapter&) = delete;
    ~CAUEditorAdapter() override { Close(); }

    Core::C2DSize GetSize() const override { return size_; }
    Core::IEventProvider& GetSizeChangedEvent() const override { return sizeChangedEvent_; }
    // The parent is an NSView.
    bool Open(void* parent) override;
    void Close() override;
    void Idle() override;

private:
    id MakeView() const;
    void SetSize(const Core::C2DSize& size);

    const AudioUnit unit_;
    mutable Core::CEventProvider sizeChangedEvent_;
    Core::C2DSize size_;
    // While the editor is open or opens.
    id parent_ = nullptr;
    GUI::Private::CRetained view_;
};

} // namespace Brisk::Audio::AUHost
