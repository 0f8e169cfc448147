#pragma once

#include "sdk/aax/Guard.h"
#include "sdk/aax/Object.h"

// The plug-in's side of the GUI of an instance.
class AAX_CEffectGUI : public ACF_TObject<AAX_IEffectGUI> {
public:
    AAX_Result Initialize(AAX_IEffectParameters& parameters) override {
        parameters_ = &parameters;
        return AAX_Ok;
    }
    AAX_Result SetViewContainer(AAX_IViewContainer* container) override {
        return AAX_Guard([&] {
            if (!container && container_) DetachFromViewContainer();
            container_ = container;
            if (container) AttachToViewContainer();
            return AAX_Ok;
        });
    }

protected:
    // The host gives the GUI a place, or another one.
    virtual void AttachToViewContainer() = 0;
    // The place is about to go.
    virtual void DetachFromViewContainer() = 0;

    // Null before Initialize.
    AAX_IEffectParameters* GetEffectParameters() const { return parameters_; }
    // Null while there is none.
    AAX_IViewContainer* GetViewContainer() const { return container_; }

private:
    AAX_IEffectParameters* parameters_ = nullptr;
    AAX_IViewContainer* container_ = nullptr;
};
