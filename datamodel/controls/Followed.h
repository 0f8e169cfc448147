#pragma once

#include "core/Update.h"
#include "datamodel/CaptureListeners.h"

#include <optional>

// How viewers and controls hold on to the object of the data model that they show.
namespace Brisk::DataModel::Controls {

// The object that a viewer follows: calls one member of the viewer after each change of the value, one at the
// begin and one at the end of each gesture.
template <class Viewer, class Object>
class TFollowed {
public:
    using Method = void (Viewer::*)();

    TFollowed(const Object& object, Viewer* viewer, Method valueChanged, Method gestureBegun,
              Method gestureEnded)
        : object_(&object),
          viewer_(viewer),
          valueChanged_(valueChanged),
          gestureBegun_(gestureBegun),
          gestureEnded_(gestureEnded) {
        Listen();
    }

    const Object& operator*() const { return *object_; }
    const Object* operator->() const { return object_; }

    // What differs between the gestures of the two objects is told, too. Their values are left to the viewer.
    void Set(const Object& object) {
        const bool wasCaptured = object_->IsCaptured();
        object_ = &object;
        Listen();
        if (object.IsCaptured() != wasCaptured) (viewer_->*(wasCaptured ? gestureEnded_ : gestureBegun_))();
    }

private:
    void Listen() { listeners_.emplace(*object_, viewer_, valueChanged_, gestureBegun_, gestureEnded_); }

    const Object* object_;
    Viewer* viewer_;
    Method valueChanged_;
    Method gestureBegun_;
    Method gestureEnded_;
    std::optional<TCaptureListeners<Viewer>> listeners_;
};

// The object that a control edits. A gesture that is open when the control moves to another object or goes is
// ended on the object that it began on, since hosts record automation until they hear the end.
//
// Controls derive from it before their viewer: the viewer has then left the object when the last gesture
// ends, so a control that is being destroyed notifies nobody.
template <class Object>
class TEdited {
protected:
    explicit TEdited(Object& object) : object_(&object) {}
    TEdited(const TEdited&) = delete;
    TEdited& operator=(const TEdited&) = delete;
    ~TEdited() { EndOpenGesture(); }

    Object& GetEdited() const { return *object_; }
    void SetEdited(Object& object) {
        EndOpenGesture();
        object_ = &object;
    }
    void BeginGesture() {
        open_ = true;
        object_->BeginCapture();
    }
    void EndGesture() {
        open_ = false;
        object_->EndCapture();
    }

private:
    void EndOpenGesture() {
        if (open_) EndGesture();
    }

    Object* object_;
    bool open_ = false;
};

// A viewer whose gestures are those of its object. Interface is what it is for its widget.
template <class Interface, class Object>
class TObjectViewer : public virtual Interface, public virtual Core::IUpdate {
public:
    Core::IEventProvider& GetBeginCaptureEvent() const override { return beginCaptureEvent_; }
    Core::IEventProvider& GetEndCaptureEvent() const override { return endCaptureEvent_; }
    bool IsCaptured() const override { return object_->IsCaptured(); }

protected:
    explicit TObjectViewer(const Object& object)
        : object_(object, this, &TObjectViewer::OnValueChanged, &TObjectViewer::OnBeginCapture,
                  &TObjectViewer::OnEndCapture) {}

    const Object& GetObject() const { return *object_; }
    void SetObject(const Object& object) { object_.Set(object); }

private:
    void OnValueChanged() { this->Update(); }
    void OnBeginCapture() { beginCaptureEvent_.Notify(); }
    void OnEndCapture() { endCaptureEvent_.Notify(); }

    mutable Core::CEventProvider beginCaptureEvent_;
    mutable Core::CEventProvider endCaptureEvent_;
    TFollowed<TObjectViewer, Object> object_;
};

// What widgets that only show build on: the viewer Base, which they can connect to another object.
template <class Base, class Object>
class TConstViewer : public Base, public virtual Core::TIConnect<const Object> {
public:
    explicit TConstViewer(const Object& object) : Base(object) {}
    void Connect(const Object& object) override { Base::Connect(object); }
};

} // namespace Brisk::DataModel::Controls
