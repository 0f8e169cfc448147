/*
 * Keeps the states of one object in a list, with current_ marking the one in force. StoreState
 * serializes the object into a new state that shares equal values with the current one, and cuts
 * off what could be redone. Undo and Redo step current_ by one and deserialize that state, or just
 * its difference, into the object.
 */
#include "core/serialization/HistoryManager.h"

#include <iterator>
#include <utility>

namespace Brisk::Serialization {

bool CIncrementalHistoryManager::CanRedo() const {
    return !states_.empty() && current_->get() != states_.back().get();
}

bool CIncrementalHistoryManager::CanUndo() const {
    return !states_.empty() && current_->get() != states_.front().get();
}

void CIncrementalHistoryManager::Undo() {
    if (!observed_ || !CanUndo()) return;
    // Events fire only on a flip: with three states, undoing from the third announces redo, and
    // undoing from the second announces that undo ran out.
    const bool couldRedo = CanRedo();
    restoring_ = true;
    MoveTo(std::prev(current_));
    if (!CanUndo()) undoChanged_.Notify();
    if (!couldRedo) redoChanged_.Notify();
    restoring_ = false;
}

void CIncrementalHistoryManager::Redo() {
    if (!observed_ || !CanRedo()) return;
    const bool couldUndo = CanUndo();
    restoring_ = true;
    MoveTo(std::next(current_));
    if (!CanRedo()) redoChanged_.Notify();
    if (!couldUndo) undoChanged_.Notify();
    restoring_ = false;
}

void CIncrementalHistoryManager::MoveTo(States::iterator target) {
    // current_ moves before the object reads, so CanUndo and CanRedo already answer for the new
    // state.
    const State& left = **std::exchange(current_, target);
    State difference;
    const bool isDifference = incremental_ && difference.SetDifference(left, **target);
    observed_->DeSerialize(isDifference ? difference : **target);
}

void CIncrementalHistoryManager::StoreState() {
    if (!observed_ || maxCount_ == 0) return;
    const bool couldUndo = CanUndo();
    const bool couldRedo = CanRedo();

    auto state = std::make_unique<State>(states_.empty() ? nullptr : current_->get());
    observed_->Serialize(*state);
    if (state->IsUnchanged()) return;

    if (!states_.empty()) states_.erase(std::next(current_), states_.end());
    // Counted after the cut: with a limit of 3, three states and one undo, two remain and nothing
    // is dropped.
    const bool isFull = maxCount_ > 0 && states_.size() >= static_cast<size_t>(maxCount_);
    current_ = states_.insert(states_.end(), std::move(state));
    if (isFull) DropOldest();

    historyChanged_.Notify();
    if (!couldUndo && CanUndo()) undoChanged_.Notify();
    if (couldRedo) redoChanged_.Notify();
}

void CIncrementalHistoryManager::DropOldest() {
    states_.pop_front();
    // The new front still pointed to the state just destroyed.
    states_.front()->SetPrevious(nullptr);
}

void CIncrementalHistoryManager::UpdateCurrentState() {
    if (!observed_) return;
    if (states_.empty()) return StoreState();
    State& state = **current_;
    state.Clear();
    // Clear has marked the state as changed; this starts the comparison with its predecessor
    // afresh.
    state.ResetUnchanged();
    observed_->Serialize(state);
}

void CIncrementalHistoryManager::Clear() {
    const bool couldUndo = CanUndo();
    const bool couldRedo = CanRedo();
    states_.clear();
    current_ = states_.end();
    if (couldRedo) redoChanged_.Notify();
    if (couldUndo) undoChanged_.Notify();
}

} // namespace Brisk::Serialization
