/*
 * Parses a formula text and builds function objects from its tree in a recursion that starts at
 * the root. Build chooses by the type of the node: operators and library calls go to
 * BuildOperation or BuildUnaryFunction, which build the operands through Build again and join them
 * with a copy of a library function, while literals and names become leaves. A null from a deeper
 * level is passed up, and the unique_ptrs destroy what was already built. Derived builders change
 * what names and calls mean by overriding the virtual methods.
 */
#include "math/formula/FormulaBuilder.h"

#include "math/formula/FormulaObjects.h"

#include <cstring>
#include <exception>
#include <utility>

using namespace Brisk::Math;

namespace {

// Holds a getter instead of an object, so the tables can be constexpr and a library object is
// fetched only when its name matches.
template <class I>
struct TNamed {
    const char* name;
    const I& (*get)();
};

constexpr TNamed<IFunction> Functions[] = {
    {"exp", &FunctionsLibrary::GetExp},   {"log", &FunctionsLibrary::GetLog},
    {"cosh", &FunctionsLibrary::GetCosh}, {"sinh", &FunctionsLibrary::GetSinh},
    {"tanh", &FunctionsLibrary::GetTanh}, {"sqrt", &FunctionsLibrary::GetSquareRoot},
    {"cos", &FunctionsLibrary::GetCos},   {"sin", &FunctionsLibrary::GetSin},
    {"tan", &FunctionsLibrary::GetTan},   {"floor", &FunctionsLibrary::GetFloor},
    {"ceil", &FunctionsLibrary::GetCeil}, {"round", &FunctionsLibrary::GetRound},
    {"abs", &FunctionsLibrary::GetAbs},
};

constexpr TNamed<IBinaryFunction> BinaryFunctions[] = {
    {"min", &FunctionsLibrary::GetMin},
    {"max", &FunctionsLibrary::GetMax},
};

// In the order of the nodes from Or to Pow.
constexpr const IBinaryFunction& (*Operators[])() = {
    &FunctionsLibrary::GetOr,          &FunctionsLibrary::GetAnd,
    &FunctionsLibrary::GetEquality,    &FunctionsLibrary::GetNotEqual,
    &FunctionsLibrary::GetLowerThan,   &FunctionsLibrary::GetLowerThanEqual,
    &FunctionsLibrary::GetGreaterThan, &FunctionsLibrary::GetGreaterThanEqual,
    &FunctionsLibrary::GetSum,         &FunctionsLibrary::GetDifference,
    &FunctionsLibrary::GetProduct,     &FunctionsLibrary::GetDivision,
    &FunctionsLibrary::GetModulo,      &FunctionsLibrary::GetPower,
};

// Names must match exactly, so "Sin" finds nothing. The result is the library's shared object and
// has to be copied before it goes into a formula.
template <class I, size_t Count>
const I* Find(const TNamed<I> (&table)[Count], const char* name) {
    for (const TNamed<I>& entry : table)
        if (std::strcmp(entry.name, name) == 0) return &entry.get();
    return nullptr;
}

// Formula objects destroy their operands, so a shared library object may enter a formula only as a
// clone.
template <class I>
std::unique_ptr<I> Copy(const I& shared) {
    return std::unique_ptr<I>(shared.Clone());
}

// A new object that owns its operands. They are let go only once it is there to destroy them.
template <class C, class... Operands>
std::unique_ptr<C> MakeOwning(std::unique_ptr<Operands>... operands) {
    auto object = std::make_unique<C>(operands.get()..., 1);
    (operands.release(), ...);
    return object;
}

template <class C, class I>
std::unique_ptr<I> Compose(std::unique_ptr<IFunction> function, std::unique_ptr<I> argument) {
    return MakeOwning<C>(std::move(function), std::move(argument));
}

// Functions of one argument are composed as a list, the argument first.
template <>
std::unique_ptr<IFunction> Compose<CFunctionsComposition>(std::unique_ptr<IFunction> function,
                                                          std::unique_ptr<IFunction> argument) {
    auto composition = std::make_unique<CFunctionsComposition>(2, 1);
    // In sin(x + 1), entry 0 is the sum and entry 1 the sine.
    composition->SetFunction(0, argument.release());
    composition->SetFunction(1, function.release());
    return composition;
}

} // namespace

template <class I>
std::unique_ptr<I> TLocalFormulaBuilder<I>::BuildFromFormula(const char* formula) {
    try {
        // The nodes point into the tree, so it has to live until Build is done. IsValid comes
        // first because a null or overlong text leaves no root to ask for, and because its depth
        // limit also bounds the recursion of Build.
        const CFormulaTree tree(formula);
        return tree.IsValid() ? Build(tree.GetRoot()) : nullptr;
    } catch (const std::exception&) {
        return nullptr;
    }
}

template <class I>
std::unique_ptr<I> TLocalFormulaBuilder<I>::Build(const CFormulaNode& node) {
    using Constant = typename TFormulaObjects<I>::Constant;

    const EFormulaNode type = node.GetType();
    if (type >= EFormulaNode::Or && type <= EFormulaNode::Pow) {
        // Enum and table both run from Or to Pow, so the distance from Or is the index: Plus is 15
        // and Or is 7, which gives 8, the entry of GetSum. A new operator needs the same place in
        // both.
        const int index = static_cast<int>(type) - static_cast<int>(EFormulaNode::Or);
        return BuildOperation(node, Copy(Operators[index]()));
    }
    switch (type) {
    case EFormulaNode::Param:
        return BuildParameter(node);
    case EFormulaNode::Negate:
        return BuildUnaryFunction(node, Copy(FunctionsLibrary::GetNegate()));
    case EFormulaNode::Not:
        return BuildUnaryFunction(node, Copy(FunctionsLibrary::GetNot()));
    case EFormulaNode::Boolean:
        return std::make_unique<Constant>(std::strcmp(node.GetText(), "true") == 0 ? 1.0 : 0.0);
    case EFormulaNode::Integer:
    case EFormulaNode::Float: {
        double value = 0;
        if (Brisk::Core::CCharString::ParseDouble(node.GetText(), &value) == 0) return nullptr;
        return std::make_unique<Constant>(value);
    }
    case EFormulaNode::Ident:
        // The number of arguments decides where a name is looked up: min(1, 2) is found among the
        // binary functions, min(1) is missing among the unary ones. No arguments, or more than
        // three, give null.
        switch (node.GetChildCount()) {
        case 1:
            return BuildUnaryCall(node);
        case 2:
            return BuildBinaryCall(node);
        case 3:
            return BuildTernaryCall(node);
        default:
            return nullptr;
        }
    default:
        return nullptr; // strings and dates are read, but mean nothing
    }
}

template <class I>
std::unique_ptr<I> TLocalFormulaBuilder<I>::BuildOperation(const CFormulaNode& node,
                                                           std::unique_ptr<IBinaryFunction> operation) {
    auto left = Build(node.GetChild(0));
    if (!left) return nullptr;
    auto right = Build(node.GetChild(1));
    if (!right) return nullptr;
    // The operation itself goes into the result, not a copy of it: the parametrized builder may
    // already have recorded its address as a placeholder. The same holds for the function in
    // BuildUnaryFunction.
    return MakeOwning<typename TFormulaObjects<I>::Combination>(std::move(left), std::move(right),
                                                                std::move(operation));
}

template <class I>
std::unique_ptr<I> TLocalFormulaBuilder<I>::BuildUnaryFunction(const CFormulaNode& node,
                                                               std::unique_ptr<IFunction> function) {
    auto argument = Build(node.GetChild(0));
    if (!argument) return nullptr;
    return Compose<typename TFormulaObjects<I>::Composition>(std::move(function), std::move(argument));
}

template <class I>
std::unique_ptr<I> TLocalFormulaBuilder<I>::BuildParameter(const CFormulaNode& node) {
    // The name is the text of the child, not of the Param node. Null is not yet a refusal: the
    // overrides call this first and then try their own names.
    if (std::strcmp(node.GetChild(0).GetText(), "pi") != 0) return nullptr;
    return std::make_unique<typename TFormulaObjects<I>::Constant>(3.141592653589793);
}

template <class I>
std::unique_ptr<I> TLocalFormulaBuilder<I>::BuildUnaryCall(const CFormulaNode& node) {
    const IFunction* const function = FindFunction(node.GetText());
    return function ? BuildUnaryFunction(node, Copy(*function)) : nullptr;
}

template <class I>
std::unique_ptr<I> TLocalFormulaBuilder<I>::BuildBinaryCall(const CFormulaNode& node) {
    const IBinaryFunction* const function = FindBinaryFunction(node.GetText());
    return function ? BuildOperation(node, Copy(*function)) : nullptr;
}

template <class I>
std::unique_ptr<I> TLocalFormulaBuilder<I>::BuildTernaryCall(const CFormulaNode&) {
    return nullptr;
}

template <class I>
const IFunction* TLocalFormulaBuilder<I>::FindFunction(const char* name) {
    return Find(Functions, name);
}

template <class I>
const IBinaryFunction* TLocalFormulaBuilder<I>::FindBinaryFunction(const char* name) {
    return Find(BinaryFunctions, name);
}

// The member templates are defined in this source, so each kind of result has to be instantiated
// here for other sources to link. It also needs its own TFormulaObjects specialization.
template class TLocalFormulaBuilder<IConstant>;
template class TLocalFormulaBuilder<IFunction>;
template class TLocalFormulaBuilder<IBinaryFunction>;

std::unique_ptr<IFunction> CFunctionFormulaBuilder::BuildParameter(const CFormulaNode& node) {
    // Known constants come first, so a variable named "pi" is never reached.
    if (auto value = TLocalFormulaBuilder::BuildParameter(node)) return value;
    if (variableName_ == node.GetChild(0).GetText()) return Copy(FunctionsLibrary::GetIdentity());
    return nullptr;
}

std::unique_ptr<IBinaryFunction> CBinaryFunctionFormulaBuilder::BuildParameter(const CFormulaNode& node) {
    if (auto value = TLocalFormulaBuilder::BuildParameter(node)) return value;
    const char* const name = node.GetChild(0).GetText();
    // When both variables have the same name, x wins.
    if (xName_ == name) return Copy(FunctionsLibrary::GetX());
    if (yName_ == name) return Copy(FunctionsLibrary::GetY());
    return nullptr;
}
