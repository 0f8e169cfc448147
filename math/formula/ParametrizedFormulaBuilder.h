#pragma once

#include "math/formula/FormulaBuilder.h"
#include "math/formula/ParametrizedFunction.h"

#include <utility>

template <class I>
struct TPlainFormulaBuilder;
template <>
struct TPlainFormulaBuilder<Brisk::Math::IConstant> {
    using Type = CConstantFormulaBuilder;
};
template <>
struct TPlainFormulaBuilder<Brisk::Math::IFunction> {
    using Type = CFunctionFormulaBuilder;
};
template <>
struct TPlainFormulaBuilder<Brisk::Math::IBinaryFunction> {
    using Type = CBinaryFunctionFormulaBuilder;
};

// Builds formulas in which every name that the plain builder does not know becomes a parameter.
template <class I>
class TParametrizedFunctionFormulaBuilder : TPlainFormulaBuilder<I>::Type {
    using Plain = typename TPlainFormulaBuilder<I>::Type;
    using CNode = Brisk::Math::CFormulaNode;

public:
    // Takes the names of the variables.
    using Plain::Plain;

    std::unique_ptr<Brisk::Math::TIParametrizedFunction<I>> BuildParametrizedFunction(const char* formula) {
        auto parametrized = std::make_unique<TParametrizedFunction<I>>();
        parametrized_ = parametrized.get();
        auto function = this->BuildFromFormula(formula);
        parametrized_ = nullptr;
        if (!function) return nullptr;
        parametrized->SetFunction(std::move(function));
        return parametrized;
    }

private:
    std::unique_ptr<I> BuildParameter(const CNode& node) override {
        if (auto known = Plain::BuildParameter(node)) return known;
        return AddPlaceholder<typename TFormulaObjects<I>::Constant>(node.GetChild(0));
    }
    // A library function whose arguments do not build is not tried again as a parameter: that could not
    // succeed, and nested calls would double the work at each level.
    std::unique_ptr<I> BuildUnaryCall(const CNode& node) override {
        if (this->FindFunction(node.GetText())) return Plain::BuildUnaryCall(node);
        return this->BuildUnaryFunction(node, AddPlaceholder<Brisk::Math::CFunctionProxy>(node));
    }
    std::unique_ptr<I> BuildBinaryCall(const CNode& node) override {
        if (this->FindBinaryFunction(node.GetText())) return Plain::BuildBinaryCall(node);
        return this->BuildOperation(node, AddPlaceholder<Brisk::Math::CBinaryFunctionProxy>(node));
    }

    template <class Placeholder>
    std::unique_ptr<Placeholder> AddPlaceholder(const CNode& name) {
        auto placeholder = std::make_unique<Placeholder>();
        parametrized_->AddPlaceholder(name.GetText(), *placeholder);
        return placeholder;
    }

    TParametrizedFunction<I>* parametrized_ = nullptr;
};

using CParametrizedFunctionFormulaBuilder = TParametrizedFunctionFormulaBuilder<Brisk::Math::IFunction>;
using CParametrizedBinaryFunctionFormulaBuilder =
    TParametrizedFunctionFormulaBuilder<Brisk::Math::IBinaryFunction>;
