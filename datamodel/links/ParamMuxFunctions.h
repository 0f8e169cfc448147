#pragma once

#include "core/Iterator.h"
#include "core/Value.h"

namespace Brisk::DataModel::Objects {

// Combiners make one number of many.
using IConstParamValueIterator = Containers::IConstIterator<Core::TIConstValue<double>>;
using MuxFunction = double (*)(IConstParamValueIterator& values);

// 0 without values.
double MuxMax(IConstParamValueIterator& values);
double MuxMin(IConstParamValueIterator& values);
double MuxMean(IConstParamValueIterator& values);
double MuxNegativeMax(IConstParamValueIterator& values);
double MuxNegativeMin(IConstParamValueIterator& values);
double MuxNegativeMean(IConstParamValueIterator& values);

// 1 when each value and the next compare so, or there is only one; else 0.
double MuxIncreasing(IConstParamValueIterator& values);
double MuxNonDecreasing(IConstParamValueIterator& values);
double MuxDecreasing(IConstParamValueIterator& values);
double MuxNonIncreasing(IConstParamValueIterator& values);
double MuxEqual(IConstParamValueIterator& values);

} // namespace Brisk::DataModel::Objects
