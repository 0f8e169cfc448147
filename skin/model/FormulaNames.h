#pragma once

#include "datamodel/wrappers/ParametrizedCaptureObject.h"
#include "skin/model/SkinModelFactory.h"

// The names in a formula are the ids of parameters, curves and surfaces.
namespace Brisk::AppEngine {

template <class Function>
void ForEachName(Containers::IConstValueIterator<const char*>* names, Function function) {
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> owned(names);
    for (owned->First(); !owned->IsEnd(); owned->Next())
        function(owned->GetCurrent());
}

// For the first pass: notes all names as needed and destroys the formula. Without one the log is told that
// there is none for `subject`, and the result is false.
template <class I>
bool ExposeFormulaNames(CSkinModelFactory& factory, const char* subject,
                        Math::TIParametrizedFunction<I>* formula) {
    const std::unique_ptr<Math::TIParametrizedFunction<I>> owned(formula);
    if (!formula) return factory.Fail(std::string(subject) + ": cannot create object (invalid formula)");
    const auto expose = [&](const char* name) { factory.GetExposure().AddExposed(name); };
    ForEachName(formula->GetValueParameters(), expose);
    ForEachName(formula->GetFunctionParameters(), expose);
    ForEachName(formula->GetBinaryFunctionParameters(), expose);
    return true;
}

// Connects a CFormulaParam, CFormulaCurve or CFormulaSurface with the objects that its formula names, once
// they exist. The id is that of the object, if it has one.
template <class Object, class I>
void ConnectFormulaNames(CSkinModelFactory& factory, const char* id, Object* object,
                         const Math::TIParametrizedFunction<I>& formula) {
    // A formula with functions in it has copies of them.
    constexpr unsigned Function =
        CDependencies::Value | (std::is_same_v<I, Math::IConstant> ? 0u : unsigned{CDependencies::Part});
    const CDependencies::CNode taker{id ? id : "", id ? nullptr : object};
    const auto connect = [&](Containers::IConstValueIterator<const char*>* names, unsigned kinds,
                             auto member) {
        ForEachName(names, [&](const char* name) {
            factory.ConnectTaker(taker, {name}, kinds, object, member, name);
        });
    };
    connect(formula.GetValueParameters(), CDependencies::Value, &Object::ConnectParam);
    connect(formula.GetFunctionParameters(), Function, &Object::ConnectCurve);
    connect(formula.GetBinaryFunctionParameters(), Function, &Object::ConnectSurface);
}

} // namespace Brisk::AppEngine
