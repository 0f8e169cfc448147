#include "skin/model/ModelMerging.h"

#include "datamodel/wrappers/MTProxy.h"

#include <string>

namespace Brisk::AppEngine {

using namespace DataModel::Objects;

namespace {

std::string GetNameIn(const ISkinModel& source, const char* id) {
    const std::string model = source.GetId();
    return model.empty() ? id : model + '.' + id;
}

// So that a link of the target does not lead a result of the source back to where it came from.
void TakeDependencies(ISkinModel& target, ISkinModel& source) {
    using CNode = CDependencies::CNode;
    const auto getNode = [&](const CNode& node) -> CNode {
        if (node.id.empty()) return node;
        // The target may use the name of what it does not see.
        const bool isSeen = source.GetExposedObjects().Find(node.id.c_str());
        const std::string name = GetNameIn(source, node.id.c_str());
        return {isSeen ? name : '(' + name + ')', node.link};
    };
    std::string ring;
    source.GetDependencies().ForEach([&](const CNode& taker, const CNode& from, unsigned kinds) {
        if (auto dependency = target.GetDependencies().Add(getNode(taker), getNode(from), kinds, ring))
            target.AddDisconnect(dependency.release(), 1);
    });
}

class CMirror {
public:
    CMirror(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* exposure)
        : target_(target), source_(source), exposure_(exposure) {}

    // False when a name was taken.
    bool MirrorAll() {
        Runtime::ForEachObject(
            source_.GetExposedObjects(), [this](const char* id, Runtime::IDynamicObject& object) {
                const std::string name = GetNameIn(source_, id);
                using Exposure = ISkinModelExposure;
                // An object may be of several kinds; the first one counts.
                Mirror<const Math::IBinaryFunction&, IConstSurfaceInfo>(name, object,
                                                                        &Exposure::GetSurfaceFlags) ||
                    Mirror<const Math::IFunction&, IConstCurveInfo>(name, object, &Exposure::GetCurveFlags) ||
                    Mirror<const IDynamicPropertyValue&, IConstCustomPropertyInfo>(
                        name, object, &Exposure::GetCustomPropertyFlags) ||
                    Mirror<double, IConstParamInfo>(name, object, &Exposure::GetParamFlags) ||
                    Mirror<const char*, IConstStringInfo>(name, object, &Exposure::GetStringFlags);
            });
        return added_;
    }

private:
    using FlagsQuery = uint32_t (ISkinModelExposure::*)(const char*) const;

    // Read-only objects stay so. False when the object is of another kind.
    template <class T, class InfoI>
    bool Mirror(const std::string& name, Runtime::IDynamicObject& object, FlagsQuery query) {
        using Const = DataModel::TIConstCaptureObject<T, InfoI>;
        using Editable = DataModel::TICaptureObject<T, InfoI>;
        auto* const editable = Runtime::GetInterface<Editable>(object);
        auto* const readOnly = Runtime::GetInterface<Const>(object);
        if (!editable && !readOnly) return false;

        uint32_t flags = exposure_ ? (exposure_->*query)(name.c_str()) : DefaultExposure;
        if (!flags) return true;
        // A text that is referred to in any way comes with all there is of it.
        if (std::is_same_v<T, const char*>) flags = DefaultExposure | ExposeValueChanged;
        if (editable) {
            auto proxy = std::make_unique<DataModel::TCaptureValueMTProxy<T, InfoI>>(
                *editable, target_.GetThreadInvoker(), source_.GetThreadInvoker());
            if constexpr (std::is_same_v<Editable, ICaptureString>)
                if (dynamic_cast<const CKeptSecret*>(editable)) {
                    Add<Const>(name, new CSecretString(std::move(proxy)), flags);
                    return true;
                }
            Add<Editable>(name, proxy.release(), flags);
        } else {
            Add<Const>(name,
                       new DataModel::TConstCaptureValueMTProxy<T, InfoI>(
                           *readOnly, target_.GetThreadInvoker(), source_.GetThreadInvoker()),
                       flags);
        }
        return true;
    }
    template <class I, class Proxy>
    void Add(const std::string& name, Proxy* proxy, uint32_t flags) {
        added_ = target_.AddValue<I>(name.c_str(), proxy, flags, 1) && added_;
    }

    ISkinModel& target_;
    ISkinModel& source_;
    const ISkinModelExposure* exposure_;
    bool added_ = true;
};

} // namespace

bool WrapModelInMTProxies(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* exposure) {
    bool added = true;
    // All on the source's thread, while this one waits: its objects may not be looked at elsewhere, and one
    // visit takes less time than one for each proxy.
    DataModel::TCall mirror([&] {
        added = CMirror(target, source, exposure).MirrorAll();
        TakeDependencies(target, source);
    });
    if (!source.GetThreadInvoker()->Invoke(&mirror, false)) mirror.Execute();
    return added;
}

bool ExposeSubModel(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* exposure) {
    bool added = true;
    Runtime::ForEachObject(source.GetExposedObjects(), [&](const char* id, Runtime::IDynamicObject& object) {
        const std::string name = GetNameIn(source, id);
        // Whatever the kind: these are the names that most objects have.
        if (exposure && !exposure->GetCurveFlags(name.c_str())) return;
        added = target.GetAllObjects().Add(name.c_str(), &object, 0) && added;
    });
    TakeDependencies(target, source);
    return added;
}

void RemoveModelObjects(ISkinModel& target, const ISkinModel& source) {
    Runtime::ForEachObject(source.GetAllObjects(),
                           [&](const char* id, const Runtime::IDynamicObject& object) {
                               if (target.GetAllObjects().Find(id) == &object) target.RemoveObject(id);
                           });
}

} // namespace Brisk::AppEngine
