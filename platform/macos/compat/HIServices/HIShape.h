#pragma once

#include <CoreGraphics/CoreGraphics.h>

// The part of Apple's HIShape that our own code calls. Rectangles are taken in whole pixels.
typedef const struct HIShape* HIShapeRef;
typedef struct HIShape* HIMutableShapeRef;
typedef int32_t OSStatus;

HIShapeRef HIShapeCreateWithRect(const CGRect* rectangle);
HIMutableShapeRef HIShapeCreateMutableWithRect(const CGRect* rectangle);
HIMutableShapeRef HIShapeCreateMutableCopy(HIShapeRef shape);
// The result may be one of the two shapes.
OSStatus HIShapeIntersect(HIShapeRef a, HIShapeRef b, HIMutableShapeRef result);
OSStatus HIShapeUnion(HIShapeRef a, HIShapeRef b, HIMutableShapeRef result);
OSStatus HIShapeOffset(HIMutableShapeRef shape, CGFloat x, CGFloat y);
CGRect* HIShapeGetBounds(HIShapeRef shape, CGRect* bounds);
Boolean HIShapeIsEmpty(HIShapeRef shape);
