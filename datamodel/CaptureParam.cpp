/*
 * Sets values through the clamping base class; a changed range re-clamps the current value without
 * notifying valueSetEvent_.
 */
#include "datamodel/CaptureParam.h"

namespace Brisk::DataModel::Objects {

void CCaptureParam::SetValue(double value) {
    TCaptureParam::SetValue(value);
    valueSetEvent_.Notify();
}

void CCaptureParam::OnInfoChanged() { TCaptureParam::SetValue(GetValue()); }

} // namespace Brisk::DataModel::Objects
