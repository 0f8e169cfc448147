#pragma once

#include "core/system/CriticalSection.h"
#include "platform/macos/gui/core/ObjectiveC.h"

#include <functional>
#include <string>
#include <vector>

// Classes of the system's object runtime that are made while the program runs. Their names start with the
// place where this module was loaded, so that several modules of the framework can live in one host. The
// runtime keeps them for ever: a module that is loaded where it was before takes them over.
namespace Brisk::GUI::Private {

// Empty for a null name.
std::string MakeUniqueClassName(const char* baseName);
// A class to add methods and variables to, or null when the name is taken. Without a superclass it derives
// from NSObject.
Class AllocateClass(const char* className, const char* superclassName);
Class GetClassByName(const char* name);
const char* GetClassName(Class aClass);
// Gives the object another class and returns its former one.
Class SetObjectClass(id object, Class aClass);
// The object when it is of the class or of one derived from it, else null.
id CastToClass(id object, const char* className);

// The type text that the runtime keeps with a method, from the signature of its implementation.
template <class T>
constexpr const char* TypeCode = "@";
template <>
constexpr const char* TypeCode<void> = "v";
template <>
constexpr const char* TypeCode<SEL> = ":";
template <>
constexpr const char* TypeCode<void*> = "^v";
template <>
constexpr const char* TypeCode<long> = "q";
template <>
constexpr const char* TypeCode<BOOL> = "C";
template <>
constexpr const char* TypeCode<NSPoint> = "{_NSPoint=dd}";
template <>
constexpr const char* TypeCode<NSRect> = "{_NSRect={_NSPoint=dd}{_NSSize=dd}}";

// In place of one that the class already has of its own.
void AddMethod(Class aClass, SEL selector, IMP implementation, const char* types);
template <class R, class... A>
void AddMethod(Class aClass, const char* selector, R (*implementation)(id, SEL, A...)) {
    const std::string types = (std::string(TypeCode<R>) + "@:" + ... + TypeCode<A>);
    AddMethod(aClass, sel_registerName(selector),
              reinterpret_cast<IMP>(reinterpret_cast<Function>(implementation)), types.c_str());
}

// Instance variables hold one pointer each. Every module sees only its own: the object behind the pointer of
// another one may be of another version.
void AddPointer(Class aClass, const char* name);
void SetPointer(id object, const char* name, void* value);
// Null when the object has no such variable.
void* GetPointer(id object, const char* name);

// The classes of this module. Any thread.
class CRuntimeClassRegistry {
public:
    static CRuntimeClassRegistry& Instance();
    ~CRuntimeClassRegistry() { DisposeAll(); }

    // The module's class of that name; at the first call it is made, or taken over, and `build` gives it its
    // methods.
    Class GetOrCreate(const std::string& name, const char* superclassName,
                      const std::function<void(Class)>& build);
    // Cuts the classes off from the code of this module: objects that still live behave as their superclass.
    void DisposeAll();

private:
    System::CCriticalSection lock_;
    std::vector<Class> classes_;
};

inline Class GetOrCreateClass(const std::string& name, const char* superclassName,
                              const std::function<void(Class)>& build) {
    return CRuntimeClassRegistry::Instance().GetOrCreate(name, superclassName, build);
}

// An object that runs a function whenever it gets "onAction:", as the target of a control, a timer or a
// notification, or hears of the mouse, as the owner of a tracked area. The system may keep it longer than its
// owner does; it then does nothing. Any thread.
class CActionTarget {
public:
    using Action = std::function<void(id senderOrEvent)>;

    explicit CActionTarget(Action action);
    // An action that is running on another thread may go on.
    ~CActionTarget();
    CActionTarget(const CActionTarget&) = delete;
    CActionTarget& operator=(const CActionTarget&) = delete;

    id Get() const { return object_.Get(); }
    static SEL GetSelector() { return sel_registerName("onAction:"); }

private:
    CRetained object_;
};

} // namespace Brisk::GUI::Private
