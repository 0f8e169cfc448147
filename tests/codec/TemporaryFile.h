#pragma once

#include "tests/support/TemporaryFolder.h"

// A name for a file in a folder of its own; whatever lies there goes with the object.
struct TemporaryFile {
    std::string content() const { return TemporaryFolder::Read(path); }

    const TemporaryFolder folder;
    const std::string path = (folder.path / "file").string();
};
