/*
 * Records a state against the previous one, taking over the cells of equal values, and works out
 * what differs between two neighbouring states. While an object writes itself, unchanged_ falls at
 * the first new or different value, and nested objects are compared the same way one level down.
 * The previous state is borrowed and has to live as long as values are written against it.
 */
#include "core/serialization/IncrementalMemDataObject.h"

#include <utility>

namespace Brisk::Serialization {

void CIncrementalMemDataObject::SetPrevious(const CMemDataObject* previous) {
    previous_ = previous;
    // The answer held only for the former previous state.
    unchanged_ = false;
}

void CIncrementalMemDataObject::Clear() {
    CMemDataObject::Clear();
    unchanged_ = false;
}

void CIncrementalMemDataObject::PutNested(const char* name,
                                          std::unique_ptr<CIncrementalMemDataObject> nested) {
    const auto cell = std::make_shared<CNamedBuffer>();
    cell->name = name;
    cell->buffer.SetNested(std::move(nested));
    Put(cell);
}

bool CIncrementalMemDataObject::WriteObject(const char* name, const ISerialize& object) {
    const Cell* const before = previous_ ? previous_->FindCell(name) : nullptr;
    const CMemDataObject* const nestedBefore = before ? (*before)->buffer.GetNested() : nullptr;
    auto nested = std::make_unique<CIncrementalMemDataObject>(nestedBefore);
    const bool complete = object.Serialize(*nested);

    // If a nested {a, b} is now written as {a}, it still counts as unchanged, but its cell list is
    // shorter, so it gets a cell of its own below.
    unchanged_ &= nested->IsUnchanged();
    // Unchanged is not enough: the previous object may hold values that are no longer written, and sharing it
    // would bring them back.
    if (nestedBefore && nested->cells_ == nestedBefore->cells_) {
        Put(*before);
        return complete;
    }
    // The previous object may die before this one, and was only needed for the comparison.
    nested->SetPrevious(nullptr);
    PutNested(name, std::move(nested));
    return complete;
}

bool CIncrementalMemDataObject::SetDifference(const CIncrementalMemDataObject& from,
                                              const CIncrementalMemDataObject& to) {
    // Undo passes the newer state as `from` and Redo the older, so a link in either direction will
    // do.
    if (from.previous_ != &to && to.previous_ != &from) return false;
    CollectChanges(from, to);
    return true;
}

void CIncrementalMemDataObject::CollectChanges(const CMemDataObject& from, const CMemDataObject& to) {
    Clear();
    incremental_ = false;
    for (const Cell& cell : to.cells_) {
        const Cell* const old = from.FindCell(cell->name.c_str());
        // The same cell is equal without a look at its bytes. IsEqual refuses objects, so those in
        // different cells go on to the nested comparison.
        if (old && (*old == cell || (*old)->buffer.IsEqual(cell->buffer))) {
            incremental_ = true;
            continue;
        }
        const CMemDataObject* const oldNested = old ? (*old)->buffer.GetNested() : nullptr;
        const CMemDataObject* const newNested = cell->buffer.GetNested();
        if (!oldNested || !newNested) {
            Put(cell);
            continue;
        }
        auto nested = std::make_unique<CIncrementalMemDataObject>();
        nested->CollectChanges(*oldNested, *newNested);
        // A nested object without any values leaves its flag false, so it is put rather than
        // skipped.
        incremental_ |= nested->incremental_;
        // Updated states hold equal objects in different cells.
        if (nested->incremental_ && nested->cells_.empty()) continue;
        PutNested(cell->name.c_str(), std::move(nested));
    }
}

bool IsSame(const ISerialize& a, const ISerialize& b) {
    CIncrementalMemDataObject first;
    a.Serialize(first);
    CIncrementalMemDataObject second(&first);
    b.Serialize(second);
    return second.IsUnchanged();
}

} // namespace Brisk::Serialization
