#pragma once

#include <CoreFoundation/CoreFoundation.h>
#include <CoreGraphics/CoreGraphics.h>
#include <CoreText/CoreText.h>
#include <HIServices/HIShape.h>
#include <ImageIO/ImageIO.h>
