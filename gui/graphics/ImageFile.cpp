/*
 * Loads image files into objects of the system. The extension chooses the way: PNG files are read
 * into memory and decoded with libpng into a bitmap of 32 bits, others are left to the system's
 * loader. A decoder serves for one file and is used in a fixed order: Decode, then Premultiply,
 * then DetachBitmap. Until it is detached, the bitmap belongs to the decoder, so each early return
 * frees it.
 */
#include "gui/graphics/ImageFile.h"

#include "core/CharString.h"
#include "core/system/FilePath.h"
#include "core/system/FileReader.h"
#include "gui/graphics/PixelFormat.h"
#include "gui/graphics/SystemGraphics.h"

#include <png.h>

#include <csetjmp>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

namespace Brisk::Graphics {

namespace {

// A small file may unpack to a picture that takes all memory. No strip of images comes near this.
constexpr uint64_t MaxPixels = 1 << 26;

// Decodes a PNG held in memory into a bitmap of the system.
class CPNGDecoder {
public:
    // Keeps a pointer into the string and no copy, so the string must outlive the decoder and stay
    // unchanged.
    explicit CPNGDecoder(const std::string& file) : rest_(file.data()), restSize_(file.size()) {}
    ~CPNGDecoder() { png_destroy_read_struct(&png_, &info_, nullptr); }
    CPNGDecoder(const CPNGDecoder&) = delete;
    CPNGDecoder& operator=(const CPNGDecoder&) = delete;

    // libpng leaves a call that fails by a jump back into this function: it may have no local objects.
    bool Decode() {
        png_ =
            png_create_read_struct(PNG_LIBPNG_VER_STRING, this, OnError, [](png_structp, png_const_charp) {});
        info_ = png_ ? png_create_info_struct(png_) : nullptr;
        // An error in a later libpng call lands here again with the value 1, and Decode returns
        // false. The progress is kept in members, which the destructor then cleans up.
        if (!info_ || setjmp(png_jmpbuf(png_))) return false;
        png_set_read_fn(png_, this, Read);
        png_read_info(png_, info_);
        // All kinds become blue, green, red, alpha with a byte each.
        png_set_expand(png_);
        png_set_strip_16(png_);
        png_set_gray_to_rgb(png_);
        // Only images without alpha get the 255; those with alpha keep their own, including what
        // png_set_expand made of a transparent colour.
        png_set_add_alpha(png_, 255, PNG_FILLER_AFTER);
        png_set_bgr(png_);
        png_set_interlace_handling(png_);
        // Must follow the settings above, since it fixes the row layout that png_read_image
        // writes: four bytes per pixel, as CreateBitmap lays out the rows.
        png_read_update_info(png_, info_);
        if (!CreateBitmap()) return false;
        png_read_image(png_, rows_.data());
        return true;
    }

    // Multiplies the colours by their alpha; true when some pixel is not opaque.
    bool Premultiply() {
        using Format = CDIB32BGRIterator;
        bool hasAlpha = false;
        for (const png_bytep row : rows_) {
            const auto pixels = reinterpret_cast<Format::Pixel*>(row);
            for (png_uint_32 x = 0; x < width_; ++x) {
                const int alpha = static_cast<int>(pixels[x] >> 24);
                if (alpha == 255) continue;
                hasAlpha = true;
                const CRGBColor c = Format::ToColor(pixels[x]);
                // Integer division rounds down: red 200 with alpha 128 becomes 25600 / 255 = 100.
                // Opaque pixels would not change and are skipped above.
                pixels[x] =
                    Format::Pack(alpha, c.red * alpha / 255, c.green * alpha / 255, c.blue * alpha / 255);
            }
        }
        return hasAlpha;
    }

    // The caller must release the bitmap from now on; the destructor no longer does.
    NativeHandle DetachBitmap() { return bitmap_.release(); }

private:
    // libpng does not allow an error handler to return, so this one jumps to the setjmp in Decode.
    static void OnError(png_structp png, png_const_charp) { png_longjmp(png, 1); }

    static void Read(png_structp png, png_bytep target, size_t count) {
        auto& decoder = *static_cast<CPNGDecoder*>(png_get_io_ptr(png));
        // png_error does not come back, so the copy below never reads past the end of the file.
        if (count > decoder.restSize_) png_error(png, "the file ends too early");
        std::memcpy(target, decoder.rest_, count);
        decoder.rest_ += count;
        decoder.restSize_ -= count;
    }

    bool CreateBitmap() {
        width_ = png_get_image_width(png_, info_);
        const png_uint_32 height = png_get_image_height(png_, info_);
        // Multiplied in 64 bits, as 65536 x 65536 would wrap to 0 in 32. A picture of 8192 x 8192
        // just passes. The check also keeps the casts to int below in range.
        if (uint64_t{width_} * height > MaxPixels) return false;
        bitmap_.reset(SystemBitmap::Create({static_cast<int>(width_), static_cast<int>(height)}, 32));
        const auto bits = static_cast<png_bytep>(SystemBitmap::GetPixels(bitmap_.get()));
        if (!bits) return false;
        // The rows follow each other without gaps, top row first: at a width of 3 they start at
        // bytes 0, 12 and 24.
        rows_.resize(height);
        for (size_t y = 0; y < height; ++y)
            rows_[y] = bits + y * width_ * 4;
        return true;
    }

    const char* rest_;
    size_t restSize_;
    png_structp png_ = nullptr;
    png_infop info_ = nullptr;
    png_uint_32 width_ = 0;
    std::unique_ptr<void, void (*)(NativeHandle)> bitmap_{nullptr, SystemBitmap::Release};
    std::vector<png_bytep> rows_;
};

} // namespace

NativeHandle LoadPNGFile(const char* path, bool* hasAlpha) {
    if (hasAlpha) *hasAlpha = false;
    std::string file;
    if (!System::ReadFile(path, file)) return nullptr;
    CPNGDecoder decoder(file);
    if (!decoder.Decode()) return nullptr;
    const bool translucent = decoder.Premultiply();
    if (hasAlpha) *hasAlpha = translucent;
    return decoder.DetachBitmap();
}

NativeHandle LoadImageFromFile(const char* path, bool* hasAlpha) {
    bool unused;
    // Gives the code below a flag to write to even when the caller wants none.
    bool& translucent = hasAlpha ? *hasAlpha : unused;
    translucent = false;
    if (!System::CFilePath::IsFile(path)) return nullptr;
    Core::CCharString extension;
    extension.Adopt(System::CFilePath(path).GetExtension());
    // Lets ".PNG" match too. The content is not looked at, so a PNG under another extension goes
    // to the system's loader.
    extension.ToLower();
    if (!(extension == ".png")) return SystemImage::LoadFile(path, translucent);
    const std::shared_ptr<void> bitmap(LoadPNGFile(path, hasAlpha), SystemBitmap::Release);
    return SystemBitmap::CreateImage(bitmap);
}

} // namespace Brisk::Graphics
