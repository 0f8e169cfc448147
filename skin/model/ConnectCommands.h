#pragma once

#include "skin/model/ObjectLookup.h"

// Elements of a skin name other objects by id, also such that come later in the file. Their handlers build
// and register what the element declares, and queue one of these commands for each id. The queue runs when
// all objects exist:
//
//   new TConnectCommand(dictionary, link, &CCaptureParamLink::SetLinkedObject, id)
//
// A command finds the object, whose interface follows from the member, and hands it to the member of the
// target. When there is none, or one of another kind, the dictionary's log is told and the result is false.
// The dictionary and the target belong to others.
//
// T is the class of the target. For a member of a virtual base that is the base. S is the interface, constant
// where the member takes it so.
namespace Brisk::AppEngine {

template <class T, class S, class Method>
class TLookupCommand : public virtual Core::TIReturnCommand<bool> {
public:
    TLookupCommand(const ISkinDynamicObjectsDictionary* dictionary, T* target, Method method, const char* id)
        : dictionary_(dictionary), target_(target), method_(method), id_(id) {}

    bool Execute() override {
        S* const object = ISkinDynamicObjectsDictionary::GetTypedObject<S>(*dictionary_, id_.Get(), true);
        if (!object) return false;
        if constexpr (std::is_invocable_v<Method, T&, S*>)
            (target_->*method_)(object);
        else if constexpr (std::is_invocable_v<Method, T&, S&>)
            (target_->*method_)(*object);
        else
            (target_->*method_)(id_.Get(), *object);
        return true;
    }

private:
    const ISkinDynamicObjectsDictionary* dictionary_;
    T* target_;
    Method method_;
    DataModel::CNullableText id_;
};

template <class T, class S>
class TConnectCommand : public TLookupCommand<T, S, void (T::*)(S*)> {
public:
    using TLookupCommand<T, S, void (T::*)(S*)>::TLookupCommand;
};

template <class T, class S>
class TConnectByRefCommand : public TLookupCommand<T, S, void (T::*)(S&)> {
public:
    using TLookupCommand<T, S, void (T::*)(S&)>::TLookupCommand;
};

// For targets that keep one connection for each name.
template <class T, class S>
class TConnectByRefWithIdCommand : public TLookupCommand<T, S, void (T::*)(const char*, S&)> {
public:
    using TLookupCommand<T, S, void (T::*)(const char*, S&)>::TLookupCommand;
};

// The member may be one of a base class of the target.
template <class T, class Base, class S>
TConnectCommand(const ISkinDynamicObjectsDictionary*, T*, void (Base::*)(S*), const char*)
    -> TConnectCommand<T, S>;
template <class T, class Base, class S>
TConnectByRefCommand(const ISkinDynamicObjectsDictionary*, T*, void (Base::*)(S&), const char*)
    -> TConnectByRefCommand<T, S>;
template <class T, class Base, class S>
TConnectByRefWithIdCommand(const ISkinDynamicObjectsDictionary*, T*, void (Base::*)(const char*, S&),
                           const char*) -> TConnectByRefWithIdCommand<T, S>;

} // namespace Brisk::AppEngine
