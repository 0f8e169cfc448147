#pragma once

#include "tests/gui/graphics/Picture.h"
#include "tests/skin/ui/SkinFixture.h"

#include <png.h>

namespace Brisk::AppEngine {

// Skins with pictures beside them, and a look at what they show and tell.
class ElementTest : public SkinTest {
protected:
    // From letters (Picture.h); '.' is transparent.
    void WritePicture(const std::string& name, const Graphics::CRows& rows) const {
        std::string pixels;
        for (const std::string& row : rows)
            for (const char letter : row) {
                const Graphics::CRGBColor color = Graphics::GetPaint(letter);
                for (const int part :
                     {int{color.red}, int{color.green}, int{color.blue}, letter == '.' ? 0 : 255})
                    pixels.push_back(static_cast<char>(part));
            }
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        image.width = static_cast<png_uint_32>(rows.front().size());
        image.height = static_cast<png_uint_32>(rows.size());
        image.format = PNG_FORMAT_RGBA;
        ASSERT_TRUE(png_image_write_to_file(&image, (folder.path / name).string().c_str(), 0, pixels.data(),
                                            0, nullptr));
    }
    // All of one colour.
    void WritePicture(const std::string& name, char letter, Core::C2DSize size) const {
        WritePicture(name, Graphics::CRows(static_cast<size_t>(size.height),
                                           std::string(static_cast<size_t>(size.width), letter)));
    }
    // What the window shows at some points, in letters.
    std::string Look(const std::vector<Core::C2DPoint>& points) {
        std::string letters;
        for (const Core::C2DPoint point : points) {
            const Graphics::CRGBColor color = gui.GetPixel(*window, point);
            char letter = '?';
            for (const Graphics::CPaint& paint : Graphics::Paints)
                if (paint.color == color) letter = paint.letter;
            letters += letter;
        }
        return letters;
    }
    // The errors and warnings of an element, a line each. Nothing is connected or shown.
    std::string GetMessages(const std::string& element) {
        TemporaryFolder::Write(file, element);
        CoreUtilities::CMemMessageLog log;
        CSkinParser parser(&log);
        CGUISkinData skin(nullptr, nullptr, &log);
        const CSkinUIElementsHandler handler(&log, &parser, &skin, GUI::CResourcesManager::GetInstance());
        parser.Parse(file.c_str());
        std::string messages;
        for (const auto& entry : log.GetEntries())
            if (entry.type < 2) messages += entry.message.GetString() + std::string("\n");
        return messages;
    }
};

} // namespace Brisk::AppEngine
