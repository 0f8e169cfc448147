/*
 * Writes image files into a temporary folder, loads them through the resources manager and checks
 * pixels, the alpha flag and reference counts. EncodePNG builds the files in memory with libpng,
 * so each case can choose its own depth, colour type and chunks, or stop early to make a broken
 * file. The fixture's Load wraps what the manager returns, and GetPixels draws it onto a bitmap to
 * read the stored values. The later tests cover what the manager keeps, when it lets go, and the
 * masks it derives.
 */
#include "gui/graphics/GraphicResourcesManager.h"

#include "Picture.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>
#include <png.h>

namespace Brisk::Graphics {
namespace {

// setUp adds optional chunks such as a palette. It must be a plain function pointer, so lambdas
// given for it cannot capture.
struct CPNGHeader {
    int width;
    int height;
    int bitDepth;
    int colorType;
    void (*setUp)(png_structp, png_infop) = nullptr;
    bool interlaced = false;
};

// Ends after the header when there are no rows.
std::string EncodePNG(const CPNGHeader& header, std::vector<std::string> rows) {
    std::string file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_set_write_fn(
        png, &file,
        [](png_structp p, png_bytep data, size_t size) {
            // The pointer is the file string that was handed to png_set_write_fn.
            static_cast<std::string*>(png_get_io_ptr(p))->append(reinterpret_cast<char*>(data), size);
        },
        nullptr);
    png_set_IHDR(png, info, static_cast<png_uint_32>(header.width), static_cast<png_uint_32>(header.height),
                 header.bitDepth, header.colorType,
                 header.interlaced ? PNG_INTERLACE_ADAM7 : PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    // Has to come before png_write_info, which writes these chunks out ahead of the pixels.
    if (header.setUp) header.setUp(png, info);
    png_write_info(png, info);
    // libpng wants one pointer per row. They point into the strings of rows, which is this
    // function's own copy and stays alive until the image is written.
    std::vector<png_bytep> pointers;
    for (std::string& row : rows)
        pointers.push_back(reinterpret_cast<png_bytep>(row.data()));
    if (!rows.empty()) {
        // Does the passes of an interlaced image itself, so the rows are given whole in either
        // case.
        png_write_image(png, pointers.data());
        png_write_end(png, info);
    }
    png_destroy_write_struct(&png, &info);
    return file;
}

// One pixel high.
std::string EncodeRGBA(const std::string& pixels) {
    // Each pixel takes four bytes, so the length must be a multiple of four.
    return EncodePNG({static_cast<int>(pixels.size() / 4), 1, 8, PNG_COLOR_TYPE_RGBA}, {pixels});
}

class Resources : public testing::Test {
protected:
    // Returns the full path, ready to be passed to Load.
    std::string Write(const char* name, const std::string& content) {
        TemporaryFolder::Write(folder_.path / name, content);
        return (folder_.path / name).string();
    }

    // The caller owns the result. Each load writes hasAlpha_ anew, so it must be checked before
    // the next one.
    std::unique_ptr<ISharedImage> Load(const std::string& path) {
        return std::unique_ptr<ISharedImage>(manager_.GetImage(path.c_str(), &hasAlpha_));
    }

    // The pixels as the image is stored: with alpha.
    static std::vector<uint32_t> GetPixels(const IImage& image) {
        const C2DSize size = image.GetSize();
        CDIBBitmap bitmap(size);
        const std::unique_ptr<IDrawSurface> surface(bitmap.CreateDrawSurface());
        surface->DrawImagePart(image, {0, 0}, {0, 0}, size);
        const auto* pixels = static_cast<const uint32_t*>(bitmap.GetBits());
        // Rows of 32-bit pixels need no padding, so the whole bitmap is one run of width * height
        // values.
        return {pixels, pixels + size.width * size.height};
    }
    using C2DSize = Core::C2DSize;

    TemporaryFolder folder_;
    CGraphicResourcesManager manager_;
    bool hasAlpha_ = false;
};

TEST_F(Resources, DecodeEveryKindOfPNG) {
    using Pixels = std::vector<uint32_t>;
    // Static, so that setTransparency can call it without a capture and still turn into a function
    // pointer.
    static constexpr auto setPalette = [](png_structp png, png_infop info) {
        const png_color palette[] = {{255, 0, 0}, {0, 0, 255}};
        png_set_PLTE(png, info, palette, 2);
    };
    const auto setTransparency = [](png_structp png, png_infop info) {
        setPalette(png, info);
        // One alpha for each palette entry: red becomes clear, blue stays opaque.
        const png_byte alpha[] = {0, 255};
        png_set_tRNS(png, info, alpha, 2, nullptr);
    };
    // The expected colours equal the ones written, so a gamma chunk must not change them.
    const auto setGamma = [](png_structp png, png_infop info) { png_set_gAMA(png, info, 1.0); };
    // Colours are stored multiplied by alpha: 0x64 at alpha 0x80 becomes 0x32. The palette byte
    // 0x40 starts with the bits 0 and 1, red and blue. Four-bit grey 0xF8 spreads to 0xFF and
    // 0x88, and of 16 bits the upper byte remains.
    const struct {
        const char* name;
        CPNGHeader header;
        std::vector<std::string> rows;
        bool hasAlpha;
        Pixels pixels;
    } cases[] = {
        {"alpha",
         {2, 1, 8, PNG_COLOR_TYPE_RGBA},
         {std::string("\xFF\x64\0\x80\1\2\3\xFF", 8)},
         true,
         {0x80803200, 0xFF010203}},
        {"opaque alpha", {1, 1, 8, PNG_COLOR_TYPE_RGBA}, {"\1\2\3\xFF"}, false, {0xFF010203}},
        {"colours",
         {1, 2, 8, PNG_COLOR_TYPE_RGB, setGamma},
         {"\1\2\3", "\4\5\6"},
         false,
         {0xFF010203, 0xFF040506}},
        {"palette", {2, 1, 1, PNG_COLOR_TYPE_PALETTE, setPalette}, {"\x40"}, false, {0xFFFF0000, 0xFF0000FF}},
        {"transparent palette",
         {2, 1, 8, PNG_COLOR_TYPE_PALETTE, setTransparency},
         {std::string("\0\1", 2)},
         true,
         {0, 0xFF0000FF}},
        {"grey", {2, 1, 4, PNG_COLOR_TYPE_GRAY}, {"\xF8"}, false, {0xFFFFFFFF, 0xFF888888}},
        {"deep", {1, 1, 16, PNG_COLOR_TYPE_GRAY_ALPHA}, {"\x80\x01\xFF\x01"}, false, {0xFF808080}},
        {"interlaced",
         {2, 2, 8, PNG_COLOR_TYPE_GRAY, {}, true},
         {"\1\2", "\3\4"},
         false,
         {0xFF010101, 0xFF020202, 0xFF030303, 0xFF040404}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // The extension is in capitals and must be recognised all the same.
        const auto image = Load(Write((std::string(c.name) + ".PNG").c_str(), EncodePNG(c.header, c.rows)));
        ASSERT_TRUE(image);
        EXPECT_EQ(image->GetSize(), C2DSize(c.header.width, c.header.height));
        // Follows the pixels and not the colour type: an alpha channel that is opaque throughout
        // counts as none.
        EXPECT_EQ(hasAlpha_, c.hasAlpha);
        EXPECT_EQ(GetPixels(*image), c.pixels);
    }
}

TEST_F(Resources, RefuseBrokenFiles) {
    const std::string good = EncodeRGBA("\1\2\3\4");
    // Just a header that claims 10^12 pixels.
    const std::string huge = EncodePNG({1000000, 1000000, 8, PNG_COLOR_TYPE_RGBA}, {});
    // Whole, and a few kilobytes.
    const std::string large = EncodePNG({10000, 10000, 1, PNG_COLOR_TYPE_GRAY},
                                        std::vector<std::string>(10000, std::string(1250, '\0')));
    // Signature and header take 33 bytes, so the 50 bytes of the short file end after a valid
    // header.
    const struct {
        const char* name;
        std::string content;
    } cases[] = {{"large.png", large},
                 {"short.png", good.substr(0, 50)},
                 {"empty.png", ""},
                 {"huge.png", huge},
                 {"text.png", "no picture"},
                 {"text.jpg", "no picture"},
                 {"no extension", "no picture"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Set beforehand to show that a failed load clears it.
        hasAlpha_ = true;
        EXPECT_FALSE(Load(Write(c.name, c.content)));
        EXPECT_FALSE(hasAlpha_);
    }
    EXPECT_FALSE(Load(folder_.path.string()));
    EXPECT_FALSE(Load(""));
    EXPECT_EQ(manager_.GetImage(nullptr, nullptr), nullptr);
}

TEST_F(Resources, KeepWhatIsShared) {
    const std::string path = Write("a.png", EncodeRGBA("\1\2\3\4"));
    auto first = Load(path);
    const auto second = Load(path);
    // One reference each for first, second and the manager.
    EXPECT_EQ(first->GetReferenceCount(), 3);
    EXPECT_EQ(first->GetSystemImage(), second->GetSystemImage());
    EXPECT_TRUE(hasAlpha_);

    // A failure is remembered until everything goes.
    const std::string late = (folder_.path / "late.png").string();
    EXPECT_FALSE(Load(late));
    TemporaryFolder::Write(late, EncodeRGBA("\1\2\3\xFF"));
    manager_.Clear(false);
    EXPECT_FALSE(Load(late));
    // Clear(false) keeps entries that somebody else still uses.
    EXPECT_EQ(first->GetReferenceCount(), 3);
    manager_.Clear(true);
    EXPECT_TRUE(Load(late));
    // Clear(true) gives up the manager's reference, but the image lives on with its two users.
    EXPECT_EQ(first->GetReferenceCount(), 2);

    // What only the manager held is read again.
    std::filesystem::remove(late);
    // Comes from memory, as the file is gone. The result is released at once, which leaves the
    // manager as the sole holder for the next step.
    EXPECT_TRUE(Load(late));
    manager_.Clear(false);
    EXPECT_FALSE(Load(late));
}

TEST_F(Resources, TakeAlphaFromAMask) {
    // Four white, opaque pixels. The mask has three: white, black and green.
    const std::string image = Write("image.png", EncodeRGBA(std::string(12, '\xFF') + "\xFF\xFF\xFF\xFF"));
    const std::string mask =
        Write("mask.png", EncodeRGBA(std::string("\xFF\xFF\xFF\xFF\0\0\0\xFF\0\xFF\0\xFF", 12)));
    const auto load = [&](const std::string& maskPath) {
        return std::unique_ptr<ISharedImage>(
            manager_.GetImageWithMask(image.c_str(), maskPath.c_str(), &hasAlpha_));
    };
    // The mask does not reach the last pixel.
    const auto masked = load(mask);
    EXPECT_TRUE(hasAlpha_);
    // The mask scales colour and alpha alike. Green counts as 0x7F, which fits (255 + 0) / 2, and
    // the pixel beyond the mask becomes clear.
    EXPECT_EQ(GetPixels(*masked), (std::vector<uint32_t>{0xFFFFFFFF, 0, 0x7F7F7F7F, 0}));
    // The pair of image and mask is kept, so the second call shares the first result.
    EXPECT_EQ(load(mask)->GetSystemImage(), masked->GetSystemImage());

    const auto plain = load((folder_.path / "none.png").string());
    EXPECT_FALSE(hasAlpha_);
    // The mask above cleared this pixel; a missing mask file leaves it white.
    EXPECT_EQ(GetPixels(*plain)[1], 0xFFFFFFFF);
    EXPECT_EQ(load("")->GetSystemImage(), plain->GetSystemImage());
    // A missing image fails even when its mask exists.
    EXPECT_EQ(manager_.GetImageWithMask("none.png", mask.c_str(), nullptr), nullptr);
}

TEST_F(Resources, MakeMouseMasks) {
    // Green and opaque, then white with alpha 0x80.
    const std::string path = Write("image.png", EncodeRGBA(std::string("\0\xFF\0\xFF\xFF\xFF\xFF\x80", 8)));
    const std::string opaque = Write("opaque.png", EncodeRGBA("\1\2\3\xFF"));
    const std::unique_ptr<ISharedBitmap> grey(manager_.GetMaskBitmap(path.c_str()));
    EXPECT_EQ(grey->GetBitsPerPixel(), 8);
    // Built from the colour, where green gives 127 as in the mask test; the alpha mask below
    // copies the alpha instead.
    EXPECT_EQ(GetBitmapPixel(*grey, {0, 0}), CRGBColor(127, 127, 127));
    const std::unique_ptr<ISharedBitmap> alpha(manager_.GetAlphaMaskBitmap(path.c_str()));
    EXPECT_EQ(GetBitmapPixel(*alpha, {0, 0}), CRGBColor(255, 255, 255));
    EXPECT_EQ(GetBitmapPixel(*alpha, {1, 0}), CRGBColor(128, 128, 128));
    const std::unique_ptr<ISharedBitmap> again(manager_.GetAlphaMaskBitmap(path.c_str()));
    // One for alpha, one for again and one for the manager.
    EXPECT_EQ(alpha->GetReferenceCount(), 3);
    // Without transparency there is no alpha mask to return.
    EXPECT_EQ(manager_.GetAlphaMaskBitmap(opaque.c_str()), nullptr);
    EXPECT_EQ(manager_.GetMaskBitmap("none.png"), nullptr);
    EXPECT_EQ(manager_.GetMaskBitmap(""), nullptr);
}

} // namespace
} // namespace Brisk::Graphics
