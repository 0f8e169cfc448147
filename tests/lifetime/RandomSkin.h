#pragma once

#include <random>
#include <string>
#include <vector>

namespace Brisk::AppEngine {

// Writes skins that no author would write but that load: elements of all kinds, which refer to one another in
// every direction, also into and out of collections and to what comes later. The same seed writes the same.
//
// The plug-in has the parameters "dsp.input0" and "dsp.input1", and the skin's folder a picture "a.png". The
// file is one that the user may choose.
class CRandomSkin {
public:
    CRandomSkin(unsigned seed, std::string file) : random_(seed), file_(std::move(file)) {}

    // A whole file.
    std::string Write();

private:
    // What stands side by side: the skin itself, or the content of a collection.
    struct CScope {
        // An object, and the letter of its kind in patterns: see Fill.
        struct CObject {
            std::string id;
            char kind;
            // Of a collection beside this scope.
            bool isInItem = false;
        };
        // Those of the scopes around it come first.
        std::vector<CObject> objects;
        size_t firstOwn = 0;
        std::vector<std::string> elements;
        std::vector<std::string> widgetIds;
        // The variable with the name of the item; empty in the skin itself.
        std::string item;
        // Never there twice, so that the names inside may be fixed ones.
        bool isSingle = true;
        int depth = 0;
    };

    unsigned Random(unsigned count) { return random_() % count; }
    bool OneIn(unsigned count) { return Random(count) == 0; }
    template <class Texts>
    auto& Choose(const Texts& texts) {
        return texts[Random(static_cast<unsigned>(std::size(texts)))];
    }

    std::string MakeName(const CScope& scope, const char* stem);
    std::string Find(const CScope& scope, char kind);
    // Replaces "%" and a letter by an object of that kind. Empty when there is none.
    std::string Fill(const CScope& scope, const std::string& pattern);

    void Write(CScope& scope);
    void AddObjects(CScope& scope);
    void AddWidgetIds(CScope& scope);
    void AddCollection(CScope& outer);
    void AddFollower(CScope& outer, const CScope& followedItem, const std::string& followed, int count);
    std::vector<CScope::CObject> GetSurroundings(const CScope& outer);
    void AddItemObjects(CScope& outer, const CScope& inner, const std::string& collection, int count);
    void AddBehaviour(CScope& scope);
    std::string WriteWidget(CScope& scope, int depth);
    std::string WriteElements(CScope& scope);

    std::mt19937 random_;
    std::string file_;
    int lastName_ = 0;
    // Ids that scripts use, a list.
    std::string scripted_;
};

} // namespace Brisk::AppEngine
