#pragma once

#include "core/Iterator.h"
#include "core/runtime/DynamicObject.h"

#include <memory>
#include <type_traits>

namespace Brisk::Runtime {

// Objects by id. An id is there once. The constant operations give out the objects as they are: the
// dictionary is constant, not they.
class IDynamicObjectsDictionary {
public:
    virtual ~IDynamicObjectsDictionary() = default;
    virtual void Clear() = 0;
    // With `owned` 1 the object is handed over. False when the id is taken; an owned object is then
    // destroyed.
    virtual bool Add(const char* id, IDynamicObject* object, int owned) = 0;
    // Takes the object out without destroying it; `owned` tells whether the caller has to. Null when there is
    // none of that id.
    virtual IDynamicObject* Detach(const char* id, int& owned) = 0;
    virtual void Remove(const char* id) = 0;
    // Null for an unknown or a null id.
    virtual IDynamicObject* Find(const char* id) const = 0;
    // New iterators that the caller destroys. All walk in the same order. The dictionary must not change
    // meanwhile.
    virtual Containers::IIterator<IDynamicObject>* CreateIterator() = 0;
    virtual Containers::IConstIterator<IDynamicObject>* CreateConstIterator() const = 0;
    virtual Containers::IConstValueIterator<const char*>* CreateIdIterator() const = 0;
};

// Calls function(id, object) for every object, which is constant when the dictionary is.
template <class Dictionary, class Function>
void ForEachObject(Dictionary& dictionary, Function function) {
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> id(dictionary.CreateIdIterator());
    const auto walk = [&](auto* iterator) {
        const std::unique_ptr<std::remove_pointer_t<decltype(iterator)>> object(iterator);
        object->First();
        for (id->First(); !id->IsEnd(); id->Next(), object->Next())
            function(id->GetCurrent(), object->GetCurrent());
    };
    if constexpr (std::is_const_v<Dictionary>)
        walk(dictionary.CreateConstIterator());
    else
        walk(dictionary.CreateIterator());
}

} // namespace Brisk::Runtime
