/*
 * Puts one text through the different ways of building a formula and looks for results that
 * disagree. CheckFormula first compares the plain constant with the plain function, and that with
 * the parametrized function. CheckParametrized then takes each parametrized kind, binds all listed
 * names and makes sure an earlier copy was not affected. Text that cannot be built is no fault;
 * the result is null or a fixed message for the first contradiction.
 */
#include "tests/math/formula/FormulaFuzz.h"

#include "math/FunctionsLibrary.h"
#include "math/formula/FormulaFactory.h"

#include <cmath>
#include <initializer_list>
#include <memory>
#include <utility>

namespace Brisk::Math {

namespace {

// NaN counts as equal to NaN, since a formula may well give it for the arguments used here.
bool IsSame(double a, double b) { return a == b || (std::isnan(a) && std::isnan(b)); }

// The overloads use fixed arguments, so values taken before and after binding belong to the same
// point.
double Evaluate(const IConstant& function) { return function.Evaluate(); }
double Evaluate(const IFunction& function) { return function.Evaluate(0.7); }
double Evaluate(const IBinaryFunction& function) { return function.Evaluate(0.7, -3); }

// Binds every name of one kind.
template <class Bind>
bool BindAll(Containers::IConstValueIterator<const char*>* names, Bind bind) {
    // Owns the iterator from the start, so it is freed also when a refused name ends the loop
    // early.
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> owned(names);
    for (names->First(); !names->IsEnd(); names->Next())
        if (!bind(names->GetCurrent())) return false;
    return true;
}

template <class I>
const char* CheckParametrized(std::unique_ptr<TIParametrizedFunction<I>> formula) {
    if (!formula) return nullptr;
    // The value and the copy are both taken before anything is bound; the last line compares the
    // two.
    const double unbound = Evaluate(*formula->GetFunction());
    const std::unique_ptr<I> copy(formula->GetFunction()->Clone());
    // The second round binds names that are already bound, so replacing a binding is tried as
    // well.
    for (const double value : {2.5, -1.0}) {
        const bool isBound =
            BindAll(formula->GetValueParameters(),
                    [&](const char* name) { return formula->SetParameterValue(name, value); }) &&
            BindAll(formula->GetFunctionParameters(),
                    [&](const char* name) {
                        return formula->SetParameterFunction(name, FunctionsLibrary::GetSin());
                    }) &&
            BindAll(formula->GetBinaryFunctionParameters(), [&](const char* name) {
                return formula->SetParameterBinaryFunction(name, FunctionsLibrary::GetProduct());
            });
        if (!isBound) return "A name that the formula lists cannot be bound";
        // The value does not matter here; evaluation just has to work with everything bound.
        Evaluate(*formula->GetFunction());
    }
    return IsSame(Evaluate(*copy), unbound) ? nullptr : "A copy changes with the formula's parameters";
}

} // namespace

const char* CheckFormula(const char* text) {
    const CFormulaFactory factory;
    const std::unique_ptr<IConstant> constant(factory.CreateConstant(text));
    const std::unique_ptr<IFunction> function(factory.CreateFunction(text, "x"));
    std::unique_ptr<TIParametrizedFunction<IFunction>> parametrized(
        factory.CreateParametrizedFunction(text, "x"));

    // What builds as a constant must also build as a function and ignore the argument 5. The
    // reverse is not asked, since a formula with x is no constant.
    if (constant && !(function && IsSame(constant->Evaluate(), function->Evaluate(5))))
        return "A constant differs as a function";
    // Has to come before the parametrized formula is moved into its own check below.
    if (function && !(parametrized && IsSame(Evaluate(*function), Evaluate(*parametrized->GetFunction()))))
        return "A function differs with parameters";

    using Constant = TIParametrizedFunction<IConstant>;
    using Binary = TIParametrizedFunction<IBinaryFunction>;
    if (const char* const fault = CheckParametrized(std::move(parametrized))) return fault;
    if (const char* const fault =
            CheckParametrized(std::unique_ptr<Constant>(factory.CreateParametrizedConstant(text))))
        return fault;
    return CheckParametrized(
        std::unique_ptr<Binary>(factory.CreateParametrizedBinaryFunction(text, "x", "y")));
}

} // namespace Brisk::Math
