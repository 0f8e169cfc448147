#pragma once

#include "core/containers/InterfaceVector.h"
#include "core/system/MTEventProvider.h"
#include "datamodel/CaptureEvents.h"
#include "datamodel/ParamInfo.h"

#include <AudioToolbox/AudioToolbox.h>

#include <memory>

namespace Brisk::Audio::AUHost {

// A parameter of a hosted Audio Unit. Its value is always the unit's own. Whoever changes it, here or in the
// unit, all listeners of the unit hear of it on the GUI thread, those of this object among them.
//
// Any thread reads and sets values; the rest belongs to the GUI thread.
class CAUHostParamAdapter
    : public DataModel::TCaptureEvents<DataModel::Objects::ICaptureParam, System::CMTEventProvider> {
public:
    // Describes the parameter as the unit did when it was attached.
    class CAUParamInfoAdapter;

    CAUHostParamAdapter();
    ~CAUHostParamAdapter() override;

    // Null detaches, which must happen before the unit closes. The value is 0 then.
    void Attach(AudioUnit unit, AudioUnitParameterID id);

    const DataModel::Objects::IConstParamInfo& GetInfo() const override;
    double GetValue() const override;
    void SetValue(double value) override;
    void BeginCapture() override;
    void EndCapture() override;

private:
    class CUnitParameter;

    static void OnEvent(void* userData, void* object, const AudioUnitEvent* event, UInt64 hostTime,
                        AudioUnitParameterValue value);
    void Listen();

    // Copies of the description share it, and may live longer than the unit.
    const std::shared_ptr<CUnitParameter> parameter_;
    const std::unique_ptr<CAUParamInfoAdapter> info_;
    AUEventListenerRef listener_ = nullptr;
};

// All global parameters of a unit, in its order.
class CAUHostParamsAdapter
    : public CoreUtilities::TCollection<CAUHostParamAdapter, DataModel::Objects::ICaptureParam,
                                        Containers::IVector<DataModel::Objects::ICaptureParam>> {
public:
    // Without a unit there are none.
    explicit CAUHostParamsAdapter(AudioUnit unit);

    // Before the unit closes.
    void Detach();
};

} // namespace Brisk::Audio::AUHost
