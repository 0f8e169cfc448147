#pragma once

namespace BriskExt::VSTPlugin {

// Whether editors live in a view of the system, which some hosts want to know, or in a window.
extern const bool EditorIsView;

} // namespace BriskExt::VSTPlugin
