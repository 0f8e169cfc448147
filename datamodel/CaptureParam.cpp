#include "datamodel/CaptureParam.h"

namespace Brisk::DataModel::Objects {

CCaptureParam::CCaptureParam() { info_.GetChangeEvent().Connect(infoListener_); }

CCaptureParam::~CCaptureParam() { info_.GetChangeEvent().DisconnectAll(&infoListener_); }

void CCaptureParam::SetValue(double value) {
    TCaptureParam::SetValue(value);
    valueSetEvent_.Notify();
}

void CCaptureParam::OnInfoChanged() { TCaptureParam::SetValue(GetValue()); }

} // namespace Brisk::DataModel::Objects
