#pragma once

#include "core/DynamicVector.h"
#include "core/containers/Vector.h"

#include <vector>

// Parameter values by the index of the parameter. One thread at a time.
namespace Brisk::Audio::DSP {

using IConstParamsValues = Containers::IConstValueVector<double>;
using IParamsValues = Containers::IValueVector<double>;

// A fixed number of values. Other indices read as 0 and take nothing.
class CParamsValues : public virtual IParamsValues {
public:
    // Zeros when no values are given.
    explicit CParamsValues(int32_t count = 0, const double* values = nullptr);
    explicit CParamsValues(const IConstParamsValues& other);
    CParamsValues(const CParamsValues&) = default;
    CParamsValues& operator=(const CParamsValues&) = default;

    int32_t GetCount() const override { return static_cast<int32_t>(values_.size()); }
    double GetValue(int32_t index) const override { return Has(index) ? values_[ToSize(index)] : 0.0; }
    void SetValue(int32_t index, double value) override {
        if (Has(index)) values_[ToSize(index)] = value;
    }

private:
    static size_t ToSize(int32_t index) { return static_cast<size_t>(index); }
    bool Has(int32_t index) const { return index >= 0 && index < GetCount(); }

    std::vector<double> values_;
};

// A number of values that the owner changes. Indices are not checked.
class CDynamicParamsValues : public virtual IParamsValues {
public:
    // Keeps the values that fit; new ones are 0. Allocates only beyond the greatest count so far.
    void SetCount(int32_t count);

    int32_t GetCount() const override { return values_.GetSize(); }
    double GetValue(int32_t index) const override { return values_[index]; }
    void SetValue(int32_t index, double value) override { values_[index] = value; }

private:
    Core::TDynamicVector<double, Core::CStepGrowthStrategy> values_;
};

} // namespace Brisk::Audio::DSP
