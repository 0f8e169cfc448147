/*
 * Copies the values of editable objects into lists of named records, one list for each kind of
 * interface, and puts them back into objects found by the same names. Reading, applying, merging
 * and streaming go through the same walk over the kinds, which templates then tell apart by
 * interface and value type. Groups hold a nested state, so most operations recurse into them. When
 * applying, counts come first because they create the objects that the values are meant for. Lists
 * are sorted again after reading, loading or merging. The groups switch is shared by all states
 * and also decides which version is written.
 */
#include "skin/model/ModelState.h"

#include "core/serialization/ContainerSerializer.h"
#include "core/serialization/IncrementalMemDataObject.h"
#include "datamodel/LinkedValue.h"
#include "skin/model/DefaultValues.h"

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
constexpr std::string_view CountSuffix = ".count";

// The decay matters: callers pass decltype(values), which is a reference to a const list and has
// no nested Interface of its own.
template <class Values>
using InterfaceOf = typename std::decay_t<Values>::Interface;
template <class Values>
constexpr bool HoldsCounts = std::is_same_v<InterfaceOf<Values>, ICollection>;
template <class Values>
constexpr bool HoldsGroups = std::is_same_v<InterfaceOf<Values>, IObjectsGroup>;

// Runs once per kind for the same object. A kind whose interface the object lacks adds nothing,
// and an object with two of the interfaces gets a record in both lists.
template <class Values>
void ReadValue(Values& values, const char* id, const Runtime::IDynamicObject& object) {
    const auto* const typed = Runtime::GetInterface<InterfaceOf<Values>>(object);
    if (!typed) return;
    // A collection "osc" with 3 items becomes the record "osc.count" = 3; ApplyCountsOnce cuts the
    // suffix off again to find the collection. Values handed out by reference are cloned, so the
    // record does not depend on the object afterwards.
    if constexpr (HoldsCounts<Values>)
        values.records.emplace_back(std::string(id).append(CountSuffix).c_str(), typed->GetCount());
    else if constexpr (HoldsGroups<Values>)
        values.records.emplace_back(id, typed->GetObjects());
    else if constexpr (std::is_reference_v<decltype(typed->GetValue())>)
        values.records.emplace_back(id, DataModel::GetGivenValue(*typed).Clone());
    else
        values.records.emplace_back(id, DataModel::GetGivenValue(*typed));
}

bool Has(const CModelState::Ids* ids, const char* id) { return !ids || ids->count(id) > 0; }

// Records without a matching object are skipped. The ids select names at this level only: a group
// that is named gets its whole nested state, with counts and, unless incremental, resets of its
// own. A record whose pointer is null leaves the object's value alone.
template <class Values>
void ApplyRecords(const Values& values, const Dictionary& objects, bool incremental,
                  const CModelState::Ids* ids) {
    for (const auto& record : values.records) {
        if (!Has(ids, record.name)) continue;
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

// A linear search, since TakeChanges appends to the list while it looks things up, so the order by
// name does not hold until its final Sort.
template <class Records>
auto FindRecord(Records& records, const Core::CCharString& name) {
    return std::find_if(records.begin(), records.end(),
                        [&](const auto& record) { return record.name == name; });
}

// Accepts end() as "not found", so the result of FindRecord can be passed without a check.
template <class Records>
void Remove(Records& records, typename Records::iterator record) {
    if (record == records.end()) return;
    Serialization::DestroyContent(*record);
    records.erase(record);
}

} // namespace

// Passes member pointers rather than lists, so that TakeChanges can address the same list in three
// states at once. With groups disabled their list is left out of everything built on this.
template <class Function>
void CModelState::ForEachMember(Function function) {
    function(&CModelState::params_);
    function(&CModelState::curves_);
    function(&CModelState::surfaces_);
    function(&CModelState::strings_);
    function(&CModelState::counts_);
    function(&CModelState::properties_);
    if (hasGroups_) function(&CModelState::groups_);
}

template <class State, class Function>
void CModelState::ForEachKind(State& state, Function function) {
    ForEachMember([&](auto member) { function(state.*member); });
}

// The nested state exists from the start, so the other methods use it without a null check. Its
// own list of groups is empty, which ends the recursion.
CModelState::CGroupState::CGroupState() : value(std::make_unique<CModelState>()) {}

CModelState::CGroupState::CGroupState(const char* id, const Dictionary& objects) : CGroupState() {
    name = id;
    value->Read(objects);
}

// The value is written even when the name failed; the result still reports the failure.
bool CModelState::CGroupState::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool isNamed = Serialization::WriteValue(stream, "name", name);
    return stream.WriteObject("value", *value) && isNamed;
}

bool CModelState::CGroupState::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool isNamed = Serialization::ReadValue(stream, "name", name);
    return (stream.ReadObject("value", *value) && isNamed) || stream.IsIncremental();
}

void CModelState::Clear() {
    ForEachKind(*this, [](auto& values) {
        for (auto& record : values.records)
            Serialization::DestroyContent(record);
        values.records.clear();
    });
}

// Goes through the stored form, as groups own their nested state by unique_ptr and cannot simply
// be copied. The clearing is needed because DeSerialize does not empty the lists itself.
void CModelState::CopyFrom(const CModelState& other) {
    Serialization::CMemDataObject values;
    other.Serialize(values);
    Clear();
    DeSerialize(values);
}

void CModelState::Sort() {
    ForEachKind(*this, [](auto& values) {
        values.records.sort([](const auto& a, const auto& b) { return std::strcmp(a.name, b.name) < 0; });
    });
}

void CModelState::Read(const Dictionary& objects, const Ids& leftOut) {
    Clear();
    Runtime::ForEachObject(objects, [&](const char* id, const Runtime::IDynamicObject& object) {
        // Names to leave out count at this level only; members of groups are read without them.
        if (!leftOut.empty() && Has(&leftOut, id)) return;
        ForEachKind(*this, [&](auto& values) { ReadValue(values, id, object); });
    });
    Sort();
}

void CModelState::Apply(const Dictionary& objects, bool incremental) const {
    ApplyCounts(objects);
    // Resets sit between counts and values: the objects that new counts bring are reset too if
    // unknown, and stored values are set last.
    if (!incremental) ResetOthers(objects);
    ApplyValues(objects, incremental, nullptr);
}

void CModelState::ApplyTo(const Ids& ids, const Dictionary& objects, bool incremental) const {
    ApplyCounts(objects, &ids);
    ApplyValues(objects, incremental, &ids);
}

void CModelState::ApplyValues(const Dictionary& objects, bool incremental, const Ids* ids) const {
    if (hasGroups_) ApplyRecords(groups_, objects, incremental, ids);
    ForEachKind(*this, [&](const auto& values) {
        using Values = decltype(values);
        if constexpr (!HoldsCounts<Values> && !HoldsGroups<Values>)
            ApplyRecords(values, objects, incremental, ids);
    });
}

// Repeats until a pass changes nothing, with at most 17 passes: 16 that lower the counter and one
// that finds it at 0.
void CModelState::ApplyCounts(const Dictionary& objects, const Ids* ids) const {
    // A new count may bring or remove other collections and groups, each level of them with another pass.
    // Collections that keep changing each other must not keep this going.
    int passes = 16;
    while (ApplyCountsOnce(objects, ids) && passes > 0)
        --passes;
}

// Those in groups, too. True when any collection took its count.
bool CModelState::ApplyCountsOnce(const Dictionary& objects, const Ids* ids) const {
    bool changed = false;
    for (const auto& record : counts_.records) {
        std::string id(record.name);
        id.resize(id.size() - std::min(id.size(), CountSuffix.size()));
        if (!Has(ids, id.c_str())) continue;
        auto* collection = Dictionary::GetTypedObject<ICollection>(objects, id.c_str(), true);
        // A missing collection is treated as already having its count, so the code below never
        // meets a null pointer here.
        const int32_t old = collection ? collection->GetCount() : record.value;
        if (old == record.value) continue;
        collection->SetCount(record.value);
        // Looked up anew, because setting the count may have removed the collection itself. One
        // that is gone counts as a change; one that kept its old count does not, or a refused
        // count would use up all passes.
        collection = Dictionary::GetTypedObject<ICollection>(objects, id.c_str(), false);
        changed = changed || !collection || collection->GetCount() != old;
    }
    for (const CGroupState& record : groups_.records) {
        auto* const group = Has(ids, record.name)
                                ? Dictionary::GetTypedObject<IObjectsGroup>(objects, record.name, false)
                                : nullptr;
        // The call stands before the ||, so a group gets its pass even when something has changed
        // already.
        if (group) changed = record.value->ApplyCountsOnce(group->GetObjects(), nullptr) || changed;
    }
    return changed;
}

void CModelState::ResetOthers(const Dictionary& objects) const {
    // The views point into the records' names, which stay put because this method does not alter
    // the state.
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
            // Collections are known as "osc.count" and not as "osc", so their ids can end up among
            // the others. Skipping this kind keeps their counts from being touched.
            if constexpr (!HoldsCounts<decltype(values)>) {
                // Found again for each kind, since an earlier reset may have removed the object.
                // For a group, applying an empty state resets its members, nested groups included.
                Runtime::IDynamicObject* const object = objects.Find(id.c_str());
                auto* const typed =
                    object ? Runtime::GetInterface<InterfaceOf<decltype(values)>>(*object) : nullptr;
                if (!typed) return;
                if constexpr (HoldsGroups<decltype(values)>)
                    CModelState().Apply(typed->GetObjects(), false);
                else
                    SetToDefault(*typed);
            }
        });
}

// Example: with 0.5 before and 0.7 now, a 0.6 here becomes 0.7; with 0.5 both times the 0.6 stays.
// An object gone from `now` is removed here, whatever its value. Records taken over are moved, so
// `now` is no longer complete afterwards.
void CModelState::TakeChanges(CModelState& now, const CModelState& before) {
    ForEachMember([&](auto member) {
        auto& records = (this->*member).records;
        auto& newRecords = (now.*member).records;
        const auto& oldRecords = (before.*member).records;
        for (const auto& old : oldRecords)
            if (FindRecord(newRecords, old.name) == newRecords.end())
                Remove(records, FindRecord(records, old.name));
        for (auto next = newRecords.begin(); next != newRecords.end();) {
            // The iterator advances first, because splice moves the node into this state's list
            // and a later step would continue there.
            const auto record = next++;
            const auto known = FindRecord(records, record->name);
            const auto old = FindRecord(oldRecords, record->name);
            if (known != records.end() && old != oldRecords.end()) {
                if (Serialization::IsSame(*old, *record)) continue;
                // A group known in all three states is merged member by member, so changes that
                // others made to its other members survive.
                if constexpr (HoldsGroups<decltype(this->*member)>) {
                    known->value->TakeChanges(*record->value, *old->value);
                    continue;
                }
            }
            Remove(records, known);
            records.splice(records.end(), newRecords, record);
        }
    });
    Sort();
}

bool CModelState::Serialize(Serialization::IWriteDataStream& stream) const {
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
        // A stored version 2 has counts but no properties or groups; these are passed over without
        // failing the read. A missing version counts as 0. Incremental streams are asked for every
        // list regardless.
        if (version < values.version && !incremental) return;
        using List = decltype(values.records);
        Serialization::TStdContainerDeSerializer<typename List::value_type, List> records(values.records,
                                                                                          values.itemName);
        read = stream.ReadObject(values.key, records) && read;
    });
    Sort();
    return read || incremental;
}

} // namespace Brisk::AppEngine
