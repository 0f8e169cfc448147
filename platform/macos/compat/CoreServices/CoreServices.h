#pragma once

#include <MacTypes.h>

// The part of Apple's Component Manager that our own code calls, for systems that lack it. A component is a
// function that answers numbered requests; each open instance of it has a storage of its own.
//
// A host and its plug-ins each carry a copy of this layer. What they share hangs on the instance.
typedef struct ComponentRecord* Component;
// Stands for its component, too, after a cast.
typedef struct ComponentInstanceRecord* ComponentInstance;

struct ComponentDescription {
    OSType componentType;
    OSType componentSubType;
    OSType componentManufacturer;
    UInt32 componentFlags;
    UInt32 componentFlagsMask;
};

// A request: what is asked, and the instance followed by the arguments, each in a slot of its own.
struct ComponentParameters {
    UInt8 flags;
    UInt8 paramSize;
    SInt16 what;
    UInt32 padding;
    intptr_t params[8];
};
enum : SInt16 {
    kComponentOpenSelect = -1,
    kComponentCloseSelect = -2,
    kComponentCanDoSelect = -3, // another request; 1 when there is an answer to it
    kComponentVersionSelect = -4
};
enum : OSStatus { badComponentSelector = static_cast<OSStatus>(0x80008002) };

// The storage is null until the component has set it.
typedef OSStatus (*ComponentRoutine)(ComponentParameters* parameters, void* storage);

// Blocks of memory that never move here. A null handle has the size 0.
Handle NewHandle(SInt32 size);
void DisposeHandle(Handle handle);
SInt32 GetHandleSize(Handle handle);
void SetHandleSize(Handle handle, SInt32 size);

// The resources of a type in the current file count from 1. Those of components have their numbers in the
// order of this processor.
typedef OSType ResType;
void UseResFile(SInt16 file);
SInt16 Count1Resources(ResType type);
// Null when there is none.
Handle Get1IndResource(ResType type, SInt16 index);
void ReleaseResource(Handle resource);

// Who installs a component registers it in the host's process; nothing is looked for on the disk. The name is
// a Pascal string, and may be missing. Icons are not kept.
Component RegisterComponent(ComponentDescription* description, ComponentRoutine entry, SInt16 global,
                            Handle name, Handle info, Handle icon);
// Instances may stay open.
OSErr UnregisterComponent(Component component);
// The next one that is like the description, where 0 stands for any code, or null.
Component FindNextComponent(Component previous, ComponentDescription* description);
// The handles may be null; they take the texts.
OSErr GetComponentInfo(Component component, ComponentDescription* description, Handle name, Handle info,
                       Handle icon);

// Null when the component refuses.
ComponentInstance OpenComponent(Component component);
OSErr OpenAComponent(Component component, ComponentInstance* instance);
// 1 when the component answers such a request.
SInt32 CallComponentCanDo(ComponentInstance instance, SInt16 what);
OSErr CloseComponent(ComponentInstance instance);
// For the component itself.
void SetComponentInstanceStorage(ComponentInstance instance, Handle storage);
