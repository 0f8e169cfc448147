/*
 * Turns calls into objects, so that code holding just an interface can trigger them without
 * knowing the target. The interfaces differ in whether a call takes an argument and returns a
 * result. The member-function templates implement them for an object and method fixed at
 * construction, and TArgCommandWrapper stores an argument to turn an argument command into a plain
 * ICommand. Targets are bare pointers, so they must still be alive whenever Execute runs.
 */
#pragma once

#include <type_traits>
#include <utility>

namespace Brisk::Core {

// The universal callback: listeners, posted work and timer ticks are commands.
class ICommand {
public:
    virtual ~ICommand() = default;
    virtual void Execute() = 0;
};

template <class A>
class TIArgCommand {
public:
    virtual ~TIArgCommand() = default;
    virtual void Execute(A argument) = 0;
};

template <class R>
class TIReturnCommand {
public:
    virtual ~TIReturnCommand() = default;
    virtual R Execute() = 0;
};

template <class R, class A>
class TIArgReturnCommand {
public:
    virtual ~TIArgReturnCommand() = default;
    virtual R Execute(A argument) = 0;
};

// Commands that call a member function of an object which they do not own. The call may destroy the command,
// so Execute touches no member after it.
template <class C>
class TCommand : public virtual ICommand {
public:
    using Method = void (C::*)();
    TCommand(C* target, Method method) : target_(target), method_(method) {}
    void Execute() override { (target_->*method_)(); }

private:
    C* target_;
    Method method_;
};

// Takes a const target, so a const object can be called back through its const methods.
template <class C>
class TConstCommand : public virtual ICommand {
public:
    using Method = void (C::*)() const;
    TConstCommand(const C* target, Method method) : target_(target), method_(method) {}
    void Execute() override { (target_->*method_)(); }

private:
    const C* target_;
    Method method_;
};

// TArgCommandWrapper reads the Argument alias to choose the type it stores.
template <class C, class A>
class TArgCommand : public virtual TIArgCommand<A> {
public:
    using Argument = A;
    using Method = void (C::*)(A);
    TArgCommand(C* target, Method method) : target_(target), method_(method) {}
    // With a reference type for A, forward passes the caller's object on; an argument taken by
    // value is moved into the method.
    void Execute(A argument) override { (target_->*method_)(std::forward<A>(argument)); }

private:
    C* target_;
    Method method_;
};

template <class C, class A>
class TConstArgCommand : public virtual TIArgCommand<A> {
public:
    using Argument = A;
    using Method = void (C::*)(A) const;
    TConstArgCommand(const C* target, Method method) : target_(target), method_(method) {}
    void Execute(A argument) override { (target_->*method_)(std::forward<A>(argument)); }

private:
    const C* target_;
    Method method_;
};

template <class C, class R>
class TReturnCommand : public virtual TIReturnCommand<R> {
public:
    using Method = R (C::*)();
    TReturnCommand(C* target, Method method) : target_(target), method_(method) {}
    R Execute() override { return (target_->*method_)(); }

private:
    C* target_;
    Method method_;
};

template <class C, class R, class A>
class TArgReturnCommand : public virtual TIArgReturnCommand<R, A> {
public:
    using Method = R (C::*)(A);
    TArgReturnCommand(C* target, Method method) : target_(target), method_(method) {}
    R Execute(A argument) override { return (target_->*method_)(std::forward<A>(argument)); }

private:
    C* target_;
    Method method_;
};

// An argument command with its argument, as a plain command that can be posted or connected. A pointer
// argument may be handed over: it then dies with the wrapper.
template <class Bound>
class TArgCommandWrapper : public virtual ICommand {
public:
    using Argument = std::decay_t<typename Bound::Argument>;

    // The argument is stored decayed, so a command taking a const reference gets a copy that
    // outlives the caller's object. A pointer is stored as it is, and an ownership of 1 hands its
    // target over.
    TArgCommandWrapper(const Bound& command, Argument argument, int ownership = 0)
        : command_(command), argument_(std::move(argument)), ownership_(ownership) {}
    // A copy would delete an owned pointer a second time.
    TArgCommandWrapper(const TArgCommandWrapper&) = delete;
    TArgCommandWrapper& operator=(const TArgCommandWrapper&) = delete;

    ~TArgCommandWrapper() override {
        if constexpr (std::is_pointer_v<Argument>) {
            if (ownership_ != 1) return;
            // Owned char pointers must come from new[], like the arrays CCharString hands out;
            // other pointers must come from plain new.
            if constexpr (std::is_same_v<std::remove_cv_t<std::remove_pointer_t<Argument>>, char>)
                delete[] argument_;
            else
                delete argument_;
        }
    }

    // Passes the stored argument itself, so repeated runs share it, and a method taking a
    // non-const reference changes it for the next run.
    void Execute() override { command_.Execute(argument_); }

private:
    // A copy of the command, so the one passed in may go away; its target may not.
    Bound command_;
    Argument argument_;
    int ownership_;
};

} // namespace Brisk::Core
