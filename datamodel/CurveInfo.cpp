/*
 * Describes a function by the infos of its axes and passes each axis change on as a change of the
 * whole. The default function has two sources: a clone taken from another info, which wins, or a
 * constant built on demand from the value axis. Copying cuts the axis connections first and
 * restores them before the single notification.
 */
#include "datamodel/CurveInfo.h"

#include "math/Constant.h"

namespace Brisk::DataModel::Objects {

namespace {

using SCurveAxes = std::array<const IConstParamInfo*, IConstCurveInfo::AxisCount>;
using SSurfaceAxes = std::array<const IConstParamInfo*, IConstSurfaceInfo::AxisCount>;

SCurveAxes GetAxes(const IConstCurveInfo& info) { return {&info.GetXInfo(), &info.GetYInfo()}; }
SSurfaceAxes GetAxes(const IConstSurfaceInfo& info) {
    return {&info.GetXInfo(), &info.GetYInfo(), &info.GetZInfo()};
}

std::unique_ptr<const Math::IFunction> CreateConstant(const IConstCurveInfo&, double value) {
    return std::make_unique<Math::CConstantFunction>(value);
}
std::unique_ptr<const Math::IBinaryFunction> CreateConstant(const IConstSurfaceInfo&, double value) {
    return std::make_unique<Math::CConstantBinaryFunction>(value);
}

} // namespace

template <class InfoI>
TFunctionInfo<InfoI>::TFunctionInfo(const char* name, const char* comment) : name_(name), comment_(comment) {
    ConnectAxes();
}

template <class InfoI>
TFunctionInfo<InfoI>::TFunctionInfo(const InfoI& other) {
    Copy(other);
    ConnectAxes();
}

template <class InfoI>
TFunctionInfo<InfoI>::~TFunctionInfo() {
    // axisListener_ is destroyed before axes_, which is declared earlier, so the connections are
    // cut while both exist.
    DisconnectAxes();
}

template <class InfoI>
const typename InfoI::Function& TFunctionInfo<InfoI>::GetDefaultFunction() const {
    if (copiedDefault_) return *copiedDefault_;
    // The last axis is Y for a curve and Z for a surface: a curve whose Y default is 0.5 yields
    // the constant function 0.5. It is kept until an axis changes, which also ends the life of the
    // reference returned here.
    if (!constantDefault_) constantDefault_ = CreateConstant(*this, axes_.back().GetDefault());
    return *constantDefault_;
}

template <class InfoI>
void TFunctionInfo<InfoI>::CopyFrom(const InfoI& other) {
    // Without this, copying an info onto itself would freeze its constant default into a clone
    // that no longer follows the value axis.
    if (&other == this) return;
    DisconnectAxes();
    Copy(other);
    ConnectAxes();
    changeEvent_.Notify();
}

template <class InfoI>
void TFunctionInfo<InfoI>::SetText(CNullableText& field, const char* text) {
    field.Set(text);
    changeEvent_.Notify();
}

template <class InfoI>
void TFunctionInfo<InfoI>::Copy(const InfoI& other) {
    const auto axes = GetAxes(other);
    for (size_t i = 0; i < axes.size(); ++i)
        axes_[i].CopyFrom(*axes[i]);
    comment_.Set(other.GetComment());
    name_.Set(other.GetName());
    constantDefault_.reset();
    // From here on the clone answers, even where the other info only had a constant; later changes
    // of the value axis leave it as it is.
    copiedDefault_.reset(other.GetDefaultFunction().Clone());
}

template <class InfoI>
void TFunctionInfo<InfoI>::ConnectAxes() {
    for (CParamInfo& axis : axes_)
        axis.GetChangeEvent().Connect(axisListener_);
}

template <class InfoI>
void TFunctionInfo<InfoI>::DisconnectAxes() {
    for (CParamInfo& axis : axes_)
        axis.GetChangeEvent().DisconnectAll(&axisListener_);
}

template <class InfoI>
void TFunctionInfo<InfoI>::OnAxisInfoChanged() {
    constantDefault_.reset();
    changeEvent_.Notify();
}

// The header declares both instantiations extern, so they have to be made here, where the member
// bodies are visible.
template class TFunctionInfo<IConstCurveInfo>;
template class TFunctionInfo<IConstSurfaceInfo>;

} // namespace Brisk::DataModel::Objects
