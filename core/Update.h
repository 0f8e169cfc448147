#pragma once

namespace Brisk::Core {

// An object that reads again what it depends on.
class IUpdate {
public:
    virtual ~IUpdate() = default;
    virtual void Update() = 0;
};

} // namespace Brisk::Core
