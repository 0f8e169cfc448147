#pragma once

#include "core/Connect.h"
#include "core/EventProvider.h"

#include <memory>
#include <vector>

// What a 3D view shows is a tree of objects. GUI thread only; Draw needs the context of the view.
namespace Brisk::GUI::OpenGL {

class I3DObject {
public:
    virtual ~I3DObject() = default;

    virtual void SetVisible(bool visible) = 0;
    virtual bool IsVisible() const = 0;
    // From 0 to 1; of this object alone.
    virtual void SetOpacity(float opacity) = 0;
    virtual float GetOpacity() const = 0;
    // In the coordinates of the parent.
    virtual void SetTranslation(float x, float y, float z) = 0;
    // Whoever draws an object asks first whether it is visible.
    virtual void Draw() = 0;
    // Takes over the child.
    virtual void AddChild(I3DObject* child) = 0;
    // The child is now the caller's; null when it was none.
    virtual I3DObject* RemoveChild(I3DObject* child) = 0;
    // A change of the object or of anything that can be seen in it.
    virtual Core::IEventProvider& GetChangeEvent() const = 0;
};

class C3DObjectBase : public virtual I3DObject {
public:
    C3DObjectBase() = default;
    C3DObjectBase(const C3DObjectBase&) = delete;
    C3DObjectBase& operator=(const C3DObjectBase&) = delete;

    void SetVisible(bool visible) override;
    bool IsVisible() const override { return visible_; }
    void SetOpacity(float opacity) override;
    float GetOpacity() const override { return opacity_; }
    void SetTranslation(float x, float y, float z) override;
    void Draw() override;
    void AddChild(I3DObject* child) override;
    I3DObject* RemoveChild(I3DObject* child) override;
    Core::IEventProvider& GetChangeEvent() const override { return changeEvent_; }

    // What the object shows has changed. An object that cannot be seen keeps it to itself.
    void OnChildChanged();

protected:
    // The object without its children.
    virtual void DrawContent() = 0;

    template <class T>
    void SetAndNotify(T& field, T value) {
        if (field == value) return;
        field = value;
        OnChildChanged();
    }

    // Listens to what the object owns. That dies first, so nobody has to disconnect it.
    Core::TCommand<C3DObjectBase> changedCommand_{this, &C3DObjectBase::OnChildChanged};

private:
    float opacity_ = 1;
    bool visible_ = true;
    float translation_[3] = {};
    mutable Core::CEventProvider changeEvent_;
    std::vector<std::unique_ptr<I3DObject>> children_;
};

// A group.
class C3DCompositeObject : public C3DObjectBase {
protected:
    void DrawContent() override {}
};

// Drawn by a command, which is not owned: a script of the skin.
class C3DGLScriptObject : public C3DObjectBase, public virtual Core::IDisconnect {
public:
    explicit C3DGLScriptObject(Core::ICommand* script) : script_(script) {}
    // Forgets the command.
    void Disconnect() override { script_ = nullptr; }

protected:
    void DrawContent() override {
        if (script_) script_->Execute();
    }

private:
    Core::ICommand* script_;
};

} // namespace Brisk::GUI::OpenGL
