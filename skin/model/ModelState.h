#pragma once

#include "core/serialization/NamedValue.h"
#include "datamodel/CustomProperty.h"
#include "math/Function.h"
#include "skin/model/ObjectsGroup.h"

#include <list>
#include <memory>
#include <string>
#include <unordered_set>

namespace Brisk::AppEngine {

// The values of a set of named objects, as presets, the state of a plug-in and the undo history keep them.
// Every list is sorted by name, so that the records of an incremental stream meet those they belong to.
class CModelState : public virtual Serialization::ISerializable {
public:
    CModelState() = default;
    CModelState(const CModelState&) = delete;
    CModelState& operator=(const CModelState&) = delete;
    ~CModelState() override { Clear(); }

    // For modules whose skins may have groups of objects. While the module loads.
    static void EnableGroups() { hasGroups_ = true; }

    void Clear();
    void CopyFrom(const CModelState& other);

    using Ids = std::unordered_set<std::string>;
    // Takes the values of all objects that are editable, and the counts of collections.
    void Read(const ISkinDynamicObjectsDictionary& objects, const Ids& leftOut = {});
    // Gives the collections their counts, which brings and removes objects.
    void ApplyCounts(const ISkinDynamicObjectsDictionary& objects) const { ApplyCounts(objects, nullptr); }
    // Gives the objects their values, counts first. Objects that the state does not know get their default,
    // unless it holds only what changed. Unknown names are skipped.
    void Apply(const ISkinDynamicObjectsDictionary& objects, bool incremental) const;
    // The same for those of these ids alone. The state has to know them.
    void ApplyTo(const Ids& ids, const ISkinDynamicObjectsDictionary& objects, bool incremental) const;

    // Takes from `now` what has changed since `before`, and what is missing here. For a store that others
    // change, too: what they changed stays.
    void TakeChanges(CModelState& now, const CModelState& before);

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    // True when all was read, else the stream's IsIncremental. What was read stays.
    bool DeSerialize(const Serialization::IReadDataStream& stream) override;

private:
    template <class T>
    struct TRecord {
        using Type = Serialization::TSerializableNamedValue<T>;
    };
    template <class I>
    struct TRecord<const I&> {
        using Type = Serialization::TSerializableNamedTypedPointer<I>;
    };

    // The values of the members of a group.
    struct CGroupState : public virtual Serialization::ISerializable {
        CGroupState();
        CGroupState(const char* id, const ISkinDynamicObjectsDictionary& objects);
        bool Serialize(Serialization::IWriteDataStream& stream) const override;
        bool DeSerialize(const Serialization::IReadDataStream& stream) override;

        Core::CCharString name;
        std::unique_ptr<CModelState> value;
    };

    // The values of the objects that skins know as an I.
    template <class I, class T>
    struct TValues {
        using Interface = I;

        const char* key;
        const char* itemName;
        // The version of the stored form that brought the list.
        int32_t version;
        std::list<typename TRecord<T>::Type> records;
    };

    struct CGroups {
        using Interface = DataModel::IObjectsGroup;

        const char* key = "groups";
        const char* itemName = "g";
        int32_t version = 4;
        std::list<CGroupState> records;
    };

    // Calls function(&CModelState::values_) for every kind, in the order of the stored form.
    template <class Function>
    static void ForEachMember(Function function);
    // The same with the state's values.
    template <class State, class Function>
    static void ForEachKind(State& state, Function function);

    void Sort();
    // Null stands for all ids.
    void ApplyCounts(const ISkinDynamicObjectsDictionary& objects, const Ids* ids) const;
    bool ApplyCountsOnce(const ISkinDynamicObjectsDictionary& objects, const Ids* ids) const;
    void ApplyValues(const ISkinDynamicObjectsDictionary& objects, bool incremental, const Ids* ids) const;
    void ResetOthers(const ISkinDynamicObjectsDictionary& objects) const;

    TValues<DataModel::Objects::ICaptureParam, double> params_{"params", "p", 0, {}};
    TValues<DataModel::Objects::ICaptureCurve, const Math::IFunction&> curves_{"curves", "c", 0, {}};
    TValues<DataModel::Objects::ICaptureSurface, const Math::IBinaryFunction&> surfaces_{
        "surfaces", "s", 0, {}};
    TValues<DataModel::Objects::ICaptureString, char*> strings_{"strings", "s", 0, {}};
    // Named after the collection's id and ".count".
    TValues<DataModel::ICollection, int32_t> counts_{"collectionCounts", "c", 2, {}};
    TValues<DataModel::Objects::ICaptureCustomProperty, const DataModel::Objects::IDynamicPropertyValue&>
        properties_{"properties", "p", 3, {}};
    CGroups groups_;

    static inline bool hasGroups_ = false;
};

} // namespace Brisk::AppEngine
