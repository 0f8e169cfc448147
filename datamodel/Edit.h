#pragma once

namespace Brisk::DataModel {

// Sets a value as one gesture, like an edit by the user, so that the plug-in's host and history see it as
// one. The object may be null, also as the result of the edit: a variable that listeners clear is looked at
// again after each step.
template <class Object, class T>
void Edit(const Object& object, const T& value) {
    if (object) object->BeginCapture();
    if (object) object->SetValue(value);
    if (object) object->EndCapture();
}

} // namespace Brisk::DataModel
