#pragma once

#include "core/CharString.h"
#include "datamodel/links/MultipleCaptureObjectLink.h"
#include "datamodel/links/ParamMapping.h"
#include "datamodel/links/ParamMuxFunctions.h"
#include "math/FunctionsAggregate.h"

#include <memory>

namespace Brisk::DataModel::Objects {

// Combines numbers, the largest one at first. Normalised, it works with the positions in the ranges of the
// parameters; reversed, it writes 1 minus the result.
//
// Sources outside of the trigger range do not set the link off. Values that are written for another reason
// only reach targets outside of it.
class CMultipleCaptureParamLink : public TMultipleCaptureObjectLink<IConstCaptureParam, ICaptureParam>,
                                  public CParamMapping {
public:
    void SetMuxFunction(MuxFunction function);

    // They write nothing. Both bounds belong to the range.
    void SetTriggerMin(double min) { triggerMin_ = min; }
    void SetTriggerMax(double max) { triggerMax_ = max; }
    void SetTriggerMinEnabled(bool enable) { triggerMinEnabled_ = enable; }
    void SetTriggerMaxEnabled(bool enable) { triggerMaxEnabled_ = enable; }

protected:
    void Update(const IConstCaptureParam* changedSource) override;

private:
    void OnMappingChanged() override { Reapply(); }
    double GetPosition(const IConstCaptureParam& param) const;
    bool IsInTriggerRange(const IConstCaptureParam& param) const;
    double ComputeValue() const;

    MuxFunction muxFunction_ = MuxMax;
    double triggerMin_ = 0;
    double triggerMax_ = 0;
    bool triggerMinEnabled_ = false;
    bool triggerMaxEnabled_ = false;
};

// Combines curves point by point, to their sum at first.
class CMultipleCaptureCurveLink : public TMultipleCaptureObjectLink<IConstCaptureCurve, ICaptureCurve> {
public:
    using CCombination = Math::TNFunctionsAggregate<Math::IFunction>;

    CMultipleCaptureCurveLink();

    // Keeps a copy without the functions in it.
    void SetCombination(const CCombination& prototype);

protected:
    void Update(const IConstCaptureCurve* changedSource) override;

private:
    std::unique_ptr<CCombination> combination_;
};

// Joins texts in the order of the sources. A source that is also a target gets the joined text, too.
class CMultipleCaptureStringLink : public TMultipleCaptureObjectLink<IConstCaptureString, ICaptureString> {
public:
    // Between each two texts; null stands for nothing.
    void SetSeparator(const char* separator);

protected:
    void Update(const IConstCaptureString* changedSource) override;

private:
    Core::CCharString separator_;
};

} // namespace Brisk::DataModel::Objects
