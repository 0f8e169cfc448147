#pragma once

#include "core/CharString.h"
#include "core/system/CriticalSection.h"
#include "datamodel/links/MultipleCaptureObjectLink.h"
#include "datamodel/links/ParamMapping.h"
#include "datamodel/links/ParamMuxFunctions.h"
#include "math/FunctionsAggregate.h"

#include <map>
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

// The values that others gave to sources into which a link wrote its own result.
template <class Source, class Value>
class TOwnValues {
public:
    TOwnValues() = default;
    TOwnValues(const TOwnValues&) = delete;
    TOwnValues& operator=(const TOwnValues&) = delete;
    ~TOwnValues() { Clear(); }

    void Clear() {
        while (!values_.empty())
            Forget(*values_.begin()->first);
    }
    void Forget(const Source& source) {
        const auto found = values_.find(&source);
        if (found == values_.end()) return;
        const Core::CAutoLock lock(allLock_);
        all_.erase(&source);
        values_.erase(found);
    }
    // Null when the source still has it.
    const Value* Find(const Source& source) const {
        const auto found = values_.find(&source);
        return found == values_.end() ? nullptr : &found->second;
    }
    // Before a result is written: `read` gives the present value.
    template <class Read>
    void Keep(const Source& source, Read read) {
        if (Find(source)) return;
        const auto kept = values_.emplace(&source, read()).first;
        const Core::CAutoLock lock(allLock_);
        all_.emplace(&source, &kept->second);
    }

    // The same as Find for whatever link wrote into the source.
    static const Value* FindOfAny(const Source& source) {
        const Core::CAutoLock lock(allLock_);
        const auto found = all_.find(&source);
        return found == all_.end() ? nullptr : found->second;
    }

private:
    std::map<const Source*, Value> values_;
    // Links and their objects belong to one thread, but there are several of these.
    static inline System::CCriticalSection allLock_;
    static inline std::map<const Source*, const Value*> all_;
};

using COwnCurves = TOwnValues<IConstCaptureCurve, std::unique_ptr<const Math::IFunction>>;
using COwnStrings = TOwnValues<IConstCaptureString, Core::CCharString>;

// Combines curves point by point, to their sum at first.
class CMultipleCaptureCurveLink : public TMultipleCaptureObjectLink<IConstCaptureCurve, ICaptureCurve> {
public:
    using CCombination = Math::TNFunctionsAggregate<Math::IFunction>;

    CMultipleCaptureCurveLink();

    // Keeps a copy without the functions in it.
    void SetCombination(const CCombination& prototype);

protected:
    void Update(const IConstCaptureCurve* changedSource) override;
    bool IsOwnResult(const IConstCaptureCurve& source) const override;
    void OnSourceSet(const IConstCaptureCurve& source) override { ownValues_.Forget(source); }
    void OnLinkedObjectsCleared() override { ownValues_.Clear(); }

private:
    std::unique_ptr<CCombination> combination_;
    // As it was written last.
    std::unique_ptr<const CCombination> result_;
    COwnCurves ownValues_;
};

// Joins texts in the order of the sources. A source that is also a target gets the joined text, too.
class CMultipleCaptureStringLink : public TMultipleCaptureObjectLink<IConstCaptureString, ICaptureString> {
public:
    // Between each two texts; null stands for nothing.
    void SetSeparator(const char* separator);

protected:
    void Update(const IConstCaptureString* changedSource) override;
    bool IsOwnResult(const IConstCaptureString& source) const override {
        return ownValues_.Find(source) && result_ == source.GetValue();
    }
    void OnSourceSet(const IConstCaptureString& source) override { ownValues_.Forget(source); }
    void OnLinkedObjectsCleared() override { ownValues_.Clear(); }

private:
    Core::CCharString separator_;
    Core::CCharString result_;
    COwnStrings ownValues_;
};

} // namespace Brisk::DataModel::Objects
