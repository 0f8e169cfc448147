#pragma once

#include "audio/plugin/GUIConnections.h"
#include "core/containers/NamedAttributes.h"
#include "skin/model/SkinModel.h"

// Models that are built from files with a MODEL element. On the thread of the model. The log is told what is
// wrong with a file; the result is false when it could not be read.
namespace Brisk::AppEngine {

// Facts about the plug-in as constants for skins and models: PLUGIN_NAME, PLUGIN_INPUT_PARAMS_COUNT and so
// on.
void DefinePluginConstants(const Audio::Plugin::IPluginGUIConnections& connections,
                           Containers::INamedAttributes& constants);

// The plug-in's own model, which may use its objects and those of two other models on the same thread. The
// listeners, which may be null as the models may, are those for the plug-in's inputs; see CPluginListeners.
bool BuildPluginSkinModel(const char* path, CSkinModel& model,
                          const Audio::Plugin::IPluginGUIConnections& connections, Core::IMessageLog& log,
                          Core::ICommand* inputsListener, Core::ICommand* filteredInputsListener,
                          ISkinModel* first, ISkinModel* second);

bool LoadSkinModel(const char* path, CSkinModel& model, Core::IMessageLog& log);

} // namespace Brisk::AppEngine
