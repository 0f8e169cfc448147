#pragma once

#include "core/CharString.h"
#include "math/Function.h"
#include "math/formula/FormulaTree.h"

#include <memory>

// Builders turn the tree of a formula into function objects: every literal, name, call and operator becomes
// one of its own, and each owns its operands. What cannot be built gives null, and so does the whole formula
// then. A builder may build several formulas, one after the other.

// I is what the formula becomes: an IConstant, an IFunction or an IBinaryFunction.
template <class I>
class TLocalFormulaBuilder {
public:
    // Null too when the text is null or no formula, or when memory runs out.
    std::unique_ptr<I> BuildFromFormula(const char* formula);

protected:
    ~TLocalFormulaBuilder() = default;

    std::unique_ptr<I> Build(const Brisk::Math::CFormulaNode& node);
    // Joins the two operands of the node.
    std::unique_ptr<I> BuildOperation(const Brisk::Math::CFormulaNode& node,
                                      std::unique_ptr<Brisk::Math::IBinaryFunction> operation);
    // Applies the function to the only operand of the node.
    std::unique_ptr<I> BuildUnaryFunction(const Brisk::Math::CFormulaNode& node,
                                          std::unique_ptr<Brisk::Math::IFunction> function);

    // A name used as a value. Here only "pi" is known.
    virtual std::unique_ptr<I> BuildParameter(const Brisk::Math::CFormulaNode& node);
    // Calls with one, two and three arguments. Here these are the functions of the library, none of which
    // takes three.
    virtual std::unique_ptr<I> BuildUnaryCall(const Brisk::Math::CFormulaNode& node);
    virtual std::unique_ptr<I> BuildBinaryCall(const Brisk::Math::CFormulaNode& node);
    virtual std::unique_ptr<I> BuildTernaryCall(const Brisk::Math::CFormulaNode& node);

    // The library functions that formulas can call by name, or null.
    static const Brisk::Math::IFunction* FindFunction(const char* name);
    static const Brisk::Math::IBinaryFunction* FindBinaryFunction(const char* name);
};

class CConstantFormulaBuilder : public TLocalFormulaBuilder<Brisk::Math::IConstant> {};

// Formulas of one variable.
class CFunctionFormulaBuilder : public TLocalFormulaBuilder<Brisk::Math::IFunction> {
public:
    explicit CFunctionFormulaBuilder(const char* variableName = "x") : variableName_(variableName) {}

protected:
    std::unique_ptr<Brisk::Math::IFunction> BuildParameter(const Brisk::Math::CFormulaNode& node) override;

private:
    Brisk::Core::CCharString variableName_;
};

// Formulas of two variables.
class CBinaryFunctionFormulaBuilder : public TLocalFormulaBuilder<Brisk::Math::IBinaryFunction> {
public:
    explicit CBinaryFunctionFormulaBuilder(const char* xName = "x", const char* yName = "y")
        : xName_(xName), yName_(yName) {}

protected:
    std::unique_ptr<Brisk::Math::IBinaryFunction>
    BuildParameter(const Brisk::Math::CFormulaNode& node) override;

private:
    Brisk::Core::CCharString xName_;
    Brisk::Core::CCharString yName_;
};
