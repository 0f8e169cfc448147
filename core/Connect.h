#pragma once

namespace Brisk::Core {

// Drops the object's connections to others.
class IDisconnect {
public:
    virtual ~IDisconnect() = default;
    virtual void Disconnect() = 0;
};

// An object that follows one T, and can be moved to another. The T is not owned.
template <class T>
class TIConnect {
public:
    virtual ~TIConnect() = default;
    virtual void Connect(T& object) = 0;
};

} // namespace Brisk::Core
