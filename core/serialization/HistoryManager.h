#pragma once

#include "core/EventProvider.h"
#include "core/serialization/DataStream.h"
#include "core/serialization/IncrementalMemDataObject.h"

#include <cstdint>
#include <list>
#include <memory>

namespace Brisk::Serialization {

// Undo and redo of one object.
class IHistoryManager {
public:
    virtual ~IHistoryManager() = default;
    virtual bool CanRedo() const = 0;
    virtual bool CanUndo() const = 0;
    virtual void Redo() = 0;
    virtual void Undo() = 0;
    // Captures the object as a new state, if anything changed.
    virtual void StoreState() = 0;
    // Captures the object into the current state again; nothing is applied to the object.
    virtual void UpdateCurrentState() = 0;
    virtual void Clear() = 0;
    // True while Undo or Redo applies a state: the object's changes are then no reason to store one.
    virtual bool IsRestoring() const = 0;
    virtual Core::IEventProvider& GetRedoAvailabilityChangedEvent() const = 0;
    virtual Core::IEventProvider& GetUndoAvailabilityChangedEvent() const = 0;
    // After each stored state.
    virtual Core::IEventProvider& GetHistoryChangedEvent() const = 0;
};

// Keeps states that share what did not change between them. For the thread that owns the observed object.
class CIncrementalHistoryManager : public virtual IHistoryManager {
public:
    // The observed object is not owned. Without one nothing happens.
    explicit CIncrementalHistoryManager(ISerializable* observed) : observed_(observed) {}
    CIncrementalHistoryManager(const CIncrementalHistoryManager&) = delete;
    CIncrementalHistoryManager& operator=(const CIncrementalHistoryManager&) = delete;

    bool CanRedo() const override;
    bool CanUndo() const override;
    void Redo() override;
    void Undo() override;
    void StoreState() override;
    void UpdateCurrentState() override;
    void Clear() override;
    bool IsRestoring() const override { return restoring_; }
    Core::IEventProvider& GetRedoAvailabilityChangedEvent() const override { return redoChanged_; }
    Core::IEventProvider& GetUndoAvailabilityChangedEvent() const override { return undoChanged_; }
    Core::IEventProvider& GetHistoryChangedEvent() const override { return historyChanged_; }

    // -1 is unlimited, 0 turns the history off. The states there are stay.
    void SetMaxCount(int32_t count) { maxCount_ = count; }
    // Whether Undo and Redo give the object only the values that differ between two states.
    void SetIncremental(bool incremental) { incremental_ = incremental; }

private:
    using State = CIncrementalMemDataObject;
    using States = std::list<std::unique_ptr<State>>;

    void MoveTo(States::iterator target);
    void DropOldest();

    ISerializable* observed_;
    // Oldest first.
    States states_;
    // The end only while there are no states.
    States::iterator current_ = states_.end();
    mutable Core::CEventProvider redoChanged_;
    mutable Core::CEventProvider undoChanged_;
    mutable Core::CEventProvider historyChanged_;
    int32_t maxCount_ = -1;
    bool incremental_ = false;
    bool restoring_ = false;
};

} // namespace Brisk::Serialization
