#pragma once

// What the test module exports: a skin that separates at once.
struct CSkinFunctions {
    void* (*open)();
    void (*close)(void* skin);
};

constexpr char SkinEntry[] = "GetSkinFunctions";
using SkinEntryPoint = CSkinFunctions (*)();
