#include "datamodel/links/CaptureObjectLink.h"

#include "core/serialization/IncrementalMemDataObject.h"
#include "core/serialization/TypeSerializer.h"
#include "math/Function.h"

namespace Brisk::DataModel::Objects {

bool IsSameCurve(const Math::IFunction& a, const Math::IFunction& b) {
    return Serialization::IsSame(Serialization::CTypeSerializer(&a), Serialization::CTypeSerializer(&b));
}

void CCaptureCurveLink::Update() {
    // Nothing leads back to a source that nobody writes. Many of these are long histories.
    const bool isEditable = dynamic_cast<const ICaptureCurve*>(source_);
    if (isEditable && target_ && IsSameCurve(source_->GetValue(), target_->GetValue())) return;
    TCaptureObjectLink::Update();
}

} // namespace Brisk::DataModel::Objects
