/*
 * Gives the host the plug-in's GUI as a VST2 editor: reports its size, opens and closes it, and
 * asks for a new window size when the skin's changes.
 */
#include "wrappers/vst/VSTPlugEditor.h"

#include "core/LateDestruction.h"

namespace BriskExt::VSTPlugin {

VSTPlugEditor::VSTPlugEditor(AudioEffectX& plugin, Brisk::Audio::Plugin::IPluginGUI& gui)
    : AEffEditor(&plugin), gui_(gui), plugin_(plugin) {}

bool VSTPlugEditor::getRect(ERect** rect) {
    const Brisk::Core::CCallFromOutside call;
    // A host may ask for the size before it calls open; the GUI is then opened hidden to have one.
    if (!isOpen_) OpenHidden();
    const Brisk::Core::C2DSize size = gui_.GetSize();
    // A member, as the host reads it through the pointer after the return. The order is top, left,
    // bottom, right.
    rect_ = {0, 0, static_cast<int16_t>(size.height), static_cast<int16_t>(size.width)};
    *rect = &rect_;
    return size.width > 0 && size.height > 0;
}

bool VSTPlugEditor::open(void* parent) {
    const Brisk::Core::CCallFromOutside call;
    AEffEditor::open(parent);
    isOpen_ = gui_.Open(parent);
    if (isOpen_) gui_.Show(true);
    return isOpen_;
}

void VSTPlugEditor::close() {
    gui_.Close();
    AEffEditor::close();
}

void VSTPlugEditor::OnSkinSizeChanged() {
    const Brisk::Core::C2DSize size = gui_.GetSize();
    plugin_.sizeWindow(size.width, size.height);
}

} // namespace BriskExt::VSTPlugin
