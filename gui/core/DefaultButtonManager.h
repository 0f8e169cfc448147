#pragma once

#include <memory>
#include <vector>

namespace Brisk::GUI {

class IButton;

// Decides which button of a window the Return key presses: the one that had the focus last, or the one that
// the dialog chose. Buttons are not owned; those that die leave the list by themselves.
class CDefaultButtonManager {
public:
    CDefaultButtonManager();
    CDefaultButtonManager(const CDefaultButtonManager&) = delete;
    CDefaultButtonManager& operator=(const CDefaultButtonManager&) = delete;
    ~CDefaultButtonManager();

    void AddButton(IButton* button);
    // Adds the button when it is new. Null forgets the default; the button stays drawn as it is.
    void SetDefaultButton(IButton* button);
    // Null when there is none.
    IButton* GetDefaultButton() const { return current_; }
    void Clear();

private:
    class CButtonFocusCommand;

    void Forget(const IButton* button);

    IButton* current_ = nullptr;
    std::vector<std::unique_ptr<CButtonFocusCommand>> buttons_;
};

} // namespace Brisk::GUI
