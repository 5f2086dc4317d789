// Makes art.pack, the pictures of the interface, from assets/art/art.json.
//   art ART.JSON OBJECT-FOLDER ART.PACK          makes the pack
//   art ART.JSON OBJECT-FOLDER SHEET.PNG --sheet shows all of it on one picture

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>

#include "object.h"
#include "shapes.h"

using namespace art;
using nlohmann::json;

namespace {

// A finished picture on its way to the pack or the sheet.
struct Entry {
    std::string name;
    Picture picture;
    bool isBody = false;  // may fall onto a board and needs an outline
    std::string group;
};

/// {"like": "chest", "hue": 90} is the figure named chest with the rest added.
json Resolve(json description, const json& figures) {
    if (description.is_object() && description.contains("like")) {
        // The figure is the base and the description wins: hue 90 over a figure with hue 30 gives
        // 90. Whole values are replaced, so parts given here take the place of the figure's parts
        // and are not added to them. An unknown name throws.
        json figure = figures.at(description["like"].get<std::string>());
        // Taken out first, or update would carry the name into the result.
        description.erase("like");
        figure.update(description);
        description = figure;
    }
    // Comes after 'like', so that parts which came with the figure are resolved too.
    if (description.is_object() && description.contains("parts"))
        for (json& part : description["parts"]) part = Resolve(part, figures);
    return description;
}

// Only shrinks: with size 150, a picture of 300 by 200 becomes 150 by 100, while one of 100 by 80
// keeps its size.
Picture Fitted(const Picture& picture, float size) {
    return Scale(picture, std::min(1.0f, size / std::max(picture.width, picture.height)));
}

std::vector<Entry> MakeAll(const json& list, const std::string& objects) {
    constexpr float IconSize = 150, StickerSize = 190, ModelSize = 460, Border = 5;
    // Must be wider than Border, for DieCut puts the shadow into the 6 pixels between them. A
    // sticker 190 wide becomes 190 + 2 * 11 = 212.
    constexpr int Margin = 11;
    std::vector<Entry> entries;
    // Puts section and name before an error, so that the entry can be found in a long list. It
    // calls make at once, so the lambdas may hold references to locals.
    auto each = [&](const char* section, auto make) {
        for (auto& [name, description] : list.at(section).items()) {
            try {
                make(name, Resolve(description, list.at("figures")));
            } catch (const std::exception& e) {
                throw std::runtime_error(fmt::format("{} '{}': {}", section, name, e.what()));
            }
        }
    };
    // Pictures that are seen together share pages: what is never shown costs no memory.
    auto addIcon = [&](const std::string& name, const json& description) {
        const auto isKind = [&name = name](const char* prefix) { return name.starts_with(prefix); };
        const char* kinds[] = {"avatar_", "pet_", "icon_", "miniicon_"};
        const char* group = std::any_of(std::begin(kinds), std::end(kinds), isKind) ? "portraits" : "icons";
        entries.push_back({name, Fitted(MakeObject(description, objects), IconSize), false, group});
    };
    each("icons", addIcon);
    // Seen large, one at a time.
    each("models", [&](const std::string& name, const json& description) {
        const Picture object = Fitted(MakeObject(description, objects), ModelSize);
        entries.push_back({name, DieCut(object, 2 * Border, 2 * Margin), false, name});
    });
    for (const std::string section : {"rewards", "toys", "prizes", "shop"})
        each(section.c_str(), [&](const std::string& name, const json& description) {
            // Made once for both uses. The plain icon stays without an outline, and the sticker,
            // which may fall onto a board, goes to a group of its own.
            Picture object = MakeObject(description, objects);
            entries.push_back({name, Fitted(object, IconSize), false, section});
            entries.push_back({name + "_sticker", DieCut(Fitted(object, StickerSize), Border, Margin), true,
                               section + " stickers"});
        });
    each("drawn", [&](const std::string& name, const json& description) {
        Picture picture(description.at("canvas").at(0).get<int>(), description.at("canvas").at(1).get<int>());
        DrawShapes(picture, description.at("shapes"), 1);
        entries.push_back({name, std::move(picture), false, name.starts_with("bg_") ? "banners" : "drawn"});
    });
    each("tiles", [&](const std::string& name, const json& description) {
        entries.push_back({name, MakeScene(description, objects), false, name});
    });
    return entries;
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 4) {
        fmt::print(stderr, "art ART.JSON OBJECT-FOLDER OUTPUT [--sheet]\n");
        return 2;
    }
    try {
        // A missing file shows up here as a parse error.
        std::vector<Entry> entries = MakeAll(json::parse(std::ifstream(arguments[1])), arguments[2]);
        if (count > 4 && !std::strcmp(arguments[4], "--sheet")) {
            SaveSheet(entries, 160, 14, arguments[3]);
            return 0;
        }
        engine::PackWriter pack;
        for (Entry& entry : entries) {
            engine::PackSprite sprite{.name = entry.name};
            // The points of the hull are in pixels and the outline is in units: at 100 pixels per
            // unit, 250 pixels would be 2.5.
            if (entry.isBody)
                for (vec2 p : Hull(entry.picture)) sprite.outline.push_back(p / sprite.pixelsPerUnit);
            pack.AddSprite(sprite, ToPack(entry.picture), entry.group);
        }
        // The output path is first used here, so an entry that fails above leaves an earlier pack
        // as it was.
        pack.Write(arguments[3]);
    } catch (const std::exception& e) {
        fmt::print(stderr, "{}: {}\n", arguments[1], e.what());
        return 1;
    }
}
