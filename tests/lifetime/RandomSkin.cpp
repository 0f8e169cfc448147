/*
 * Writes a random skin as text from tables of element patterns. A scope, the skin itself or the
 * content of a collection, gathers objects, ids for widgets and finished elements; Find picks a
 * fitting object and Fill puts it into a pattern. Collections are scopes of their own that start
 * with a copy of what is around them. Elements are shuffled only when a scope turns into text. All
 * choices draw from one generator, so one draw more or less changes what follows for the same
 * seed.
 */
#include "tests/lifetime/RandomSkin.h"

#include <algorithm>
#include <cstring>

namespace Brisk::AppEngine {
namespace {

// The letter after "%" says what is asked for, and Fits decides which kinds will do. Besides the
// letters below, W is a property of a widget that can be written, and X and Y are asked for by
// script triggers alone. No pattern asks for T or G.
struct CPattern {
    // Of the new object; 0 for none.
    char kind;
    // "@" stands for the id of the new object, "%" and a letter for another one:
    //   P, p  parameter, or one that may be read only
    //   V     parameter with few values that has nothing to do with the layout, which may depend on it
    //   S, s  string
    //   Z, K  string and curve that nothing else reads: what is added to itself grows for ever
    //   F     parameter that formulas can name
    //   C, U  curve, surface
    //   R     property
    //   A, E  action, event
    //   N     number of items of a collection
    const char* text;
};

// None of these needs another object, so Fill does not come back empty here, and each scope has
// objects of its own before Derived is tried.
constexpr CPattern Values[] = {
    {'P', "<PARAM id='@' max='9' default='2'/>"},
    {'P', "<PARAM id='@' type='integer' max='5' persistent='true'/>"},
    {'P', "<PARAM id='@' type='boolean'/>"},
    {'P', "<PARAM id='@' type='enumeration' enum_values='a;b;c' persistent='true'/>"},
    {'S', "<STRING id='@' default='text' persistent='true'/>"},
    {'S', "<STRING id='@'/>"},
    {'S', "<STRING id='@' default='%file%'/>"},
    {'Z', "<STRING id='@'/>"},
    {'c', "<CURVE id='@' y_default='0.5'/>"},
    {'K', "<CURVE id='@' y_default='0.5'/>"},
    {'R', "<PROPERTY id='@' persistent='true'/>"},
    {'T', "<TIMER id='@' refresh_time_ms='5'/>"},
};

// What stands on other objects.
constexpr CPattern Derived[] = {
    {'p', "<FORMULA_PARAM id='@' formula='%F+1' max='9'/>"},
    {'C', "<FORMULA_CURVE id='@' formula='x*%F'/>"},
    {'U', "<FORMULA_SURFACE id='@' formula='x*y+%F'/>"},
    {'P', "<PARAM_ANIMATOR id='@' param_id='%P' duration_ms='20' refresh_time_ms='5'/>"},
    {'C', "<CURVE_FROM_PARAM_OVER_TIME id='@' param_id='%p' duration_ms='50' refresh_time_ms='5'/>"},
    {'U', "<SURFACE_FROM_CURVE_OVER_TIME id='@' curve_id='%C' duration_ms='50' refresh_time_ms='5'/>"},
    {'p', "<CURVE_VALUE_PARAM id='@' curve_id='%C' x_param_id='%P'/>"},
    {'p', "<SURFACE_VALUE_PARAM id='@' surface_id='%U' x_param_id='%P' y_param_id='%P'/>"},
    {'G', "<GROUP id='@' object_ids='%P;%S;%P' object_aliases='a;b;c' persistent='true'/>"},
    {'A', "<ACTION id='@' type='DisplayMessageBox' title='t' message='m' button0='Yes' button1='No' "
          "close_button='button1' result_param_id='%P'/>"},
    {'A', "<ACTION id='@' type='DisplayMessageBox' message='m' button0='Yes' button0_action_id='%A'/>"},
    {'A', "<ACTION id='@' type='DisplayFileOpenDialog' file_path_string_id='%S'/>"},
    {'A', "<ACTION id='@' type='DisplayFolderSelectDialog' file_path_string_id='%S'/>"},
    {'A', "<ACTION id='@' type='DisplayObjectLoadDialog' object_id='%P'/>"},
    {'A', "<ACTION id='@' type='CopyObject' object_id='%P'/>"},
    {'A', "<ACTION id='@' type='PasteObject' object_id='%P'/>"},
};

// Each letter is looked up by itself, so both ends may be the same object and several links may
// form a ring. The sum and the joined text go to K and Z, which no pattern reads, so they cannot
// feed themselves.
constexpr const char* Links[] = {
    "<PARAM_LINK from='%p' to='%P'/>",
    "<PARAM_LINK from='%p' to='%P' trigger_condition='modify' reverse='true'/>",
    "<PARAM_LINK from='%p' to='%P' formula='9-x'/>",
    // At once it would take items away that others have yet to find.
    "<PARAM_LINK from='%V' to='%N' trigger_condition='modify'/>",
    "<PARAM_TO_STRING_LINK from='%p' to='%S'/>",
    "<PARAM_ANIMATED_LINK from='%p' to='%P' duration_ms='20' refresh_time_ms='5'/>",
    "<CURVE_LINK from='%C' to='%c'/>",
    "<STRING_LINK from='%s' to='%S'/>",
    "<PROPERTY_LINK from='%R' to='%R'/>",
    "<PARAM_CONNECTION id1='%P' id2='%P'/>",
    "<PARAM_MULTI_LINK from='%p;%p' to='%P;%P' mux_function='max'/>",
    "<CURVE_MULTI_LINK from='%C;%C' to='%K' mux_function='+'/>",
    "<STRING_MULTI_LINK from='%s;%s' to='%Z' separator=' '/>",
};

constexpr const char* Triggers[] = {
    "<ACTION_TRIGGER event_id='%E' action_id='%A'/>",
    "<ACTION_TRIGGER event_id='%E' action_id='%A' async='true'/>",
    "<ACTION_TRIGGER event_id='%E' action_id='%A' condition_formula='%F&gt;1'/>",
};

// Only in the skin itself.
constexpr const char* ScriptTriggers[] = {
    "<ACTION_TRIGGER event_id='%E' script='%X = %X + 1;'/>",
    "<ACTION_TRIGGER event_id='%E' script='%Y();'/>",
    "<ACTION_TRIGGER event_id='%E' script='%X = 0; %Y(); %X = 5;'/>",
};

// With room for the attributes that all have.
constexpr const char* Widgets[] = {
    "<WIDGET mouse_sensitive='true' %%",
    "<IMAGE image='a.png' %%",
    "<IMAGE_GROUP_BOX image='a.png' %%",
    "<INVISIBLE_ACTION_BUTTON action_id='%A' %%",
    "<INVISIBLE_ACTION_BUTTON action_id='%A' execute_on_mouse_down='true' %%",
    "<IMAGE_ACTION_BUTTON action_id='%A' image='a.png' %%",
    "<IMAGE_PARAM_BUTTON param_id='%P' image='a.png' %%",
    "<IMAGE_PARAM_TOGGLE_SWITCH param_id='%P' image='a.png' %%",
    "<IMAGE_PARAM_MENU_BUTTON param_id='%V' image='a.png' %%",
    "<IMAGE_PARAM_KNOB param_id='%P' image='a.png' %%",
    "<IMAGE_PARAM_SLIDER param_id='%P' image='a.png' thumb_image='a.png' %%",
    "<IMAGE_PARAM_METER param_id='%p' image='a.png' %%",
    "<IMAGE_PARAM_LINEAR_METER param_id='%p' image='a.png' %%",
    "<INVISIBLE_PARAM_BUTTON param_id='%P' positions_count='4' %%",
    "<INVISIBLE_PARAM_BUTTON param_id='%N' positions_count='4' %%",
    "<INVISIBLE_PARAM_TOGGLE_SWITCH param_id='%P' positions_count='2' %%",
    "<INVISIBLE_PARAM_MENU_BUTTON param_id='%V' positions_count='3' %%",
    "<XYZ_PARAM_SCRATCH_PAD x_param_id='%P' y_param_id='%P' %%",
    "<XYZ_IMAGE_PARAM_JOYSTICK x_param_id='%P' y_param_id='%P' thumb_image='a.png' %%",
    "<XY_PARAM_PAD x_param_id='%P' y_param_id='%P' %%",
    "<XY_ZOOM_SELECT_PAD x_param_id='%P' y_param_id='%P' x_zoom_param_id='%P' %%",
    "<TEXT value='some text' %%",
    "<TEXT string_id='%s' %%",
    "<TEXT_FIELD string_id='%S' %%",
    "<TEXT_EDIT_BOX string_id='%S' change_on_type='true' %%",
    "<PARAM_TEXT param_id='%p' %%",
    "<PARAM_TEXT_EDIT_BOX param_id='%P' %%",
    "<PARAM_TEXT_CONTROL param_id='%P' %%",
    "<RULER param_info_id='%p.info' %%",
    "<COLOR_SCALE param_info_id='%p.info' %%",
    "<GRID x_param_info_id='%p.info' y_param_info_id='%p.info' %%",
    "<CURVE_GRAPH curve_id='%C' %%",
    "<XY_CURVES_GRAPH x_curve_id='%C' y_curve_id='%C' positions_count='9' %%",
    "<CURVE_GRID curve_id='%C' %%",
    "<CURVE_XSCALE curve_id='%C' %%",
    "<CURVE_YSCALE curve_id='%C' %%",
    "<CURVE_OVER_TIME_COLOR_MAP curve_id='%C' duration_ms='100' %%",
    "<SURFACE_COLORMAP_2DPLOT surface_id='%U' sample_rate='0.2' %%",
};

// Belong to the element around them.
constexpr const char* Attachments[] = {
    "<TOOLTIP text='help' delay_ms='1'/>",
    "<TOOLTIP string_id='%s' delay_ms='1' show_on_click='true'/>",
    "<PARAM_TOOLTIP param_id='%p' delay_ms='1'/>",
};

constexpr const char* Containers[] = {"ROW", "COLUMN", "LAYER_STACK", "CELL"};

// Has its closing tag and no "%%", so WriteWidget returns it as it is, without an id. It comes out
// empty when the scope has no surface.
constexpr const char* View3D =
    "<VIEW_3D width='20' height='20'><GRID_3D x_param_info_id='%p.info' y_param_info_id='%p.info' "
    "z_param_info_id='%p.info'/><XY_CURVES_3D x_curve_id='%C' y_curve_id='%C' positions_count='9'/>"
    "<COLOR_SURFACE_3D surface_id='%U'/></VIEW_3D>";

// Ids with "[" or "$" belong to items, such as "list3[0].o5" or "$item4$.o5", and are kept out of
// formulas and scripts.
bool IsPlainName(const std::string& id) { return id.find_first_of("[$") == std::string::npos; }

// Whether an object can stand where the pattern asks for one.
bool Fits(const std::string& id, char kind, char asked) {
    switch (asked) {
    case 'P':
        // N is missing on purpose of the rule that a number of items changes only through patterns
        // that ask for N, or through X in a script.
        return std::strchr("PW", kind);
    case 'p':
        return std::strchr("pPWN", kind);
    case 'F':
        return std::strchr("pPW", kind) && IsPlainName(id);
    case 's':
        return std::strchr("sS", kind);
    case 'C':
        return std::strchr("cC", kind);
    // For scripts.
    case 'X':
        return std::strchr("PWN", kind) && IsPlainName(id);
    case 'Y':
        return kind == 'A' && IsPlainName(id);
    case 'V':
        // Not W, which P would accept: properties such as the margin of a widget bear on the
        // layout.
        return kind == 'P';
    default:
        return kind == asked;
    }
}

// Goes on behind the inserted text, so "to" may contain "from". But "from" must not be empty, or
// it would be found at every step and the loop would not end.
void Replace(std::string& text, const std::string& from, const std::string& to) {
    for (size_t i = 0; (i = text.find(from, i)) != std::string::npos; i += to.size())
        text.replace(i, from.size(), to);
}

} // namespace

// In an item with its name in front or behind, or a name that does not show where it belongs.
std::string CRandomSkin::MakeName(const CScope& scope, const char* stem) {
    const std::string name = stem + std::to_string(++lastName_);
    const std::string item = "$" + scope.item + "$";
    // A fixed name is possible only where the item exists at most once; elsewhere each item would
    // bring the same id again. Otherwise o5 in item4 becomes "o5_$item4$" or, three times as
    // often, "$item4$.o5".
    if (scope.item.empty() || (scope.isSingle && OneIn(3))) return name;
    return OneIn(4) ? name + "_" + item : item + "." + name;
}

// Objects of the scope itself are entered three times. With six fitting ones from around and two
// of its own there are 6 + 2 * 3 = 12 entries, so each of the two is chosen in 3 cases of 12.
std::string CRandomSkin::Find(const CScope& scope, char kind) {
    std::vector<const std::string*> found;
    for (size_t i = 0; i < scope.objects.size(); ++i) {
        const CScope::CObject& object = scope.objects[i];
        if (!Fits(object.id, object.kind, kind)) continue;
        // Rather what is near.
        found.insert(found.end(), i < scope.firstOwn ? 1 : 3, &object.id);
    }
    return found.empty() ? "" : *Choose(found);
}

// One letter without an object discards the whole text, so callers must expect an empty one:
// AddObjects then adds nothing, while AddBehaviour adds an empty element that ends up as a blank
// line.
std::string CRandomSkin::Fill(const CScope& scope, const std::string& pattern) {
    std::string text;
    for (size_t i = 0; i < pattern.size(); ++i) {
        // Must be tested before the letters, or "%f" would be taken for a reference. The loop
        // itself adds the sixth character.
        if (pattern.compare(i, 6, "%file%") == 0) {
            text += file_;
            i += 5;
            continue;
        }
        // "%%" is copied with both signs, since WriteWidget replaces it later.
        if (pattern[i] != '%' || pattern[i + 1] == '%') {
            text += pattern[i];
            if (pattern[i] == '%') text += pattern[++i];
            continue;
        }
        const std::string id = Find(scope, pattern[++i]);
        if (id.empty()) return "";
        // Nobody looks into scripts for what they need.
        if (std::strchr("XY", pattern[i])) scripted_ += ";" + id;
        text += id;
    }
    return text;
}

// Fill runs before the new object is in the scope, so an element made here refers to older objects
// and not to itself. Rings come from links, and WriteElements mixes the order afterwards.
void CRandomSkin::AddObjects(CScope& scope) {
    const auto add = [&](const CPattern& pattern) {
        std::string element = Fill(scope, pattern.text);
        if (element.empty()) return;
        const std::string id = MakeName(scope, "o");
        Replace(element, "@", id);
        scope.elements.push_back(element);
        // The timer itself is not entered, only its event and its "enabled", a P, so that links
        // and widgets can stop and start it.
        if (pattern.kind != 'T') scope.objects.push_back({id, pattern.kind});
        if (std::strchr("PSc", pattern.kind)) scope.objects.push_back({id + ".value_changed", 'E'});
        if (pattern.kind == 'T') {
            scope.objects.push_back({id + ".elapsed", 'E'});
            scope.objects.push_back({id + ".enabled", 'P'});
        }
    };
    for (unsigned i = 0, count = 2 + Random(4); i < count; ++i)
        add(Choose(Values));
    for (unsigned i = 0, count = Random(5); i < count; ++i)
        add(Choose(Derived));
}

// The widgets come later, but all may refer to them.
void CRandomSkin::AddWidgetIds(CScope& scope) {
    // Up to two. The properties entered here must exist in the finished skin, so Write goes on
    // making widgets until each id is taken.
    for (unsigned i = 0, count = Random(3); i < count; ++i) {
        const std::string id = MakeName(scope, "w");
        scope.widgetIds.push_back(id);
        for (const char* const property : {".display", ".enabled", ".h_margin", ".opacity", ".focus"})
            scope.objects.push_back({id + property, 'W'});
        // To read only: a link may make it as large as numbers go, which takes for ever to draw.
        scope.objects.push_back({id + ".width", 'p'});
        scope.objects.push_back({id + ".mouse_over", 'p'});
        scope.objects.push_back({id + ".mouse_over.value_changed", 'E'});
    }
}

// What is around an item. The items of other collections may come later than this one, and then the skin is a
// faulty one.
std::vector<CRandomSkin::CScope::CObject> CRandomSkin::GetSurroundings(const CScope& outer) {
    std::vector<CScope::CObject> objects = outer.objects;
    if (OneIn(8)) return objects;
    const auto isInItem = [](const CScope::CObject& object) { return object.isInItem; };
    objects.erase(std::remove_if(objects.begin(), objects.end(), isInItem), objects.end());
    return objects;
}

// What others see of the first items.
void CRandomSkin::AddItemObjects(CScope& outer, const CScope& inner, const std::string& collection,
                                 int count) {
    for (int item = 0; item < std::min(count, 2); ++item)
        for (size_t i = inner.firstOwn; i < inner.objects.size(); ++i) {
            // For list3 with item4, "$item4$.o5" becomes "list3[0].o5". A fixed name stays as it
            // is and is entered once at most, since its collection has no second item. Starting at
            // firstOwn keeps out what the items had from outside.
            CScope::CObject object = inner.objects[i];
            Replace(object.id, "$" + inner.item + "$", collection + "[" + std::to_string(item) + "]");
            object.isInItem = true;
            outer.objects.push_back(object);
        }
}

void CRandomSkin::AddCollection(CScope& outer) {
    const std::string id = MakeName(outer, "list");
    const int max = OneIn(3) ? 1 : 3;
    const int count = static_cast<int>(Random(static_cast<unsigned>(max) + 1));
    CScope items;
    items.objects = GetSurroundings(outer);
    items.objects.push_back({id + ".count", 'N'});
    // Set after the count is added, so the items can use the count but AddItemObjects does not
    // hand it back to the outer scope, which gets its own entry below.
    items.firstOwn = items.objects.size();
    items.item = "item" + std::to_string(++lastName_);
    // Holds only if every collection around has one item at most: a single one inside a list of
    // three is still there three times.
    items.isSingle = outer.isSingle && max == 1;
    items.depth = outer.depth + 1;
    Write(items);
    outer.objects.push_back({id + ".count", 'N'});
    outer.objects.push_back({id + ".count.value_changed", 'E'});
    AddItemObjects(outer, items, id, count);
    // WriteElements uses up the elements of the items but leaves their objects, which AddFollower
    // still needs.
    outer.elements.push_back("<COLLECTION id='" + id + "' item_name='" + items.item + "' count='" +
                             std::to_string(count) + "' max_count='" + std::to_string(max) +
                             (OneIn(2) ? "' persistent='true'>" : "'>") + WriteElements(items) +
                             "</COLLECTION>");
    if (OneIn(2)) AddFollower(outer, items, id, count);
}

void CRandomSkin::AddFollower(CScope& outer, const CScope& followedItem, const std::string& followed,
                              int count) {
    const std::string id = MakeName(outer, "each");
    CScope items;
    items.objects = GetSurroundings(outer);
    items.item = "item" + std::to_string(++lastName_);
    // A variable has the name of the collection, which must not change from item to item.
    if (IsPlainName(followed))
        for (size_t i = followedItem.firstOwn; i < followedItem.objects.size(); ++i) {
            // With list3, item4 and the new item6, "$item4$.o5" turns into "$list3_item6$.o5".
            CScope::CObject object = followedItem.objects[i];
            Replace(object.id, "$" + followedItem.item + "$", "$" + followed + "_" + items.item + "$");
            items.objects.push_back(object);
        }
    // Behind the objects of the followed item, so that these count as surroundings and are not
    // entered in the outer scope again under the id of the FOREACH.
    items.firstOwn = items.objects.size();
    // There may be as many items as in the collection, so each name made here has to contain the
    // item.
    items.isSingle = false;
    items.depth = outer.depth + 1;
    Write(items);
    AddItemObjects(outer, items, id, count);
    outer.elements.push_back("<FOREACH id='" + id + "' collection_id='" + followed + "' item_name='" +
                             items.item + "'>" + WriteElements(items) + "</FOREACH>");
}

void CRandomSkin::AddBehaviour(CScope& scope) {
    const auto add = [&](const auto& patterns, unsigned most) {
        for (unsigned i = 0, count = Random(most + 1); i < count; ++i)
            scope.elements.push_back(Fill(scope, Choose(patterns)));
    };
    add(Links, 5);
    add(Triggers, 2);
    if (scope.depth == 0) add(ScriptTriggers, 2);
}

std::string CRandomSkin::WriteWidget(CScope& scope, int depth) {
    if (OneIn(400)) return Fill(scope, View3D);
    if (OneIn(4)) {
        const std::string name = Choose(Containers);
        std::string content;
        // At depth 4 a container stays empty, which ends the recursion; the children of other
        // widgets have the same bound.
        for (unsigned i = 0, count = 1 + Random(3); depth < 4 && i < count; ++i)
            content += WriteWidget(scope, depth + 1);
        return "<" + name + ">" + content + "</" + name + ">";
    }
    // Returns before an id is taken, so none is lost and Write can try again. It gets through in
    // the end because patterns such as the TEXT with a fixed value need no object.
    std::string text = Fill(scope, Choose(Widgets));
    if (text.empty()) return text;
    std::string attributes = "width='" + std::to_string(10 + Random(50)) + "' height='20'";
    if (!scope.widgetIds.empty()) {
        attributes += " id='" + scope.widgetIds.back() + "'";
        scope.widgetIds.pop_back();
    }
    if (OneIn(6)) attributes += " system_widget='true'";
    if (OneIn(9)) attributes += " buffered='true'";
    Replace(text, "%%", attributes);
    // For "<TEXT value=" the blank is at 5, so this is substr(1, 4), "TEXT". Each entry of Widgets
    // needs a blank after its name and leaves its tag open for the ">" below.
    const std::string name = text.substr(1, text.find(' ') - 1);
    std::string content;
    if (OneIn(4)) content += Fill(scope, Choose(Attachments));
    if (OneIn(4) && depth < 4) content += WriteWidget(scope, depth + 1);
    return text + ">" + content + "</" + name + ">";
}

// The order matters: collections copy the objects that exist when they are made, links and
// triggers come later to reach into the first items, and widgets come last and use up the ids.
void CRandomSkin::Write(CScope& scope) {
    AddObjects(scope);
    AddWidgetIds(scope);
    // Depths 0 and 1 may hold collections, depth 2 in one case of three, depth 3 none. The skin
    // gets up to two and other scopes up to one, followers not counted.
    if (scope.depth < 2 || (scope.depth < 3 && OneIn(3)))
        for (unsigned i = 0, count = Random(scope.depth ? 2 : 3); i < count; ++i)
            AddCollection(scope);
    AddBehaviour(scope);
    for (unsigned i = 0, count = 1 + Random(3); i < count || !scope.widgetIds.empty(); ++i)
        scope.elements.push_back(WriteWidget(scope, 0));
}

// In any order, so that all comes before and after what it refers to.
std::string CRandomSkin::WriteElements(CScope& scope) {
    // The chosen element changes places with the last and leaves from the end: of a, b, c with 0
    // drawn, a is written and c, b remain. Afterwards the scope has no elements.
    std::string text;
    while (!scope.elements.empty()) {
        std::swap(scope.elements[Random(static_cast<unsigned>(scope.elements.size()))],
                  scope.elements.back());
        text += scope.elements.back() + "\n";
        scope.elements.pop_back();
    }
    return text;
}

std::string CRandomSkin::Write() {
    CScope skin;
    skin.objects = {{"dsp.input0", 'P'}, {"dsp.input1", 'P'},    {"OpenMenu", 'A'},
                    {"Undo", 'A'},       {"NextPreset", 'A'},    {"SaveAsDefaultPreset", 'A'},
                    {"alive", 'P'},      {"window.loaded", 'p'}, {"window.loaded.value_changed", 'E'}};
    Write(skin);
    // The user is told, and gets another skin.
    if (OneIn(30)) skin.elements.push_back("<PARAM_LINK from='alive' to='nothing'/>");
    std::string attributes;
    if (OneIn(4)) attributes += " light_mode='false'";
    if (OneIn(8)) attributes += " system_widget='true'";
    const char* const container = Choose(Containers);
    // The list of script ids is complete only once Write(skin) has run. Each entry brings its own
    // ";" in front, as in "alive;dsp.input0;Undo".
    return "<SKIN show_warnings='false'" + attributes + "><EXPOSED_OBJECTS object_ids='alive" + scripted_ +
           "'/><" + container + ">\n" + WriteElements(skin) + "</" + container + "></SKIN>\n";
}

} // namespace Brisk::AppEngine
