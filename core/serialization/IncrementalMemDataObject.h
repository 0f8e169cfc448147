#pragma once

#include "core/serialization/MemDataObject.h"

namespace Brisk::Serialization {

// One state of the undo history. It shares every value, nested objects included, that equals the previous
// state's value of the same name, so a state costs only what changed.
class CIncrementalMemDataObject : public CMemDataObject {
public:
    // The previous state is not owned and may be null.
    explicit CIncrementalMemDataObject(const CMemDataObject* previous = nullptr) { SetStart(previous); }
    CIncrementalMemDataObject(const CIncrementalMemDataObject&) = delete;

    // True for a difference that leaves values out.
    bool IsIncremental() const override { return incremental_; }
    bool WriteObject(const char* name, const ISerialize& object) override;
    void Clear() override;

    const CMemDataObject* GetPrevious() const { return previous_; }
    void SetPrevious(const CMemDataObject* previous);

    // True while every value written so far equals the previous state's. Values that are no longer written do
    // not count as a change.
    bool IsUnchanged() const { return unchanged_; }
    void ResetUnchanged() { unchanged_ = previous_ != nullptr; }

    // Takes the values of `to` that differ from those of `from`. False unless one of the two states follows
    // the other.
    bool SetDifference(const CIncrementalMemDataObject& from, const CIncrementalMemDataObject& to);

private:
    void SetStart(const CMemDataObject* previous) {
        previous_ = previous;
        ResetUnchanged();
    }
    void PutNested(const char* name, std::unique_ptr<CIncrementalMemDataObject> nested);
    void CollectChanges(const CMemDataObject& from, const CMemDataObject& to);

    bool incremental_ = false;
};

// Whether both write the same values.
bool IsSame(const ISerialize& a, const ISerialize& b);

} // namespace Brisk::Serialization
