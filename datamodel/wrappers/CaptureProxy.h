#pragma once

#include "core/Enable.h"
#include "datamodel/CaptureObject.h"

// Proxies stand on one thread for a capture object that changes on another.
namespace Brisk::DataModel {

class IProxyValueUpdate {
public:
    virtual ~IProxyValueUpdate() = default;
    // Takes over what the source reported, on the proxy's thread.
    virtual void Update() = 0;
    // While disabled, Update leaves the value and a pending change as they are.
    virtual void SetUpdateEnabled(bool enable) = 0;
};

// Const is a read-only capture-object interface, Object its editable one.
template <class Const>
class TIConstCaptureObjectProxy : public virtual Const, public virtual IProxyValueUpdate {};

template <class Const>
class TIConstCaptureObjectTimerProxy : public virtual TIConstCaptureObjectProxy<Const>,
                                       public virtual Core::IRefreshTime {};

template <class Const, class Object>
class TICaptureObjectProxy : public virtual TIConstCaptureObjectProxy<Const>, public virtual Object {};

template <class Const, class Object>
class TICaptureObjectTimerProxy : public virtual TIConstCaptureObjectTimerProxy<Const>,
                                  public virtual TICaptureObjectProxy<Const, Object> {};

} // namespace Brisk::DataModel
