#pragma once

#include "datamodel/CaptureListeners.h"
#include "datamodel/ParamValueCurve.h"
#include "datamodel/links/LinkSwitch.h"
#include "datamodel/links/ParamMapping.h"

#include <array>
#include <cstdint>
#include <optional>

namespace Brisk::DataModel::Objects {

// Two parameters that follow each other: a change of either is written into the other, and the user's
// gestures on either are passed on to the other. Enabling, resuming and configuring bring the second in line
// with the first. While paused, only gestures are passed on.
//
// The parameters belong to others; the connection is disconnected or destroyed before they die.
class CCaptureParamConnection : public CLinkSwitch, public CParamTransfer {
public:
    // The second parameter comes first. Either may be null.
    CCaptureParamConnection(ICaptureParam* param2, ICaptureParam* param1);
    ~CCaptureParamConnection() override { Enable(false); }

    // An enabled connection goes on with the new parameter.
    void SetParam1(ICaptureParam* param) { SetParam(0, param); }
    void SetParam2(ICaptureParam* param) { SetParam(1, param); }
    void Disconnect() override;

    // The way from the first to the second; its inverse leads back.
    void SetResponseCurve(EParamValueCurve curve);
    // Whether a parameter takes back what the other one did not accept.
    void SetConstraint(bool constraint) { constraint_ = constraint; }

private:
    struct SSide {
        ICaptureParam* param = nullptr;
        // Leads to the other parameter.
        const Math::IFunction* function = nullptr;
        // After the last propagation.
        double lastValue = 0;
        bool captureForwarded = false;
        std::optional<TCaptureListeners<CCaptureParamConnection>> listeners;
    };

    void SetParam(size_t side, ICaptureParam* param);
    void OnSwitched(bool on) override;
    void OnMappingChanged() override {
        if (IsEnabled()) Propagate(0);
    }

    template <size_t Side>
    void Listen();
    template <size_t Side>
    void OnValueChanged() {
        const CTurn turn(*this);
        if (IsActive()) Propagate(Side);
    }
    template <size_t Side>
    void OnBeginCapture();
    template <size_t Side>
    void OnEndCapture();

    // Brings the value of one parameter to the other.
    void Propagate(size_t from);
    void Write(size_t from);
    void StoreLastValues();

    std::array<SSide, 2> sides_;
    bool constraint_ = false;
    int32_t depth_ = 0;
};

} // namespace Brisk::DataModel::Objects
