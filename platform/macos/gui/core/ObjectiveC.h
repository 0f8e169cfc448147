#pragma once

#include <objc/message.h>
#include <objc/runtime.h>

#include <type_traits>
#include <utility>

// Messages to objects of the system, from plain C++: a library with Objective-C code of its own cannot be
// unloaded, and a plug-in must be.
namespace Brisk::GUI::Private {

// As the system passes them.
struct NSPoint {
    double x, y;
};
struct NSSize {
    double width, height;
};
struct NSRect {
    double x, y, width, height;
};

// The system's integers and floating point numbers all have the width of a pointer.
template <class A>
auto ToNativeArgument(A argument) {
    if constexpr (std::is_same_v<A, std::nullptr_t>)
        return id(nullptr);
    else if constexpr (std::is_floating_point_v<A>)
        return static_cast<double>(argument);
    else if constexpr (std::is_integral_v<A> || std::is_enum_v<A>)
        return static_cast<long>(argument);
    else
        return argument;
}

// What the compiler lets every function be cast to and from.
using Function = void (*)();

template <class R, class... A>
R CallMethod(IMP method, id object, SEL selector, A... arguments) {
    if constexpr (std::is_same_v<R, bool> && !std::is_same_v<BOOL, bool>)
        return CallMethod<BOOL>(method, object, selector, arguments...) != NO;
    else
        return reinterpret_cast<R (*)(id, SEL, A...)>(reinterpret_cast<Function>(method))(object, selector,
                                                                                          arguments...);
}

inline IMP FindMethod(id object, SEL selector) {
#ifdef __GNU_LIBOBJC__
    // Objects of other processes, such as the clipboard's, have their methods only this way.
    return objc_msg_lookup(object, selector);
#else
    return class_getMethodImplementation(object_getClass(object), selector);
#endif
}

// Nothing happens, and the answer is empty, without an object.
template <class R = void, class... A>
R Send(id object, const char* selector, A... arguments) {
    if (!object) return R();
    const SEL name = sel_registerName(selector);
    return CallMethod<R>(FindMethod(object, name), object, name, ToNativeArgument(arguments)...);
}

// The class may be missing, when the host does not use the system's interface library.
template <class R = id, class... A>
R SendClass(const char* className, const char* selector, A... arguments) {
    return Send<R>(reinterpret_cast<id>(objc_getClass(className)), selector, arguments...);
}

// What the method of a run-time class would have done if the class did not have it. Called from the method
// itself; nothing happens when no superclass has one. Above its class there may be others: those of another
// module, or of the system, that changed the class of the object too.
template <class R, class... A>
R CallSuper(R (*method)(id, SEL, A...), id self, SEL selector, A... arguments) {
    const auto own = reinterpret_cast<IMP>(reinterpret_cast<Function>(method));
    const auto find = [=](Class from, bool isOwn) {
        while (from && (class_getMethodImplementation(from, selector) == own) != isOwn)
            from = class_getSuperclass(from);
        return from;
    };
    // The method may have given the object its former class back.
    const Class top = object_getClass(self);
    const Class ownClass = find(top, true);
    const Class ancestor = find(ownClass ? ownClass : top, false);
    if (!ancestor || !class_respondsToSelector(ancestor, selector)) return R();
    return CallMethod<R>(class_getMethodImplementation(ancestor, selector), self, selector, arguments...);
}

// Holds one reference to an object.
class CRetained {
public:
    CRetained() = default;
    // Takes over a reference, as `alloc` and `copy` give one.
    explicit CRetained(id object) : object_(object) {}
    static CRetained Share(id object) { return CRetained(Send<id>(object, "retain")); }
    CRetained(CRetained&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    CRetained& operator=(CRetained&& other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~CRetained() { Send(object_, "release"); }

    id Get() const { return object_; }
    id Release() { return std::exchange(object_, nullptr); }

private:
    id object_ = nullptr;
};

// `alloc` and an initialiser.
template <class... A>
CRetained Make(const char* className, const char* initialiser, A... arguments) {
    return CRetained(Send<id>(SendClass(className, "alloc"), initialiser, arguments...));
}

// Temporary objects die at the end of the scope.
class CAutoreleasePool {
public:
    CAutoreleasePool() : pool_(Make("NSAutoreleasePool", "init")) {}

private:
    CRetained pool_;
};

} // namespace Brisk::GUI::Private
