#pragma once

#include "skin/model/SkinModel.h"

// The steps of adding an object to a model. Each gives false when a name is taken.
namespace Brisk::AppEngine {

bool RegisterNamedObject(ISkinModel& model, const char* id, const CNamedObject::Interfaces& interfaces);

// The info of a parameter, or of each axis up to the first that is refused.
bool RegisterInfoObjects(ISkinModel& model, const char* id, const CModelObject& object);

// What the EExposure flags ask for besides: the fields of a parameter's info and its capture state as objects
// of their own, and the event after a change of the value. The model owns them.
bool RegisterDerivedObjects(ISkinModel& model, const char* id, const CModelObject& object, uint32_t flags);

} // namespace Brisk::AppEngine
