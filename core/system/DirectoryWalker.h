#pragma once

#include "core/CharString.h"
#include "core/Iterator.h"

#include <memory>

namespace Brisk::System {

// Walks the names in a folder, files and folders alike, "." and ".." included, in the order of the system.
// Nothing is opened before First, which may be called again to start over.
class CDirectoryWalker : public virtual Containers::IConstValueIterator<const char*> {
public:
    explicit CDirectoryWalker(const char* folder);
    // Copies the folder, not the walk.
    CDirectoryWalker(const CDirectoryWalker& other);
    CDirectoryWalker& operator=(const CDirectoryWalker&) = delete;
    ~CDirectoryWalker() override;

    bool IsEnd() const override { return !search_; }
    void Stop() override;
    void First() override;
    void Next() override;
    // Valid until the walk moves on; null at the end.
    const char* GetCurrent() const override;

private:
    struct Search;

    Core::CCharString folder_;
    std::unique_ptr<Search> search_;
};

} // namespace Brisk::System
