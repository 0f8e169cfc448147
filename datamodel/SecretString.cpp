/*
 * Shows skins a mask in place of a secret text and passes what the user types on to the secret.
 * The input stores typed text in the secret, whose change event then comes back to decide whether
 * the mask is shown.
 */
#include "datamodel/SecretString.h"

namespace Brisk::DataModel::Objects {

CSecretString::CSecretString(std::unique_ptr<ICaptureString> secret)
    : secret_(std::move(secret)), input_(*secret_), isSet_(HasText()) {
    for (CStringInfo* const info : {&info_, &input_.GetInfo()}) {
        info->SetName(secret_->GetInfo().GetName());
        info->SetComment(secret_->GetInfo().GetComment());
    }
}

void CSecretString::Disconnect() {
    if (auto* const proxy = dynamic_cast<Core::IDisconnect*>(secret_.get())) proxy->Disconnect();
}

bool CSecretString::HasText() const {
    const char* const text = secret_->GetValue();
    return text && *text;
}

// Going from "abc" to "abcd" leaves the flag at true, so nobody hears of it.
void CSecretString::OnSecretChanged() {
    const bool isSet = HasText();
    if (std::exchange(isSet_, isSet) != isSet) valueChangedEvent_.Notify();
}

void CSecretString::CInput::BeginCapture() {
    secret_.BeginCapture();
    CCaptureString::BeginCapture();
}

void CSecretString::CInput::EndCapture() {
    // Emptied directly, since SetValue would pass the empty text on and remove the secret.
    holder_.Set("");
    valueChangedEvent_.Notify();
    secret_.EndCapture();
    // Last: whoever hears of it may end the skin.
    CCaptureString::EndCapture();
}

void CSecretString::CInput::SetValue(const char* text) {
    // A text equal to the field's still has to reach the secret.
    holder_.Differs(text) ? CCaptureString::SetValue(text) : StoreValue(text);
}

void CSecretString::CInput::StoreValue(const char* text) {
    // Without a gesture nobody would empty the field.
    if (IsCaptured()) holder_.Set(text);
    secret_.SetValue(text);
}

} // namespace Brisk::DataModel::Objects
