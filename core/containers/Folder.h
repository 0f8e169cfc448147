#pragma once

#include "core/CharString.h"
#include "core/containers/InterfaceVector.h"

namespace Brisk::Containers {

// A named node of a tree with items.
template <class I>
class IFolder {
public:
    virtual ~IFolder() = default;
    virtual const char* GetName() const = 0;
    virtual const IConstVector<I>& GetItems() const = 0;
    virtual const IConstVector<IFolder>& GetFolders() const = 0;
};

template <class C, class I = C>
class Folder : public virtual IFolder<I> {
public:
    explicit Folder(const char* name) : name_(name) {}

    const char* GetName() const override { return name_; }
    const IConstVector<I>& GetItems() const override { return items_; }
    const IConstVector<IFolder<I>>& GetFolders() const override { return folders_; }

    void AddItem(C item) { items_.Add(std::move(item)); }
    // The new folder stays this one's.
    Folder& AddFolder(const char* name) { return folders_.Emplace(name); }

private:
    Core::CCharString name_;
    Vector<I, C> items_;
    CoreUtilities::TCollection<Folder, IFolder<I>> folders_;
};

} // namespace Brisk::Containers
