#pragma once

#include "skin/model/SkinModel.h"

// Objects of one model in another. In the target they are named after the source's id, a dot and their own
// id; after their own id alone when the source has none.
namespace Brisk::AppEngine {

// For a source on another thread: puts a proxy into the target for each exposed object that has a value. The
// exposure, which may be null, says what the target's skin refers to; nothing else is mirrored. On the
// target's thread; the source outlives the target's objects. A secret string becomes an ISecretString. False
// when a name was taken.
bool WrapModelInMTProxies(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* exposure);

// For a source on the same thread: adds the exposed objects themselves, secret ones too, so it is for the
// plug-in's own models. They stay the source's, which outlives their names in the target.
bool ExposeSubModel(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* exposure);

// Takes the source's objects out of the target again, under their own ids. Names that stand for something
// else there stay.
void RemoveModelObjects(ISkinModel& target, const ISkinModel& source);

} // namespace Brisk::AppEngine
