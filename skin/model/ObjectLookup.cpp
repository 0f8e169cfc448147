/*
 * Keeps named objects and hands them out by id, after checking that they have the interface asked
 * for. One container has two indexes over the same entries: a sequence, which the iterators
 * follow, and a unique hash of the ids, which serves lookup and refuses duplicates. An entry with
 * ownership 1 deletes its object when it is destroyed, so whoever takes an object out must clear
 * that number first. Listeners hear of an addition after it and of a removal before it, and may
 * change the dictionary meanwhile.
 */
#include "skin/model/ObjectLookup.h"

#include "core/containers/StdIterator.h"
#include "core/containers/StringMap.h"

#include <boost/multi_index/hashed_index.hpp>
#include <boost/multi_index/member.hpp>
#include <boost/multi_index/sequenced_index.hpp>
#include <boost/multi_index_container.hpp>

#include <string>

namespace Brisk::AppEngine {

using Runtime::IDynamicObject;

void* GetKnownInterface(IDynamicObject* object, const char* id, const char* interfaceId, const char* kind,
                        Core::IMessageLog* log) {
    void* const found = object ? object->GetInterface(interfaceId) : nullptr;
    if (found || !log) return found;
    // A std::string cannot be made from null, and a lookup with a null id gets here too.
    std::string message(id ? id : "");
    if (object)
        message.append(": Unknown ").append(kind).append(" identifier (wrong object type).");
    else
        message += ": Unknown identifier (object does not exist).";
    log->AddMessage(0, message.c_str());
    return nullptr;
}

namespace {

struct SNamed {
    SNamed(const char* idText, IDynamicObject* named, int ownership)
        : id(idText), object(named), owned(ownership) {}
    // A copy would delete the same object a second time, so entries are built in place in the
    // container.
    SNamed(const SNamed&) = delete;
    SNamed& operator=(const SNamed&) = delete;
    ~SNamed() {
        if (owned == 1) delete object;
    }

    Containers::CHashedText id;
    IDynamicObject* object;
    // Whoever takes the object out clears it.
    mutable int owned;
};

struct SToObject {
    IDynamicObject& operator()(const SNamed& named) const { return *named.object; }
};
struct SToId {
    const char* operator()(const SNamed& named) const { return named.id.GetString(); }
};

namespace Index = boost::multi_index;
using Objects = boost::multi_index_container<
    SNamed,
    Index::indexed_by<Index::sequenced<>,
                      Index::hashed_unique<Index::member<SNamed, Containers::CHashedText, &SNamed::id>,
                                           Containers::CKeyHash, Containers::CKeyEquals>>>;

} // namespace

struct CDynamicObjectsDictionary::Table {
    // Searches with a view of the text, so no key object is made. The entry stays where it is
    // until it is erased, and the pointer is good for that long.
    const SNamed* Find(const char* id) const {
        if (!id) return nullptr;
        const auto& byId = objects.get<1>();
        const auto found =
            byId.find(Containers::CTextView(id), Containers::CKeyHash(), Containers::CKeyEquals());
        return found == byId.end() ? nullptr : &*found;
    }

    Objects objects;
};

CDynamicObjectsDictionary::CDynamicObjectsDictionary(Core::IMessageLog* log)
    : table_(std::make_unique<Table>()), log_(log) {}

CDynamicObjectsDictionary::~CDynamicObjectsDictionary() = default;

// Objects that look for others while they die find none.
void CDynamicObjectsDictionary::Clear() { TakeAll(); }

Core::CAnyOwned CDynamicObjectsDictionary::TakeAll() {
    auto taken = std::make_unique<Table>();
    // The dictionary is empty before the first object dies. No removed event is sent. Clear drops
    // the result at once, while other callers decide for themselves when the objects die.
    taken->objects.swap(table_->objects);
    return Core::HoldAny(taken.release());
}

bool CDynamicObjectsDictionary::Add(const char* id, IDynamicObject* object, int owned) {
    // The entry is built before its id is checked. A refused entry is destroyed again and, with
    // ownership 1, deletes the object, which the caller must not use after false.
    const auto [named, added] = table_->objects.emplace_back(id, object, owned);
    if (!added) {
        const std::string message = std::string("'") + (id ? id : "") +
                                    "' : this object identifier already exists, use another identifier.";
        if (log_) log_->AddMessage(0, message.c_str());
        return false;
    }
    Entry entry{named->id.GetString(), object};
    addedEvent_.Notify(entry);
    return true;
}

IDynamicObject* CDynamicObjectsDictionary::Detach(const char* id, int& owned) {
    const SNamed* named = table_->Find(id);
    if (!named) return nullptr;
    Entry entry{id, named->object};
    removedEvent_.Notify(entry);
    // Unless a listener took it.
    named = table_->Find(id);
    if (!named) return nullptr;
    IDynamicObject* const object = named->object;
    // With ownership 1 the caller receives the 1 and the entry keeps 0, so that the erase below
    // leaves the object alive.
    owned = std::exchange(named->owned, 0);
    table_->objects.get<1>().erase(table_->objects.get<1>().iterator_to(*named));
    return object;
}

void CDynamicObjectsDictionary::Remove(const char* id) {
    // Stays 0 when the id is unknown. Otherwise the object is deleted after its entry has gone, so
    // its destructor cannot find it here.
    int owned = 0;
    IDynamicObject* const object = Detach(id, owned);
    if (owned == 1) delete object;
}

IDynamicObject* CDynamicObjectsDictionary::Find(const char* id) const {
    const SNamed* const named = table_->Find(id);
    return named ? named->object : nullptr;
}

Containers::IIterator<IDynamicObject>* CDynamicObjectsDictionary::CreateIterator() {
    return new Containers::TStdIterator<Containers::IIterator<IDynamicObject>, Objects, SToObject>(
        table_->objects);
}

Containers::IConstIterator<IDynamicObject>* CDynamicObjectsDictionary::CreateConstIterator() const {
    return new Containers::TStdConstIterator<IDynamicObject, Objects, SToObject>(table_->objects);
}

Containers::IConstValueIterator<const char*>* CDynamicObjectsDictionary::CreateIdIterator() const {
    return new Containers::TStdConstValueIterator<const char*, Objects, SToId>(table_->objects);
}

Core::IMessageLog* CDynamicObjectsDictionary::SetMessageLog(Core::IMessageLog* log) {
    return std::exchange(log_, log);
}

} // namespace Brisk::AppEngine
