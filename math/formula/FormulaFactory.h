#pragma once

#include "core/Iterator.h"
#include "math/Function.h"

namespace Brisk::Math {

// A formula whose names can be given a meaning at any time, without reading it again. By the way it is
// written, a name is a value (gain), a curve (gain(x)) or a surface (gain(x, y)); one name may be several of
// them. Until they are set, a value is 0, a curve its argument, and a surface the average of its arguments.
//
// Setting and evaluating must not overlap; the owner sees to that.
template <class I>
class TIParametrizedFunction {
public:
    using INames = Containers::IConstValueIterator<const char*>;

    virtual ~TIParametrizedFunction() = default;

    // Stays with this object. It changes with the parameters.
    virtual I* GetFunction() const = 0;

    // These reach every place where the name occurs. False when the formula has no such parameter. Of
    // functions they keep a copy.
    virtual bool SetParameterValue(const char* name, double value) = 0;
    virtual bool SetParameterFunction(const char* name, const IFunction& function) = 0;
    virtual bool SetParameterBinaryFunction(const char* name, const IBinaryFunction& function) = 0;

    // The names, in no particular order. The iterator belongs to the caller, the texts to this object.
    virtual INames* GetValueParameters() const = 0;
    virtual INames* GetFunctionParameters() const = 0;
    virtual INames* GetBinaryFunctionParameters() const = 0;
};

// Makes function objects from formula texts: numbers, names and calls joined by
//   or, and, = <>, < <= > >=, + -, * / %, ^, and the unary - and not, from the loosest to the tightest.
// Known are pi, true, false, exp, log, cosh, sinh, tanh, sqrt, cos, sin, tan, floor, ceil, round, abs, min
// and max.
//
// What is returned belongs to the caller; null means that the text is no such formula. Any thread.
class CFormulaFactory {
public:
    IConstant* CreateConstant(const char* formula) const;
    IFunction* CreateFunction(const char* formula, const char* variableName) const;

    // Here names that are neither known nor variables are parameters.
    TIParametrizedFunction<IConstant>* CreateParametrizedConstant(const char* formula) const;
    TIParametrizedFunction<IFunction>* CreateParametrizedFunction(const char* formula,
                                                                  const char* variableName) const;
    TIParametrizedFunction<IBinaryFunction>*
    CreateParametrizedBinaryFunction(const char* formula, const char* xName, const char* yName) const;
};

} // namespace Brisk::Math
