#pragma once

#include "core/Enable.h"
#include "core/runtime/NamedObjectsFactory.h"
#include "core/serialization/DataStream.h"

#include <memory>

namespace Brisk::AppEngine {
class ISkinModel;
}

namespace Brisk::Audio::Plugin {

class CGUIConnections;

// The model documents of a plug-in instance: its own, one that all instances of the module share, and one
// whose state is the user's. Any of them may be missing. Any thread; callers wait until the models' thread
// has done the work. Threads may disable the local model at the same time; it is enabled with the last of
// them.
//
// The skin engine provides the class. The object factory makes it by ClassId, so that a plug-in without that
// engine has no models.
class IAudioPluginModel : public virtual Core::IEnable, public virtual Serialization::ISerializable {
public:
    static constexpr const char* InterfaceId = "{0E7B2B57-6A0C-4C1D-8F0A-3D9A51C7E2B4}";
    static constexpr const char* ClassId = "{C4D0F6A8-92B3-4E55-A1D7-60E8B7F3195C}";

    virtual AppEngine::ISkinModel* GetLocalModel() const = 0;
    virtual AppEngine::ISkinModel* GetSharedModel() const = 0;
    virtual AppEngine::ISkinModel* GetGlobalModel() const = 0;
    // Objects of the global model for use on any thread; null when there is no such model.
    virtual std::unique_ptr<Runtime::INamedObjectsFactory> CreateGlobalObjects() const = 0;

    // After a change of what the models store.
    virtual Core::IEventProvider& GetChangeEvent() const = 0;
    // The same without those changes that the model's author left out.
    virtual Core::IEventProvider& GetFilteredChangeEvent() const = 0;

    // Texts are new arrays that the caller frees with delete[].
    virtual void GetLocalModelPath(char*& path) const = 0;
    virtual void GetSharedModelPath(char*& path) const = 0;
    virtual void GetGlobalModelPath(char*& path) const = 0;

    // For the plug-in instance. Loads the documents and exposes the plug-in's objects to them; null unloads
    // all.
    virtual void Connect(const CGUIConnections* connections) = 0;
    // Unloads only the model that uses the filter's objects.
    virtual void UnloadLocal() = 0;
};

} // namespace Brisk::Audio::Plugin
