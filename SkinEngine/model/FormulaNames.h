#pragma once

#include "SkinEngine/model/SkinModelFactory.h"
#include "datamodel/wrappers/ParametrizedCaptureObject.h"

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
// they exist.
template <class Object, class I>
void ConnectFormulaNames(CSkinModelFactory& factory, Object* object,
                         const Math::TIParametrizedFunction<I>& formula) {
    ForEachName(formula.GetValueParameters(),
                [&](const char* name) { factory.Connect(object, &Object::ConnectParam, name); });
    ForEachName(formula.GetFunctionParameters(),
                [&](const char* name) { factory.Connect(object, &Object::ConnectCurve, name); });
    ForEachName(formula.GetBinaryFunctionParameters(),
                [&](const char* name) { factory.Connect(object, &Object::ConnectSurface, name); });
}

} // namespace Brisk::AppEngine
