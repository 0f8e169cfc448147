/*
 * Gives the tests a filter whose bus layouts, latency and tail they can set, and a GUI that
 * listens to one parameter. The filter's hooks run ahead of the meter's own work: onInit with each
 * initialisation, onTransport with each block, and an empty hook is skipped. The GUI moves its
 * subscription whenever its connections change.
 */
#pragma once

#include "tests/audio/plugin/MeterFilter.h"
#include "tests/audio/plugin/TestGUI.h"

#include <algorithm>
#include <functional>
#include <vector>

// What the tests of the formats put into a plug-in.
namespace Brisk::Audio::DSP {

// Runs a function of the test with each block, and with each initialisation.
class CWrappedFilter : public CMeterFilter {
public:
    explicit CWrappedFilter(const std::vector<CIOConfiguration>& layouts = {{1, 2, "Mono"},
                                                                            {2, 2, "Stereo"}}) {
        // SetSize comes first, because std::copy writes into existing items and adds none. The
        // main buses and channels are brought up to date only once the layouts are in place.
        processInfo_.GetIOConfigurations().SetSize(static_cast<int32_t>(layouts.size()));
        std::copy(layouts.begin(), layouts.end(), processInfo_.GetIOConfigurations().GetItems().begin());
        processInfo_.UpdateMainBuses();
        processInfo_.UpdateMainChannels();
        hostOutputParams_.GetAt(0).SetName("A name that is far too long");
        hostOutputParams_.GetAt(0).SetUnit("dB");
    }
    const IConstFilterProductInfo& GetProductInfo() const override { return productInfo; }
    const IProcessInfo& GetProcessInfo() const override { return processInfo_; }
    void SetLatency(int32_t frames) { latency_ = frames; }
    void SetTail(int32_t frames) { tailSize_ = frames; }

    CFilterProductInfo productInfo{"Maker", "Short", "1.2", "", "", 2, "Long name"};
    std::function<void(const ITransportInfo*)> onTransport;
    std::function<void()> onInit;

protected:
    void OnInit(const CFilterInitInfo& info) override {
        if (onInit) onInit();
        CMeterFilter::OnInit(info);
    }
    void DoProcess(const CProcessContext& context) override {
        if (onTransport) onTransport(context.transport);
        CMeterFilter::DoProcess(context);
    }

private:
    CProcessInfo processInfo_;
};

} // namespace Brisk::Audio::DSP

namespace Brisk::Audio::Plugin {

// Listens to "Bypass" as long as it is connected.
class CListeningGUI : public CTestGUI {
public:
    void SetConnections(const CGUIConnections* given) override {
        // GetEvent reads the connections held at that moment, so the old event must be left before
        // the base class puts the new connections in place, and the new one is joined only after
        // that. Without input parameters there is no event to ask for.
        if (connections.inputParams) GetEvent().DisconnectAll(&listener_);
        CTestGUI::SetConnections(given);
        if (connections.inputParams) GetEvent().Connect(listener_);
    }

private:
    Core::IEventProvider& GetEvent() { return connections.inputParams->GetAt(0).GetValueChangedEvent(); }
    void OnChanged() {}

    Core::TCommand<CListeningGUI> listener_{this, &CListeningGUI::OnChanged};
};

} // namespace Brisk::Audio::Plugin
