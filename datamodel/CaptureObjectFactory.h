#pragma once

#include "core/ValueFactory.h"
#include "datamodel/CaptureObject.h"

// Capture objects whose values are shared between threads. They have the events, the info and the capture
// state of a capture object, but hand out copies of the value. Any thread may call them; listeners run on the
// thread that caused the event.
namespace Brisk::DataModel {

template <class T>
class TIConstCaptureValueFactory : public virtual Core::TIConstValueFactory<T>,
                                   public virtual Core::IConstCapture {};

template <class T>
class TICaptureValueFactory : public virtual Core::TIValueFactory<T>,
                              public virtual TIConstCaptureValueFactory<T>,
                              public virtual Core::ICapture {};

template <class T, class InfoI>
class TIConstCaptureObjectFactory : public virtual TIConstCaptureValueFactory<T> {
public:
    virtual const InfoI& GetInfo() const = 0;
};

template <class T, class InfoI>
class TICaptureObjectFactory : public virtual TIConstCaptureObjectFactory<T, InfoI>,
                               public virtual TICaptureValueFactory<T> {};

} // namespace Brisk::DataModel
