#pragma once

#include "core/Connect.h"
#include "core/EventListener.h"
#include "datamodel/CaptureValues.h"

#include <memory>

namespace Brisk::DataModel::Objects {

// A text that a skin lets the user type but never gets, such as the key of an account. Skins find such an
// object as a read-only string, which tells no more than whether there is a text; so links, scripts, saved
// states, the history and the clipboard get no more either.
//
// Disconnect lets go of where the text is kept, which may die then.
class ISecretString : public virtual Core::IDisconnect {
public:
    static constexpr const char* InterfaceId = "{EA89E94E-E010-4F90-8F77-ECE8B11DD07F}";

    // For the field in which the user types, and nothing else. It holds what he types until he is done, and
    // then is empty again. Leaving it as it is changes nothing.
    virtual ICaptureString& GetInput() = 0;
    // For the application alone.
    virtual IConstCaptureString& GetSecret() = 0;
};

// A text of the plug-in's own models that skins only get as an ISecretString.
class CKeptSecret : public CCaptureString {};

class CSecretString : public TConstCaptureObject<const char*, IConstStringInfo, CStringInfo>,
                      public virtual ISecretString {
public:
    // What stands for any text.
    static constexpr const char* Mask = "********";

    explicit CSecretString(std::unique_ptr<ICaptureString> secret);

    const char* GetValue() const override { return isSet_ ? Mask : ""; }
    ICaptureString& GetInput() override { return input_; }
    IConstCaptureString& GetSecret() override { return *secret_; }
    void Disconnect() override;

private:
    class CInput : public CCaptureString {
    public:
        explicit CInput(ICaptureString& secret) : secret_(secret) {}
        void BeginCapture() override;
        void EndCapture() override;
        // An empty text removes the secret, although the field is empty from the start.
        void SetValue(const char* text) override;

    private:
        void StoreValue(const char* text) override;

        ICaptureString& secret_;
    };

    bool HasText() const;
    void OnSecretChanged();

    std::unique_ptr<ICaptureString> secret_;
    CInput input_;
    // Notifies nothing else: how often a text changes tells its length.
    bool isSet_;
    Core::TEventListener<CSecretString> listener_{this, &CSecretString::OnSecretChanged,
                                                  &secret_->GetValueChangedEvent()};
};

} // namespace Brisk::DataModel::Objects
