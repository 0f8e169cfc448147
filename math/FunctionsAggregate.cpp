/*
 * Manages a list of function objects in which a slot may be empty and each item is either owned or
 * borrowed. Copying and reading both end with a list that owns its items, whatever the mode was
 * before. Reading goes through plain pointers, which are put into the slots only after the list
 * was accepted.
 */
#include "math/FunctionsAggregate.h"

#include "core/DynamicVector.h"
#include "core/serialization/ContainerSerializer.h"
#include "core/serialization/TypeSerializer.h"

#include <algorithm>

namespace Brisk::Math {
namespace {

// One item while the list is read: the aggregate's own, or a new one.
template <class I>
class TItemReader : public virtual Serialization::IDeSerialize {
public:
    bool DeSerialize(const Serialization::IReadDataStream& stream) override {
        return Serialization::TRuntimeDeSerializer<I>(&function).DeSerialize(stream);
    }

    // Not freed by the reader: whoever reads the list must pass it on or delete it.
    I* function = nullptr;
};

template <class I>
using TItemReaders =
    Core::TDynamicVector<TItemReader<I>, Core::CExpGrowthStrategy, Core::TEqualOperatorCopier>;

} // namespace

template <class I>
TNFunctionsAggregate<I>::TNFunctionsAggregate(int32_t count, int ownership) : ownership_(ownership) {
    SetCount(count);
}

// Clones even borrowed items, hence mode 1 for the copy. Empty slots stay empty and keep their
// place.
template <class I>
TNFunctionsAggregate<I>::TNFunctionsAggregate(const TNFunctionsAggregate& other) : ownership_(1) {
    functions_.reserve(other.functions_.size());
    for (const auto& item : other.functions_)
        functions_.emplace_back(item.Get() ? item.Get()->Clone() : nullptr, 1);
}

template <class I>
void TNFunctionsAggregate<I>::SetCount(int32_t count) {
    // A negative count becomes 0. New slots are empty, and shrinking drops the last ones.
    functions_.resize(static_cast<size_t>(std::max(count, 0)));
}

template <class I>
void TNFunctionsAggregate<I>::SetFunction(int32_t index, const I* function) {
    // An index out of range changes nothing, and the function stays with the caller.
    if (index >= 0 && index < GetCount()) functions_[static_cast<size_t>(index)].Set(function, ownership_);
}

template <class I>
bool TNFunctionsAggregate<I>::Serialize(Serialization::IWriteDataStream& stream) const {
    std::vector<Serialization::CTypeSerializer> items;
    for (const auto& item : functions_)
        items.emplace_back(item.Get());
    return stream.WriteObject("functions", Serialization::TStdContainerSerializer(items, "item"));
}

template <class I>
bool TNFunctionsAggregate<I>::DeSerialize(const Serialization::IReadDataStream& stream) {
    const bool isIncremental = stream.IsIncremental();
    TItemReaders<I> readers;
    readers.SetSize(GetCount(), false);
    for (int32_t i = 0; i < GetCount(); ++i) {
        auto& item = functions_[static_cast<size_t>(i)];
        // Changes go into a copy of what belongs to someone else.
        if (isIncremental && !item.IsOwned() && item.Get()) item.Set(item.Get()->Clone(), 1);
        // Own items are read in place. In a complete stream a borrowed one leaves the pointer
        // null, so that its owner's object is not touched.
        if (item.IsOwned()) readers[i].function = const_cast<I*>(item.Get());
    }

    Serialization::TDynamicVectorDeSerializer<TItemReaders<I>> list(readers, "item");
    // An incremental stream lacks the count when that did not change, and still holds changed items.
    if (!stream.ReadObject("functions", list) && !isIncremental) {
        for (int32_t i = 0; i < readers.GetSize(); ++i) {
            const bool isOwn =
                i < GetCount() && readers[i].function == functions_[static_cast<size_t>(i)].Get();
            // Only objects made during the read are deleted here; those still in a slot go with
            // the clear below, and deleting them twice would be an error.
            if (!isOwn) delete readers[i].function;
        }
        functions_.clear();
        return false;
    }

    SetCount(readers.GetSize());
    for (int32_t i = 0; i < GetCount(); ++i)
        if (readers[i].function) functions_[static_cast<size_t>(i)].Set(readers[i].function, 1);
    // Functions passed to SetFunction from now on are taken over as well.
    ownership_ = 1;
    return true;
}

// The definitions are in this file, so each further contract needs its own line here.
template class TNFunctionsAggregate<IFunction>;

} // namespace Brisk::Math
