/*
 * Defines the fields of a controller setting for the user: their ranges, their access to the
 * setting, the control that edits each, and their order in a table. `Columns` is the one place for
 * that order. AddHeaders and AddControls walk it with the same test, so headers and controls stay
 * aligned for inputs and outputs. A caller describes a field, wraps it with that description, and
 * hands the resulting parameter to AddControls through a callback.
 */
#include "plugin-gui/MIDICCTable.h"

#include <algorithm>
#include <optional>

namespace Brisk::Audio::Plugin {

using DataModel::Objects::CParamInfo;
using DataModel::Objects::EParamType;
using DataModel::Objects::IConstParamInfo;
using Layout::ELayoutType;

namespace {

constexpr Core::C2DSize NumberSize(30, 20);

// A column may have a field but no header text, as Learn does: its header is a gap, while its rows
// hold a control.
struct CColumn {
    // Without one the column is a gap.
    std::optional<EMIDICCField> field;
    const char* firstLine = nullptr;
    const char* secondLine = nullptr;
    // The second line tells the range.
    bool isRange = false;
};

// The order here is the order on screen. The two empty entries are plain gaps, so outputs have 10
// columns and inputs, without Automation, have 9.
constexpr CColumn Columns[] = {
    {EMIDICCField::Automation, "Enable", "Autom."},
    {EMIDICCField::MIDI, "Enable", "MIDI"},
    {EMIDICCField::Channel, "Channel", "(0-16)", true},
    {EMIDICCField::Number, "CC", "(0-127)", true},
    {EMIDICCField::Learn},
    {},
    {},
    {EMIDICCField::Curve, "Control", "Response"},
    {EMIDICCField::Min, "Control", "Min"},
    {EMIDICCField::Max, "Control", "Max"},
};

// Only outputs can be left out of the host's automation.
bool IsThere(const CColumn& column, bool isOutput) {
    // An empty optional is unequal to any field, so gap columns are there in both directions.
    return isOutput || column.field != EMIDICCField::Automation;
}

// Inputs are made what the controller says; outputs make the controller, so the same curve bends the other
// way.
std::vector<const char*> GetCurveNames(bool isOutput) {
    using namespace DataModel::Objects;
    // Only the names are turned round, not the values: if the curves are A, B and C, an output
    // shows C for value 0 and A for value 2. This needs each curve and its opposite to stand
    // equally far from the two ends of the enumeration.
    std::vector<const char*> names;
    for (int i = 0; i < ParamValueCurveCount; ++i)
        names.push_back(GetParamValueCurveNames(static_cast<EParamValueCurve>(i))->displayName);
    if (isOutput) std::reverse(names.begin(), names.end());
    return names;
}

// Keeps the range and everything else of the parameter and replaces only the default. For a range
// of -12 to 12, the lower limit defaults to -12 and the upper to 12, which together span the full
// range.
CParamInfo DescribeLimit(const IConstParamInfo& param, double defaultValue) {
    CParamInfo info(param);
    info.SetDefault(defaultValue);
    return info;
}

} // namespace

// `param` is dereferenced for Min and Max alone, so null is fine for the other fields.
CParamInfo DescribeMIDICCField(EMIDICCField field, bool isOutput, const IConstParamInfo* param) {
    // Messages are sent on one channel, but may be taken from all.
    const int firstChannel = isOutput ? 1 : 0;
    switch (field) {
    case EMIDICCField::Channel:
        // The lowest channel is also the default: inputs get 0 to 16 starting at 0, outputs 1 to
        // 16 starting at 1.
        return MakeParamInfo(EParamType::Integer, firstChannel, 16, firstChannel);
    case EMIDICCField::Number:
        return MakeParamInfo(EParamType::Integer, 0, 127, 65);
    case EMIDICCField::Curve:
        // The value is the enumerator as an integer, so the highest is one less than the count:
        // with 5 curves, 0 to 4.
        return MakeParamInfo(EParamType::Integer, 0, DataModel::Objects::ParamValueCurveCount - 1,
                             static_cast<int>(DataModel::Objects::EParamValueCurve::Linear));
    case EMIDICCField::Min:
        return DescribeLimit(*param, param->GetMin());
    case EMIDICCField::Max:
        return DescribeLimit(*param, param->GetMax());
    default:
        return MakeSwitchInfo();
    }
}

std::unique_ptr<IWrappedParam> WrapMIDICCField(EMIDICCField field, IMIDICCSetting& setting,
                                               const IConstParamInfo& info, bool isShared) {
    using I = IMIDICCSetting;
    // Generic because the types of getter and setter differ from field to field. Only the shared
    // form is also given the change event of the setting, by which it learns of changes made
    // elsewhere.
    const auto wrap = [&](auto getter, auto setter) {
        return isShared ? WrapParam<System::CMTEventProvider>(setting, getter, setter, info,
                                                              &setting.GetChangeEvent())
                        : WrapParam(setting, getter, setter, info);
    };
    switch (field) {
    case EMIDICCField::Automation:
        return wrap(&I::IsAutomationEnabled, &I::SetAutomationEnabled);
    case EMIDICCField::MIDI:
        return wrap(&I::IsMIDIEnabled, &I::SetMIDIEnabled);
    case EMIDICCField::Channel:
        return wrap(&I::GetChannel, &I::SetChannel);
    case EMIDICCField::Number:
        return wrap(&I::GetNumber, &I::SetNumber);
    case EMIDICCField::Curve:
        return wrap(&I::GetCurve, &I::SetCurve);
    case EMIDICCField::Min:
        return wrap(&I::GetMin, &I::SetMin);
    case EMIDICCField::Max:
        return wrap(&I::GetMax, &I::SetMax);
    case EMIDICCField::Learn:
        // The setting stores nothing for Learn, so the result is null and callers have to supply a
        // parameter of their own.
        break;
    }
    return nullptr;
}

Graphics::CSharedFont CMIDICCTable::GetBoldFont() {
    Graphics::CSharedFont font = CForm::GetFont();
    font.SetWeight(700);
    return font;
}

void CMIDICCTable::AddGap() {
    // An empty cell still takes up a column, so what follows in the row stays under its header.
    InsertCell(new Layout::CGroupLayoutCell(0, 0, 0, 0, 0, ELayoutType::Vertical), {}, 1);
}

void CMIDICCTable::AddHeader(const char* firstLine, const char* secondLine, bool isSecondBold) {
    auto* const lines = new Layout::CGroupLayoutCell(0, 0, 0, 0, 0, ELayoutType::Vertical);
    lines->InsertCell(form_.AddText(firstLine, GetBoldFont()), {}, 1);
    if (secondLine)
        lines->InsertCell(form_.AddText(secondLine, isSecondBold ? GetBoldFont() : CForm::GetFont()), {}, 1);
    // Keeps a header of one line level with the first line of those that have two.
    InsertCell(lines, {}, 1)->SetVAlign(Core::Align::EVAlign::Top);
}

void CMIDICCTable::AddHeaders() {
    for (const CColumn& column : Columns) {
        if (!IsThere(column, isOutput_)) continue;
        // The text in `Columns` is for inputs. This keeps the header in line with the range that
        // DescribeMIDICCField gives the channel of an output.
        const bool isSentChannel = isOutput_ && column.field == EMIDICCField::Channel;
        if (column.firstLine)
            AddHeader(column.firstLine, isSentChannel ? "(1-16)" : column.secondLine, !column.isRange);
        else
            AddGap();
    }
}

void CMIDICCTable::AddControls(const std::function<ICaptureParam*(EMIDICCField)>& getParam,
                               const std::function<void(const CForm::CControl&)>& added) {
    for (const CColumn& column : Columns) {
        if (!IsThere(column, isOutput_)) continue;
        // The callback is not asked about gap columns, and may return null for a field that has no
        // parameter. Both cases give an empty cell, for which `added` is not called.
        ICaptureParam* const param = column.field ? getParam(*column.field) : nullptr;
        if (!param) {
            AddGap();
            continue;
        }
        const CForm::CControl control = AddControl(*column.field, *param);
        InsertCell(control.cell, {}, 1);
        added(control);
    }
}

CForm::CControl CMIDICCTable::AddControl(EMIDICCField field, ICaptureParam& param) {
    switch (field) {
    case EMIDICCField::Channel:
    case EMIDICCField::Number:
        return form_.AddNumberField(param, NumberSize);
    case EMIDICCField::Learn:
        return form_.AddSwitch(param, "Learn");
    case EMIDICCField::Curve:
        return form_.AddList(param, GetCurveNames(isOutput_));
    case EMIDICCField::Min:
    case EMIDICCField::Max:
        return form_.AddValue(param);
    // Left for Automation and MIDI, which are plain switches.
    default:
        return form_.AddCheckBox(param);
    }
}

} // namespace Brisk::Audio::Plugin
