// A bundle with the view of an Audio Unit, as makers of units write them. It names what it needs of the
// system itself, and so builds without the system's headers.

typedef struct {
    double width, height;
} NSSize;
typedef struct {
    double x, y, width, height;
} NSRect;

id objc_getClass(const char* name);

@interface NSObject {
    Class isa;
}
+ (id)alloc;
- (id)init;
- (id)initWithFrame:(NSRect)frame;
- (id)autorelease;
@end

@protocol AUCocoaUIBase
- (unsigned)interfaceVersion;
- (id)uiViewForAudioUnit:(void*)unit withSize:(NSSize)size;
@end

// Has the methods, but does not say so.
@interface TestNoFactory : NSObject
@end

@implementation TestNoFactory
- (unsigned)interfaceVersion {
    return 0;
}
- (id)uiViewForAudioUnit:(void*)unit withSize:(NSSize)size {
    const NSRect frame = {0, 0, 10, 10};
    return [[[objc_getClass("NSView") alloc] initWithFrame:frame] autorelease];
}
@end

@interface TestFactory : TestNoFactory <AUCocoaUIBase>
@end

@implementation TestFactory
- (unsigned)interfaceVersion {
    return 0;
}
- (id)uiViewForAudioUnit:(void*)unit withSize:(NSSize)size {
    const NSRect frame = {0, 0, 400, 300};
    return [[[objc_getClass("NSView") alloc] initWithFrame:frame] autorelease];
}
@end
