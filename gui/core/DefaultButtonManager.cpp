#include "gui/core/DefaultButtonManager.h"

#include "gui/core/Button.h"

#include <algorithm>

namespace Brisk::GUI {

// Stands for a button on the list and makes it the default whenever its focus changes. Touches only the
// events of a button that is going.
class CDefaultButtonManager::CButtonFocusCommand : public virtual Core::ICommand {
public:
    CButtonFocusCommand(CDefaultButtonManager& manager, IButton* button)
        : manager_(manager),
          button_(button),
          focusChangedEvent_(button->GetFocusChangedEvent()),
          deletedEvent_(button->GetDeletedEvent()) {
        focusChangedEvent_.Connect(this);
        deletedEvent_.Connect(deletedCommand_);
    }
    ~CButtonFocusCommand() override {
        focusChangedEvent_.DisconnectAll(this);
        deletedEvent_.DisconnectAll(&deletedCommand_);
    }

    void Execute() override { manager_.SetDefaultButton(button_); }
    const IButton* GetButton() const { return button_; }

private:
    void OnDeleted() { manager_.Forget(button_); }

    CDefaultButtonManager& manager_;
    IButton* button_;
    Core::IEventProvider& focusChangedEvent_;
    Core::IEventProvider& deletedEvent_;
    Core::TCommand<CButtonFocusCommand> deletedCommand_{this, &CButtonFocusCommand::OnDeleted};
};

CDefaultButtonManager::CDefaultButtonManager() = default;
CDefaultButtonManager::~CDefaultButtonManager() = default;

void CDefaultButtonManager::AddButton(IButton* button) {
    buttons_.push_back(std::make_unique<CButtonFocusCommand>(*this, button));
}

void CDefaultButtonManager::SetDefaultButton(IButton* button) {
    if (!button) {
        current_ = nullptr;
        return;
    }
    const bool known = std::any_of(buttons_.begin(), buttons_.end(),
                                   [&](const auto& entry) { return entry->GetButton() == button; });
    if (!known) AddButton(button);
    if (current_) current_->SetDefault(false);
    button->SetDefault(true);
    current_ = button;
}

void CDefaultButtonManager::Clear() {
    current_ = nullptr;
    buttons_.clear();
}

void CDefaultButtonManager::Forget(const IButton* button) {
    if (current_ == button) current_ = nullptr;
    buttons_.erase(std::remove_if(buttons_.begin(), buttons_.end(),
                                  [&](const auto& entry) { return entry->GetButton() == button; }),
                   buttons_.end());
}

} // namespace Brisk::GUI
