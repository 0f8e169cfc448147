#pragma once

#include "platform/win32/WindowsApi.h"

#include <utility>
#include <vector>

// How many more objects the system would give this program, and how many handles the program has.
inline std::pair<size_t, DWORD> CountObjects() {
    std::vector<HBRUSH> brushes;
    while (const HBRUSH brush = CreateSolidBrush(0))
        brushes.push_back(brush);
    for (const HBRUSH brush : brushes)
        DeleteObject(brush);
    DWORD handles = 0;
    GetProcessHandleCount(GetCurrentProcess(), &handles);
    return {brushes.size(), handles};
}
