#pragma once

#include <CoreGraphics/CoreGraphics.h>

// The part of Apple's CoreText that our own code calls, over fontconfig and freetype.
typedef const struct CTFontObject* CTFontRef;
typedef const struct CTLineObject* CTLineRef;

typedef uint32_t CTFontSymbolicTraits;
enum : CTFontSymbolicTraits { kCTFontTraitItalic = 1, kCTFontTraitBold = 2 };
enum CTFontUIFontType : uint32_t { kCTFontUIFontSystem = 2 };

extern const CFStringRef kCTFontAttributeName;
extern const CFStringRef kCTForegroundColorFromContextAttributeName;
extern const CFStringRef kCTUnderlineStyleAttributeName;

// The closest font that is installed; a size of 0 means 12.
CTFontRef CTFontCreateWithName(CFStringRef name, CGFloat size, const CGAffineTransform*);
CTFontRef CTFontCreateUIFontForLanguage(CTFontUIFontType type, CGFloat size, CFStringRef language);
// A size of 0 keeps the font's.
CTFontRef CTFontCreateCopyWithSymbolicTraits(CTFontRef font, CGFloat size, const CGAffineTransform*,
                                             CTFontSymbolicTraits value, CTFontSymbolicTraits mask);
CFStringRef CTFontCopyFamilyName(CTFontRef font);
CGFloat CTFontGetSize(CTFontRef font);
CTFontSymbolicTraits CTFontGetSymbolicTraits(CTFontRef font);

CTLineRef CTLineCreateWithAttributedString(CFAttributedStringRef string);
// The width.
double CTLineGetTypographicBounds(CTLineRef line, CGFloat* ascent, CGFloat* descent, CGFloat* leading);
void CTLineDraw(CTLineRef line, CGContextRef context);
