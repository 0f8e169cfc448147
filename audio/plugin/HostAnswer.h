#pragma once

namespace Brisk::Audio::Plugin {

// What the host says to one question during a block: it is asked once, when somebody wants to know. Audio
// thread.
template <class Values>
class THostAnswer {
public:
    // `ask` gets the values to fill in. All are 0 when it answers false.
    template <class Ask>
    const Values& Get(Ask ask) {
        if (!asked_ && !ask(values_)) values_ = {};
        asked_ = true;
        return values_;
    }

private:
    Values values_{};
    bool asked_ = false;
};

} // namespace Brisk::Audio::Plugin
