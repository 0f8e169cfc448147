/*
 * Maps the interface a formula is built for to its concrete leaf, function call and operator
 * classes, so one builder template serves all three kinds.
 */
#pragma once

#include "math/Combinators.h"
#include "math/Constant.h"
#include "math/FunctionsAggregate.h"

// The function objects that a formula of each kind is made of.
template <class I>
struct TFormulaObjects;

template <>
struct TFormulaObjects<Brisk::Math::IConstant> {
    using Constant = Brisk::Math::CConstant;
    using Composition = Brisk::Math::CConstantComposition;
    using Combination = Brisk::Math::CConstantsCombination;
};

// This composition is a list of functions, which is why Compose has a specialization for it in
// FormulaBuilder.cpp.
template <>
struct TFormulaObjects<Brisk::Math::IFunction> {
    using Constant = Brisk::Math::CConstantFunction;
    using Composition = Brisk::Math::CFunctionsComposition;
    using Combination = Brisk::Math::CFunctionsCombination;
};

template <>
struct TFormulaObjects<Brisk::Math::IBinaryFunction> {
    using Constant = Brisk::Math::CConstantBinaryFunction;
    using Composition = Brisk::Math::CBinaryFunctionComposition;
    using Combination = Brisk::Math::CBinaryFunctionsCombination;
};
