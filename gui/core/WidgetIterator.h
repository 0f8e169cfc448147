#pragma once

#include "core/Iterator.h"
#include "gui/core/Object.h"

namespace Brisk::GUI {

// Walks the children of a widget from the bottom up. Children are looked up at every step; views that the
// framework did not make are given a widget.
class CWidgetIterator : public virtual Containers::IIterator<IWidget> {
public:
    explicit CWidgetIterator(const IWidget& parent) : parent_(parent) {}

    bool IsEnd() const override { return !current_; }
    void Stop() override { current_ = nullptr; }
    void First() override { MoveTo(0); }
    void Next() override { MoveTo(index_ + 1); }
    IWidget& GetCurrent() const override { return *current_; }
    void Last();
    void Previous() { MoveTo(index_ - 1); }

private:
    void MoveTo(int index);

    const IWidget& parent_;
    IWidget* current_ = nullptr;
    int index_ = -1;
};

} // namespace Brisk::GUI
