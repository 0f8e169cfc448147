/*
 * Deletes a folder with its contents and ignores any failure.
 */
#include "tests/support/TemporaryFolder.h"

void TemporaryFolder::Remove(const std::filesystem::path& folder) {
    std::error_code error;
    std::filesystem::remove_all(folder, error);
}
