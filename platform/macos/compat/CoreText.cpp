/*
 * Finds fonts through fontconfig, turns text into placed glyphs with cairo and draws them. A font
 * holds a list of faces: the matched one first, then substitutes, added when a text needs
 * characters it lacks. Making a line splits the text where the face changes and places the glyphs
 * at once; measuring and drawing later use those results. The runs of a line point to faces of the
 * font, so the line retains the font.
 */
#include "platform/macos/compat/FoundationObjects.h"
#include "platform/macos/compat/GraphicsObjects.h"

#include <CoreText/CoreText.h>
#include <cairo-ft.h>
#include <dlfcn.h>
#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <string>
#include <vector>

namespace {

using Pattern = std::unique_ptr<FcPattern, void (*)(FcPattern*)>;
using ScaledFont = std::unique_ptr<cairo_scaled_font_t, void (*)(cairo_scaled_font_t*)>;
using FontOptions = std::unique_ptr<cairo_font_options_t, void (*)(cairo_font_options_t*)>;

// Dictionaries find these keys by their text, not their address, so the three texts must differ.
// The first reference is not given up here, so balanced retains and releases by callers cannot
// delete them.
const CFStringObject FontAttribute("font");
const CFStringObject ColorAttribute("color from context");
const CFStringObject UnderlineAttribute("underline");

// What the libraries for drawing and fonts hold is lost when they go, and many a host loads and unloads its
// plug-ins again and again. So they stay: cairo, and with it all that it needs.
void KeepLibraries() {
    // Runs once, at the first match. The address of a cairo function leads to the file it was
    // loaded from, and opening that again with RTLD_NODELETE pins it in the process.
    static const bool areKept = [] {
        Dl_info library;
        return dladdr(reinterpret_cast<void*>(cairo_ft_font_face_create_for_pattern), &library) != 0 &&
               dlopen(library.dli_fname, RTLD_LAZY | RTLD_NODELETE) != nullptr;
    }();
    static_cast<void>(areKept);
}

// Whole-pixel advances: cairo draws glyphs at whole pixels only, and letters would else stand unevenly.
FontOptions CreateOptions(bool antialias) {
    FontOptions options(cairo_font_options_create(), cairo_font_options_destroy);
    cairo_font_options_set_antialias(options.get(), antialias ? CAIRO_ANTIALIAS_GRAY : CAIRO_ANTIALIAS_NONE);
    cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_SLIGHT);
    cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_ON);
    return options;
}

// The closest installed font; with a character given, one that has it.
Pattern MatchFont(const std::string& family, CTFontSymbolicTraits traits, FcChar32 character = 0) {
    KeepLibraries();
    const Pattern wanted(FcPatternCreate(), FcPatternDestroy);
    if (!family.empty())
        FcPatternAddString(wanted.get(), FC_FAMILY, reinterpret_cast<const FcChar8*>(family.c_str()));
    FcPatternAddInteger(wanted.get(), FC_WEIGHT,
                        traits & kCTFontTraitBold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddInteger(wanted.get(), FC_SLANT,
                        traits & kCTFontTraitItalic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    if (character) {
        FcCharSet* const characters = FcCharSetCreate();
        FcCharSetAddChar(characters, character);
        FcPatternAddCharSet(wanted.get(), FC_CHARSET, characters);
        FcCharSetDestroy(characters);
    }
    // Both substitutions must come before the match: the first applies the configured rules, such
    // as what stands behind "sans-serif", the second fills in what is still open. The match is
    // merely the nearest font and may lack the character, so GetFace checks again.
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result;
    return {FcFontMatch(nullptr, wanted.get(), &result), FcPatternDestroy};
}

bool HasCharacter(FcPattern* font, FcChar32 character) {
    FcCharSet* characters;
    return FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
           FcCharSetHasChar(characters, character);
}

// One font file at one size.
struct CFace {
    // The body uses the members because `p` has been moved from. The scaled font holds a reference
    // of its own to the face, so the local one is given up at the end. Its antialiasing serves for
    // measuring; CTLineDraw sets that of the context.
    CFace(Pattern p, double s) : pattern(std::move(p)), size(s), font(nullptr, cairo_scaled_font_destroy) {
        cairo_font_face_t* const face = cairo_ft_font_face_create_for_pattern(pattern.get());
        cairo_matrix_t scale, identity;
        cairo_matrix_init_scale(&scale, size, size);
        cairo_matrix_init_identity(&identity);
        font.reset(cairo_scaled_font_create(face, &scale, &identity, CreateOptions(true).get()));
        cairo_font_face_destroy(face);
    }

    Pattern pattern;
    double size;
    ScaledFont font;
};

} // namespace

const CFStringRef kCTFontAttributeName = &FontAttribute;
const CFStringRef kCTForegroundColorFromContextAttributeName = &ColorAttribute;
const CFStringRef kCTUnderlineStyleAttributeName = &UnderlineAttribute;

// The constructor is private and Create adds the first face, so faces.front() is there for all
// users. Each face is allocated by itself: when the vector grows, the faces stay where they are
// and the pointers in existing lines remain valid.
struct CTFontObject : CFObject {
    // Null when no font is installed.
    static CTFontRef Create(const std::string& family, CTFontSymbolicTraits traits, double size) {
        Pattern match = MatchFont(family, traits);
        if (!match) return nullptr;
        auto* const font = new CTFontObject(family, traits, size > 0 ? size : 12);
        font->faces.push_back(std::make_unique<CFace>(std::move(match), font->size));
        return font;
    }

    // The font's own face, or else the first that has the character.
    CFace& GetFace(FcChar32 character) const {
        // Substitutes found earlier are tried before fontconfig is asked again.
        for (const auto& face : faces)
            if (HasCharacter(face->pattern.get(), character)) return *face;
        Pattern match = MatchFont(family, traits, character);
        // When no font has the character, the font's own face shows its sign for a missing glyph.
        if (!match || !HasCharacter(match.get(), character)) return *faces.front();
        return *faces.emplace_back(std::make_unique<CFace>(std::move(match), size));
    }

    const std::string family;
    const CTFontSymbolicTraits traits;
    const double size;
    // The first one is the font; the others stand in for characters it lacks.
    mutable std::vector<std::unique_ptr<CFace>> faces;

private:
    CTFontObject(const std::string& f, CTFontSymbolicTraits t, double s) : family(f), traits(t), size(s) {}
};

struct CTLineObject : CFObject {
    struct CRun {
        CFace* face;
        std::vector<cairo_glyph_t> glyphs;
    };

    // Keeps the faces.
    TRetained<const CTFontObject> font;
    std::vector<CRun> runs;
    double width = 0;
    cairo_font_extents_t extents{};
    bool underlined = false;

    // Glyphs are placed from the start of the line. `width` is also the pen position: after a run
    // 30 wide the next one starts at x = 30. Text that cairo cannot convert adds neither glyphs
    // nor width.
    void AddRun(CFace& face, const char* text, int length) {
        cairo_glyph_t* glyphs = nullptr;
        int count = 0;
        if (cairo_scaled_font_text_to_glyphs(face.font.get(), width, 0, text, length, &glyphs, &count,
                                             nullptr, nullptr, nullptr) != CAIRO_STATUS_SUCCESS)
            return;
        runs.push_back({&face, std::vector<cairo_glyph_t>(glyphs, glyphs + count)});
        cairo_text_extents_t run;
        cairo_scaled_font_glyph_extents(face.font.get(), glyphs, count, &run);
        width += run.x_advance;
        cairo_glyph_free(glyphs);
    }
};

CTFontRef CTFontCreateWithName(CFStringRef name, CGFloat size, const CGAffineTransform*) {
    return CTFontObject::Create(name->text, 0, size);
}

CTFontRef CTFontCreateUIFontForLanguage(CTFontUIFontType, CGFloat size, CFStringRef) {
    return CTFontObject::Create("sans-serif", 0, size);
}

CTFontRef CTFontCreateCopyWithSymbolicTraits(CTFontRef font, CGFloat size, const CGAffineTransform*,
                                             CTFontSymbolicTraits value, CTFontSymbolicTraits mask) {
    // Traits outside the mask stay: a bold font (2) with value 1 and mask 1 gives 2 | 1 = 3, bold
    // and italic.
    return CTFontObject::Create(font->family, (font->traits & ~mask) | (value & mask),
                                size > 0 ? size : font->size);
}

// Names the font that was found, which may differ from the one asked for. The pattern owns the
// string, so it is copied.
CFStringRef CTFontCopyFamilyName(CTFontRef font) {
    FcChar8* family;
    const bool found =
        FcPatternGetString(font->faces.front()->pattern.get(), FC_FAMILY, 0, &family) == FcResultMatch;
    return new CFStringObject(found ? reinterpret_cast<const char*>(family) : font->family);
}

CGFloat CTFontGetSize(CTFontRef font) { return font->size; }
CTFontSymbolicTraits CTFontGetSymbolicTraits(CTFontRef font) { return font->traits; }

CTLineRef CTLineCreateWithAttributedString(CFAttributedStringRef string) {
    const auto* const font = string->attributes->Find<CTFontObject>(kCTFontAttributeName);
    if (!font) return nullptr;
    auto* const line = new CTLineObject;
    line->font = TRetained<const CTFontObject>(font);
    // The height comes from the font's own face alone; substitutes do not change it.
    cairo_scaled_font_extents(font->faces.front()->font.get(), &line->extents);
    const auto* const underline = string->attributes->Find<CFNumberObject>(kCTUnderlineStyleAttributeName);
    line->underlined = underline && underline->value != 0;

    // Neighbours with the same face are one run.
    const std::string& text = string->string->text;
    const char* run = text.c_str();
    const char* const end = run + text.size();
    CFace* face = nullptr;
    for (const char* p = run; p < end;) {
        FcChar32 character;
        const int length =
            FcUtf8ToUcs4(reinterpret_cast<const FcChar8*>(p), &character, static_cast<int>(end - p));
        CFace& next = font->GetFace(character);
        // A run ends where the face changes: two letters, a sign from a substitute and another
        // letter make three runs.
        if (face && face != &next) {
            line->AddRun(*face, run, static_cast<int>(p - run));
            run = p;
        }
        face = &next;
        p += length;
    }
    // The last run is still open here. Empty text has no face, and its line keeps the width 0.
    if (face) line->AddRun(*face, run, static_cast<int>(end - run));
    return line;
}

double CTLineGetTypographicBounds(CTLineRef line, CGFloat* ascent, CGFloat* descent, CGFloat* leading) {
    if (ascent) *ascent = line->extents.ascent;
    if (descent) *descent = line->extents.descent;
    if (leading) *leading = 0;
    return line->width;
}

void CTLineDraw(CTLineRef line, CGContextRef context) {
    const CDrawing cairo(context);
    // The minus signs below make y count downwards from the baseline. With an identity text matrix
    // and the text position (10, 20), the point (0, 1) lands on (10, 19), just under the baseline,
    // which is where the underline starts.
    const CGAffineTransform& m = context->textMatrix;
    // Letters stand upright in Apple's coordinates.
    const cairo_matrix_t upright{
        m.a, m.b, -m.c, -m.d, context->textPosition.x + m.tx, context->textPosition.y + m.ty};
    context->SetSource(context->states.back().fill);
    cairo_save(cairo);
    cairo_transform(cairo, &upright);
    const FontOptions options = CreateOptions(context->states.back().antialias);
    for (const CTLineObject::CRun& run : line->runs) {
        // Face, size and options are set one by one because the scaled font is bound to the matrix
        // and antialiasing it was made with.
        cairo_set_font_face(cairo, cairo_scaled_font_get_font_face(run.face->font.get()));
        cairo_set_font_size(cairo, run.face->size);
        cairo_set_font_options(cairo, options.get());
        cairo_show_glyphs(cairo, run.glyphs.data(), static_cast<int>(run.glyphs.size()));
    }
    if (line->underlined) {
        // Size 28 gives 2; up to 14 it stays 1.
        const double thickness = std::max(1.0, line->font->size / 14);
        cairo_rectangle(cairo, 0, 1, line->width, thickness);
        cairo_fill(cairo);
    }
    cairo_restore(cairo);
}
