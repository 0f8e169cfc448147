/*
 * Names the vector types for a filter's inputs and outputs and gathers pointers to the objects of
 * one plug-in instance in a passive record. Whoever fills the record writes its public fields;
 * readers go through the getters, which return a field as it is, without a test or a lock. The
 * record does no work of its own, so the objects behind the pointers must outlive its use.
 */
#pragma once

#include "audio/FilterProductInfo.h"
#include "audio/IOConfiguration.h"
#include "audio/plugin/AudioPluginCreationInfo.h"
#include "core/Value.h"
#include "core/containers/Vector.h"
#include "core/serialization/HistoryManager.h"
#include "datamodel/CaptureObjectFactory.h"

namespace Brisk::Audio::Plugin {

// Pointers are all that is kept of these, so declarations are enough here. Code that calls their
// methods has to include their own headers.
class IAudioPluginDataPath;
class IAudioPluginDefaultSettings;
class IAudioPluginModel;
class IMIDIController;
class IPresetsManager;

// Vectors of one object for each input or output of the filter.
template <class T, class InfoI>
using TIInputs = Containers::IVector<DataModel::TICaptureObjectFactory<T, InfoI>>;
// Built on the constant vector and the constant factory, where TIInputs has the changeable ones:
// inputs can be set through their vectors, outputs are there to be read.
template <class T, class InfoI>
using TIOutputs = Containers::IConstVector<DataModel::TIConstCaptureObjectFactory<T, InfoI>>;

using IInputParams = Containers::IVector<DataModel::Objects::ICaptureParam>;
using IInputStrings = TIInputs<const char*, DataModel::Objects::IConstStringInfo>;
using IInputCurves = TIInputs<const Math::IFunction&, DataModel::Objects::IConstCurveInfo>;
using IInputSurfaces = TIInputs<const Math::IBinaryFunction&, DataModel::Objects::IConstSurfaceInfo>;
using IInputCustomProperties =
    TIInputs<const DataModel::Objects::IDynamicPropertyValue&, DataModel::Objects::IConstCustomPropertyInfo>;

using IOutputParams = Containers::IConstVector<DataModel::Objects::IConstCaptureParam>;
using IOutputStrings = TIOutputs<const char*, DataModel::Objects::IConstStringInfo>;
using IOutputCurves = TIOutputs<const Math::IFunction&, DataModel::Objects::IConstCurveInfo>;
using IOutputSurfaces = TIOutputs<const Math::IBinaryFunction&, DataModel::Objects::IConstSurfaceInfo>;
using IOutputCustomProperties =
    TIOutputs<const DataModel::Objects::IDynamicPropertyValue&, DataModel::Objects::IConstCustomPropertyInfo>;

// Everything of a plug-in instance that its GUI and its models may use. The instance fills the record when it
// is attached to its wrapper; until then all pointers are null. What they point to belongs to the instance or
// to the wrapper.
class CGUIConnections {
public:
    // The getters do not test for null. A caller that may run before the record is filled has to
    // do so itself.
    const DSP::IConstFilterProductInfo* GetProductInfo() const { return productInfo; }
    const IPackageInfo* GetPackageInfo() const { return packageInfo; }
    const DSP::IProcessInfo* GetProcessInfo() const { return processInfo; }
    // This and the next three hand out the value object, not a number. A caller that copies the
    // number out has to ask the object again to learn of a change.
    Core::TIValue<int32_t>* GetConnectedInputsCount() const { return connectedInputsCount; }
    Core::TIValue<int32_t>* GetConnectedOutputsCount() const { return connectedOutputsCount; }
    Core::TIValue<int32_t>* GetInputBusesCount() const { return inputBusesCount; }
    Core::TIValue<int32_t>* GetOutputBusesCount() const { return outputBusesCount; }
    // The host's objects, "Bypass" first.
    IInputParams* GetInputParams() const { return inputParams; }
    IInputStrings* GetInputStrings() const { return inputStrings; }
    IInputCurves* GetInputCurves() const { return inputCurves; }
    IInputSurfaces* GetInputSurfaces() const { return inputSurfaces; }
    IInputCustomProperties* GetInputCustomProperties() const { return inputCustomProperties; }
    // Those that the host sees, too.
    const IOutputParams* GetOutputParams() const { return outputParams; }
    // Of the same type as GetOutputParams, so the compiler does not notice when the two are mixed
    // up. IsOutputCaptured looks its outputs up in the instance's private ones, and an index is
    // good for one vector only.
    const IOutputParams* GetPrivateOutputParams() const { return privateOutputParams; }
    const IOutputStrings* GetOutputStrings() const { return outputStrings; }
    const IOutputCurves* GetOutputCurves() const { return outputCurves; }
    const IOutputSurfaces* GetOutputSurfaces() const { return outputSurfaces; }
    const IOutputCustomProperties* GetOutputCustomProperties() const { return outputCustomProperties; }
    IAudioPluginModel* GetModel() const { return model; }
    // The whole state of the plug-in.
    Serialization::ISerializable* GetState() const { return state; }
    Serialization::IHistoryManager* GetHistory() const { return history; }
    IMIDIController* GetMIDIController() const { return midiController; }
    IAudioPluginDefaultSettings* GetDefaultSettings() const { return defaultSettings; }
    // While true, the MIDI settings are those that the user made for all instances.
    Core::TIValue<bool>* GetMIDIInputDefault() const { return midiInputDefault; }
    // A flag apart from that of the input, so the two directions can differ.
    Core::TIValue<bool>* GetMIDIOutputDefault() const { return midiOutputDefault; }
    IPresetsManager* GetPresetsManager() const { return presetsManager; }
    const IAudioPluginDataPath* GetDataPaths() const { return dataPaths; }
    Core::TIValue<double>* GetSampleRate() const { return sampleRate; }
    // A double like the sample rate, so a caller that needs a whole number of frames has to
    // convert it.
    Core::TIValue<double>* GetMaxBlockSize() const { return maxBlockSize; }
    // Returned by value, unlike the rest: a caller that keeps the result does not see later
    // changes to the record.
    CAudioPluginOptions GetOptions() const { return options; }
    // To be run on the GUI thread every now and then; null when there is no need.
    Core::ICommand* GetGUIRefreshCommand() const { return guiRefreshCommand; }

    // The fields are raw pointers and the record deletes none of them. A copy of the record shares
    // the same objects, and one made before the record was filled keeps its nulls. A new field
    // needs a null initializer and a getter, to keep to the same rule.
    const DSP::IConstFilterProductInfo* productInfo = nullptr;
    const IPackageInfo* packageInfo = nullptr;
    const DSP::IProcessInfo* processInfo = nullptr;
    Core::TIValue<int32_t>* connectedInputsCount = nullptr;
    Core::TIValue<int32_t>* connectedOutputsCount = nullptr;
    Core::TIValue<int32_t>* inputBusesCount = nullptr;
    Core::TIValue<int32_t>* outputBusesCount = nullptr;
    IInputParams* inputParams = nullptr;
    IInputStrings* inputStrings = nullptr;
    IInputCurves* inputCurves = nullptr;
    IInputSurfaces* inputSurfaces = nullptr;
    IInputCustomProperties* inputCustomProperties = nullptr;
    // From here to outputCustomProperties the pointers are to const, so a reader of the record
    // cannot change an output through them.
    const IOutputParams* outputParams = nullptr;
    const IOutputParams* privateOutputParams = nullptr;
    const IOutputStrings* outputStrings = nullptr;
    const IOutputCurves* outputCurves = nullptr;
    const IOutputSurfaces* outputSurfaces = nullptr;
    const IOutputCustomProperties* outputCustomProperties = nullptr;
    IAudioPluginModel* model = nullptr;
    Serialization::ISerializable* state = nullptr;
    Serialization::IHistoryManager* history = nullptr;
    IMIDIController* midiController = nullptr;
    IAudioPluginDefaultSettings* defaultSettings = nullptr;
    Core::TIValue<bool>* midiInputDefault = nullptr;
    Core::TIValue<bool>* midiOutputDefault = nullptr;
    IPresetsManager* presetsManager = nullptr;
    const IAudioPluginDataPath* dataPaths = nullptr;
    Core::TIValue<double>* sampleRate = nullptr;
    Core::TIValue<double>* maxBlockSize = nullptr;
    // The one member that is not a pointer. What it holds before the record is filled is up to its
    // own type, so it cannot be tested for null like the others.
    CAudioPluginOptions options;
    // Null can be its regular state in a filled record too, so it does not tell whether the
    // instance has been attached.
    Core::ICommand* guiRefreshCommand = nullptr;
};

using IPluginGUIConnections = CGUIConnections;

} // namespace Brisk::Audio::Plugin
