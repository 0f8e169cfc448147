#include "skin/parser/SkinLoad.h"

#include <algorithm>

namespace Brisk::AppEngine {
namespace {

// Collections inside each other: more than any skin has, and far from the end of the stack.
constexpr int MaxDepth = 24;
// An item without content takes as long as many elements.
constexpr size_t ItemWork = 16 << 10;

} // namespace

thread_local CSkinLoad* CSkinLoad::current_ = nullptr;

CSkinLoad::CSkinLoad(Core::IMessageLog* log, size_t maxWork)
    : outer_(current_),
      whole_(outer_ ? outer_->whole_ : *this),
      log_(log),
      depth_(outer_ ? outer_->depth_ + 1 : 0),
      work_(maxWork) {
    current_ = this;
    if (depth_ == MaxDepth) whole_.Stop("too many collections inside each other");
}

CSkinLoad::~CSkinLoad() { current_ = outer_; }

bool CSkinLoad::BeginItem() const { return depth_ < MaxDepth && Spend(ItemWork); }

bool CSkinLoad::Spend(size_t work) {
    if (!current_) return true;
    CSkinLoad& whole = current_->whole_;
    if (work > whole.work_) whole.Stop("the skin grows too large");
    whole.work_ -= std::min(work, whole.work_);
    return !whole.isStopped_;
}

void CSkinLoad::Stop(const char* fault) {
    if (!isStopped_ && log_) log_->AddMessage(0, fault);
    isStopped_ = true;
}

} // namespace Brisk::AppEngine
