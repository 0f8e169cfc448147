#pragma once

#include "core/Holder.h"
#include "datamodel/controls/ParamTextViewer.h"
#include "datamodel/controls/StringViewer.h"
#include "gui/core/Tooltip.h"

// Tooltips that show what an object of the data model holds at that moment. The object outlives them, unless
// the held viewer is connected to another one first.
namespace Brisk::DataModel::GUIWidgets {

template <class Viewer, class Object>
class TSysTooltip : public Core::TRefHolder<Viewer>, public GUI::Widgets::CTooltipBase {
public:
    TSysTooltip(const Object& object, bool balloon)
        : Core::TRefHolder<Viewer>(object), CTooltipBase(this->GetHeld(), balloon) {}
};

using CGUISysParamTooltip = TSysTooltip<Controls::CParamTextViewer, Objects::IConstCaptureParam>;
using CGUISysStringTooltip = TSysTooltip<Controls::CStringViewer, Objects::IConstCaptureString>;

} // namespace Brisk::DataModel::GUIWidgets
