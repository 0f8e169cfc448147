/*
 * Takes a snapshot of the values of a model's objects, puts it back, and moves it to and from a
 * stream. Each kind of value has its own list of named records, and ForEachKind runs one generic
 * function over these lists, which branches at compile time where kinds differ. Apply sets the
 * counts of collections first, since that may create the objects that other records name. Groups
 * hold nested states, so reading and applying go down into them.
 */
#include "SkinEngine/model/ModelState.h"

#include "SkinEngine/model/DefaultValues.h"
#include "core/serialization/ContainerSerializer.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_set>
#include <vector>

namespace Brisk::AppEngine {

using namespace DataModel::Objects;
using DataModel::ICollection;
using DataModel::IObjectsGroup;
using Dictionary = ISkinDynamicObjectsDictionary;

namespace {

// Without groups and with them.
constexpr int32_t Versions[] = {3, 4};
// A collection "bands" with 3 items is recorded as "bands.count" with the value 3. ApplyCounts
// cuts the suffix off again to find the collection.
constexpr std::string_view CountSuffix = ".count";

template <class Values>
using InterfaceOf = typename std::decay_t<Values>::Interface;
template <class Values>
constexpr bool HoldsCounts = std::is_same_v<InterfaceOf<Values>, ICollection>;
template <class Values>
constexpr bool HoldsGroups = std::is_same_v<InterfaceOf<Values>, IObjectsGroup>;

// An object that lacks the interface of this kind is passed over, and one with several interfaces
// lands in several lists. A value handed out by reference is cloned, so that later changes of the
// object do not reach the record.
template <class Values>
void ReadValue(Values& values, const char* id, const Runtime::IDynamicObject& object) {
    const auto* const typed = Runtime::GetInterface<InterfaceOf<Values>>(object);
    if (!typed) return;
    if constexpr (HoldsCounts<Values>)
        values.records.emplace_back(std::string(id).append(CountSuffix).c_str(), typed->GetCount());
    else if constexpr (HoldsGroups<Values>)
        values.records.emplace_back(id, typed->GetObjects());
    else if constexpr (std::is_reference_v<decltype(typed->GetValue())>)
        values.records.emplace_back(id, typed->GetValue().Clone());
    else
        values.records.emplace_back(id, typed->GetValue());
}

// Records whose object is gone or has another interface are skipped. A record that should hold an
// object but has none leaves its target as it is.
template <class Values>
void ApplyValues(const Values& values, const Dictionary& objects, bool incremental) {
    for (const auto& record : values.records) {
        auto* const object = Dictionary::GetTypedObject<InterfaceOf<Values>>(objects, record.name, true);
        if (!object) continue;
        if constexpr (HoldsGroups<Values>)
            record.value->Apply(object->GetObjects(), incremental);
        else if constexpr (!std::is_reference_v<decltype(object->GetValue())>)
            object->SetValue(record.value);
        else if (record.object)
            object->SetValue(*record.object);
    }
}

} // namespace

// State is CModelState or its const form, so one list of members serves the methods that change
// records and those that only read them.
template <class State, class Function>
void CModelState::ForEachKind(State& state, Function function) {
    function(state.params_);
    function(state.curves_);
    function(state.surfaces_);
    function(state.strings_);
    function(state.counts_);
    function(state.properties_);
    if (hasGroups_) function(state.groups_);
}

// The nested state is made up front, because reading and serializing use it without a check for
// null.
CModelState::CGroupState::CGroupState() : value(std::make_unique<CModelState>()) {}

CModelState::CGroupState::CGroupState(const char* id, const Dictionary& objects) : CGroupState() {
    name = id;
    value->Read(objects);
}

// WriteObject stands left of && so that a failed name does not keep the value from being written.
bool CModelState::CGroupState::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool isNamed = Serialization::WriteValue(stream, "name", name);
    return stream.WriteObject("value", *value) && isNamed;
}

bool CModelState::CGroupState::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool isNamed = Serialization::ReadValue(stream, "name", name);
    return (stream.ReadObject("value", *value) && isNamed) || stream.IsIncremental();
}

// DestroyContent comes before the records go, as they can hold clones made by ReadValue.
void CModelState::Clear() {
    ForEachKind(*this, [](auto& values) {
        for (auto& record : values.records)
            Serialization::DestroyContent(record);
        values.records.clear();
    });
}

void CModelState::Sort() {
    ForEachKind(*this, [](auto& values) {
        values.records.sort([](const auto& a, const auto& b) { return std::strcmp(a.name, b.name) < 0; });
    });
}

void CModelState::Read(const Dictionary& objects) {
    Clear();
    Runtime::ForEachObject(objects, [this](const char* id, const Runtime::IDynamicObject& object) {
        ForEachKind(*this, [&](auto& values) { ReadValue(values, id, object); });
    });
    Sort();
}

// Resets come before the recorded values, so whatever a reset changes on the side is overwritten
// by the records that follow.
void CModelState::Apply(const Dictionary& objects, bool incremental) const {
    ApplyCounts(objects);
    if (!incremental) ResetOthers(objects);
    ForEachKind(*this, [&](const auto& values) {
        if constexpr (!HoldsCounts<decltype(values)>) ApplyValues(values, objects, incremental);
    });
}

// A new count may bring or remove other collections, so each one that took its count starts the walk again.
void CModelState::ApplyCounts(const Dictionary& objects) const {
    // Collections that keep changing each other must not keep the walk going.
    size_t restarts = 2 * counts_.records.size();
    // With 3 records there are at most 6 restarts. After those the walk runs on to its end,
    // whatever still changes.
    for (auto record = counts_.records.begin(); record != counts_.records.end();) {
        std::string id(record->name);
        // "bands.count" has 11 characters, and 11 - 6 leaves "bands". The min keeps a name shorter
        // than the suffix from underflowing; it becomes empty instead.
        id.resize(id.size() - std::min(id.size(), CountSuffix.size()));
        auto* collection = Dictionary::GetTypedObject<ICollection>(objects, id.c_str(), true);
        // A missing collection counts as unchanged, so the null pointer is not used below.
        const int32_t old = collection ? collection->GetCount() : record->value;
        bool changed = false;
        if (old != record->value) {
            collection->SetCount(record->value);
            // Looked up again, as the new count may have cost the collection its life. One that
            // kept its old count does not start the walk again.
            collection = Dictionary::GetTypedObject<ICollection>(objects, id.c_str(), false);
            changed = !collection || collection->GetCount() != old;
        }
        if (changed && restarts > 0) {
            --restarts;
            record = counts_.records.begin();
        } else {
            ++record;
        }
    }
}

void CModelState::ResetOthers(const Dictionary& objects) const {
    // The views point into the names of the records, so the records must stay as they are while
    // this set is in use.
    std::unordered_set<std::string_view> known;
    ForEachKind(*this, [&](const auto& values) {
        for (const auto& record : values.records)
            known.insert(record.name.GetString());
    });
    // A reset may add and remove objects.
    std::vector<std::string> others;
    Runtime::ForEachObject(objects, [&](const char* id, const Runtime::IDynamicObject&) {
        if (!known.count(id)) others.emplace_back(id);
    });
    for (const std::string& id : others)
        ForEachKind(*this, [&](const auto& values) {
            if constexpr (!HoldsCounts<decltype(values)>) {
                // Looked up anew for each kind, since the reset just before may have removed the
                // object.
                Runtime::IDynamicObject* const object = objects.Find(id.c_str());
                auto* const typed =
                    object ? Runtime::GetInterface<InterfaceOf<decltype(values)>>(*object) : nullptr;
                if (!typed) return;
                // An empty state knows no names, so applying it in full resets the objects within
                // the group.
                if constexpr (HoldsGroups<decltype(values)>)
                    CModelState().Apply(typed->GetObjects(), false);
                else
                    SetToDefault(*typed);
            }
        });
}

bool CModelState::Serialize(Serialization::IWriteDataStream& stream) const {
    // As an index false is 0 and gives version 3, true is 1 and gives 4.
    bool written = stream.WriteInt("version", Versions[hasGroups_]);
    ForEachKind(*this, [&](const auto& values) {
        const Serialization::TStdContainerSerializer records(values.records, values.itemName);
        written = stream.WriteObject(values.key, records) && written;
    });
    return written;
}

bool CModelState::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool incremental = stream.IsIncremental();
    int32_t version = 0;
    stream.ReadInt("version", version);
    bool read = true;
    ForEachKind(*this, [&](auto& values) {
        // A list that is newer than the stream is skipped without an error: one of version 4 is
        // not looked for in a stream of version 3. An incremental stream may lack the version,
        // which then stays 0, so there each list is tried.
        if (version < values.version && !incremental) return;
        using List = decltype(values.records);
        Serialization::TStdContainerDeSerializer<typename List::value_type, List> records(values.records,
                                                                                          values.itemName);
        read = stream.ReadObject(values.key, records) && read;
    });
    // Brings back the order by name that Read leaves, whatever order the stream had.
    Sort();
    return read || incremental;
}

} // namespace Brisk::AppEngine
