/*
 * Drawing goes down the tree and changes go up it. Draw sets an object's translation around its
 * children too, so they move with it, while a child's event runs OnChildChanged of its parent,
 * which passes it on only while visible.
 */
#include "gui/opengl/3DObject.h"

#include <algorithm>

#include "gui/opengl/OpenGL.h"

namespace Brisk::GUI::OpenGL {

// The parent has to know of an object that goes, too.
void C3DObjectBase::SetVisible(bool visible) {
    if (visible_ == visible) return;
    visible_ = visible;
    // OnChildChanged would keep a change to hidden to itself.
    changeEvent_.Notify();
}

void C3DObjectBase::SetOpacity(float opacity) { SetAndNotify(opacity_, opacity); }

void C3DObjectBase::SetTranslation(float x, float y, float z) {
    translation_[0] = x;
    translation_[1] = y;
    translation_[2] = z;
    changeEvent_.Notify();
}

void C3DObjectBase::Draw() {
    glPushMatrix();
    glTranslatef(translation_[0], translation_[1], translation_[2]);
    DrawContent();
    for (const auto& child : children_)
        if (child->IsVisible()) child->Draw();
    glPopMatrix();
}

void C3DObjectBase::AddChild(I3DObject* child) {
    children_.emplace_back(child);
    child->GetChangeEvent().Connect(changedCommand_);
    changeEvent_.Notify();
}

I3DObject* C3DObjectBase::RemoveChild(I3DObject* child) {
    const auto found = std::find_if(children_.begin(), children_.end(),
                                    [&](const auto& held) { return held.get() == child; });
    if (found == children_.end()) return nullptr;
    // The child may outlive this object and must not call it then.
    child->GetChangeEvent().DisconnectAll(&changedCommand_);
    // Otherwise erase would delete what the caller gets back.
    found->release();
    children_.erase(found);
    changeEvent_.Notify();
    return child;
}

void C3DObjectBase::OnChildChanged() {
    if (visible_) changeEvent_.Notify();
}

} // namespace Brisk::GUI::OpenGL
