#pragma once

// What the test module exports: an editor like that of a plug-in.
struct CEditorFunctions {
    // Null when there is no editor in that view.
    void* (*open)(void* parentView);
    int (*getClicks)(void* editor);
    void (*close)(void* editor);
};

constexpr char EditorEntry[] = "GetEditorFunctions";
using EditorEntryPoint = CEditorFunctions (*)();
