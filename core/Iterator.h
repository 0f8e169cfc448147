#pragma once

namespace Brisk::Containers {

// Walks values, such as names. An iterator that an operation hands out is new and belongs to the caller.
template <class V>
class IConstValueIterator {
public:
    virtual ~IConstValueIterator() = default;
    // True past the last element.
    virtual bool IsEnd() const = 0;
    // Moves past the end and lets go of what the walk holds.
    virtual void Stop() = 0;
    virtual void First() = 0;
    virtual void Next() = 0;
    virtual V GetCurrent() const = 0;
};

// Walks elements and gives them by reference.
template <class T>
class IConstIterator : public IConstValueIterator<const T&> {};

template <class T>
class IIterator : public IConstValueIterator<T&> {};

// Walks in both directions; done until First or Last.
template <class T>
class I2WaysIterator {
public:
    virtual ~I2WaysIterator() = default;
    virtual bool IsDone() const = 0;
    virtual void First() = 0;
    virtual void Next() = 0;
    virtual void Last() = 0;
    virtual void Previous() = 0;
    virtual T& Current() const = 0;
};

} // namespace Brisk::Containers
