/*
 * Turns a plug-in's facts into named constants and skin files into models. The plug-in's own model
 * takes two readings of one file by the same factory: the first yields an exposure, then the
 * objects of the plug-in and of up to two other models are put into the model under that exposure,
 * and the second reading works with them in place. Parser, factory and exposure last only as long
 * as the call.
 */
#include "skin/model/PluginModel.h"

#include "audio/plugin/AudioPluginDataPath.h"
#include "audio/plugin/AudioPluginFilePaths.h"
#include "core/ValueToString.h"
#include "skin/model/ModelMerging.h"
#include "skin/model/PluginExposure.h"
#include "skin/model/SkinModelFactory.h"

namespace Brisk::AppEngine {

void DefinePluginConstants(const Audio::Plugin::IPluginGUIConnections& connections,
                           Containers::INamedAttributes& constants) {
    // A null list counts as 0, so the names set straight from a list below are always defined.
    // Those inside the conditions are left alone when their source is null.
    const auto setCount = [&](const char* name, const Containers::IConstCount* objects) {
        Core::CCharString count;
        Core::ValueToString(objects ? objects->GetCount() : 0, count);
        constants.SetValue(name, count.GetString());
    };
    if (const auto* const layout = connections.GetProcessInfo()) {
        setCount("PLUGIN_AUDIO_INPUTS_COUNT", &layout->GetInputs());
        setCount("PLUGIN_AUDIO_OUTPUTS_COUNT", &layout->GetOutputs());
    }
    if (const auto* const product = connections.GetProductInfo()) {
        constants.SetValue("PLUGIN_NAME", product->GetName());
        constants.SetValue("PLUGIN_VERSION", product->GetVersion());
        constants.SetValue("PLUGIN_COPYRIGHT", product->GetCopyright());
        constants.SetValue("PLUGIN_MANUFACTURER", product->GetManufacturer());
    }
    constants.SetValue("PLUGIN_DATA_PATH", Audio::Plugin::GetPluginDataFolderPath().c_str());
    if (const auto* const paths = connections.GetDataPaths())
        constants.SetValue("PLUGIN_USER_DOCUMENTS_PATH", paths->GetUserDataFolderPath());
    setCount("PLUGIN_INPUT_PARAMS_COUNT", connections.GetInputParams());
    setCount("PLUGIN_INPUT_CURVES_COUNT", connections.GetInputCurves());
    setCount("PLUGIN_INPUT_SURFACES_COUNT", connections.GetInputSurfaces());
    setCount("PLUGIN_INPUT_CUSTOM_PROPERTIES_COUNT", connections.GetInputCustomProperties());
    setCount("PLUGIN_OUTPUT_PARAMS_COUNT", connections.GetOutputParams());
    setCount("PLUGIN_PRIVATE_OUTPUT_PARAMS_COUNT", connections.GetPrivateOutputParams());
    setCount("PLUGIN_OUTPUT_CURVES_COUNT", connections.GetOutputCurves());
    setCount("PLUGIN_OUTPUT_SURFACES_COUNT", connections.GetOutputSurfaces());
    setCount("PLUGIN_OUTPUT_CUSTOM_PROPERTIES_COUNT", connections.GetOutputCustomProperties());
}

bool BuildPluginSkinModel(const char* path, CSkinModel& model,
                          const Audio::Plugin::IPluginGUIConnections& connections, Core::IMessageLog& log,
                          Core::ICommand* inputsListener, Core::ICommand* filteredInputsListener,
                          ISkinModel* first, ISkinModel* second) {
    CSkinParser parser(&log);
    CSkinModelFactory factory(&log, &parser, &model);
    // The constants go in ahead of PreParse, so that both readings of the file run with the same
    // ones.
    DefinePluginConstants(connections, factory.GetNamedConstants());
    // First which objects the file refers to, then these objects, then what the file makes of them.
    if (!factory.PreParse(path)) return false;
    const ISkinModelExposure& exposure = factory.GetExposure();
    // Only the two input listeners are given, so both MIDI listeners stay null. With false,
    // parameters are not looked at on every tick.
    ExposePluginModel(connections, model, &exposure, {inputsListener, filteredInputsListener}, false);
    for (ISkinModel* other : {first, second})
        if (other) ExposeSubModel(model, *other, &exposure);
    return factory.Parse(path, true);
}

bool LoadSkinModel(const char* path, CSkinModel& model, Core::IMessageLog& log) {
    CSkinParser parser(&log);
    // One reading is enough here, as no objects from elsewhere have to be put into the model
    // first.
    return CSkinModelFactory(&log, &parser, &model).Parse(path, true);
}

} // namespace Brisk::AppEngine
