/*
 * Reduces a run of values to one number. Maximum, minimum and mean go through Fold, the
 * comparisons through IsSequence. Both rewind the iterator themselves, so its position beforehand
 * does not matter, and both leave it moved.
 */
#include "datamodel/links/ParamMuxFunctions.h"

#include <algorithm>
#include <functional>

namespace Brisk::DataModel::Objects {

namespace {

// Joins the values from the first on, and counts them.
template <class Join>
double Fold(IConstParamValueIterator& values, Join join, int& count) {
    count = 0;
    double result = 0;
    for (values.First(); !values.IsEnd(); values.Next()) {
        const double value = values.GetCurrent().GetValue();
        // The first value replaces the initial 0 instead of joining it; otherwise the maximum of
        // -5 and -3 would be 0.
        result = count++ == 0 ? value : join(result, value);
    }
    return result;
}

template <class Join>
double Fold(IConstParamValueIterator& values, Join join) {
    int count;
    return Fold(values, join, count);
}

template <class Compare>
double IsSequence(IConstParamValueIterator& values, Compare compare) {
    values.First();
    if (values.IsEnd()) return 0;
    double previous = values.GetCurrent().GetValue();
    for (values.Next(); !values.IsEnd(); values.Next()) {
        const double value = values.GetCurrent().GetValue();
        // One failing pair settles it: 1, 3, 2 is not increasing because of 3 and 2. NaN fails
        // each comparison used here, so a pair with one gives 0.
        if (!compare(previous, value)) return 0;
        previous = value;
    }
    return 1;
}

} // namespace

double MuxMax(IConstParamValueIterator& values) {
    return Fold(values, [](double a, double b) { return std::max(a, b); });
}

double MuxMin(IConstParamValueIterator& values) {
    return Fold(values, [](double a, double b) { return std::min(a, b); });
}

double MuxMean(IConstParamValueIterator& values) {
    int count;
    const double sum = Fold(values, std::plus<>(), count);
    // Without values the division would be 0 by 0 and give NaN.
    return count ? sum / count : 0;
}

// Negates the combined result, not the inputs: 2 and 5 give -5, while the maximum of -2 and -5
// would be -2.
double MuxNegativeMax(IConstParamValueIterator& values) { return -MuxMax(values); }
double MuxNegativeMin(IConstParamValueIterator& values) { return -MuxMin(values); }
double MuxNegativeMean(IConstParamValueIterator& values) { return -MuxMean(values); }

double MuxIncreasing(IConstParamValueIterator& values) { return IsSequence(values, std::less<>()); }
double MuxNonDecreasing(IConstParamValueIterator& values) { return IsSequence(values, std::less_equal<>()); }
double MuxDecreasing(IConstParamValueIterator& values) { return IsSequence(values, std::greater<>()); }
double MuxNonIncreasing(IConstParamValueIterator& values) {
    return IsSequence(values, std::greater_equal<>());
}
// Compares exactly, without a tolerance: 0.1 + 0.2 and 0.3 count as different.
double MuxEqual(IConstParamValueIterator& values) { return IsSequence(values, std::equal_to<>()); }

} // namespace Brisk::DataModel::Objects
