#pragma once

#include "audio/midi/MIDICCSetting.h"
#include "gui/layout/TableLayoutCell.h"
#include "plugin-gui/Form.h"

#include <functional>

namespace Brisk::Audio::Plugin {

// What the user can set about the control change that a parameter follows or sends. Learn is no field of the
// setting, but has its place among them.
enum class EMIDICCField { Automation, MIDI, Channel, Number, Learn, Curve, Min, Max };

// The last two need the parameter that the setting is for.
DataModel::Objects::CParamInfo
DescribeMIDICCField(EMIDICCField field, bool isOutput,
                    const DataModel::Objects::IConstParamInfo* param = nullptr);
// With `isShared` it follows the setting, which any thread may change. Null for Learn.
std::unique_ptr<IWrappedParam> WrapMIDICCField(EMIDICCField field, IMIDICCSetting& setting,
                                               const DataModel::Objects::IConstParamInfo& info,
                                               bool isShared = false);

// A table of such settings, one a row, in a form. Its owner makes the rows; both Add functions go on in the
// row that is current.
class CMIDICCTable : public Layout::CTableLayoutCell {
public:
    using ICaptureParam = DataModel::Objects::ICaptureParam;

    CMIDICCTable(CForm& form, bool isOutput)
        : CTableLayoutCell(0, 0, 0, 0, 10, 5), form_(form), isOutput_(isOutput) {}

    void AddHeader(const char* firstLine, const char* secondLine = nullptr, bool isSecondBold = true);
    void AddHeaders();
    // Where there is no parameter for a field, its place stays empty. `added` is called for each control.
    void AddControls(const std::function<ICaptureParam*(EMIDICCField)>& getParam,
                     const std::function<void(const CForm::CControl&)>& added);
    void AddGap();

    // What headers are written in.
    static Graphics::CSharedFont GetBoldFont();

private:
    CForm::CControl AddControl(EMIDICCField field, ICaptureParam& param);

    CForm& form_;
    bool isOutput_;
};

} // namespace Brisk::Audio::Plugin
