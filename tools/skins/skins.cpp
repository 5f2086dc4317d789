// Makes the pack of an event's skin: pictures under the names that the game asks for, and skin_config.json.
//   skins RECIPE.json OBJECT-FOLDER NAME.bundle
//   skins RECIPE.json OBJECT-FOLDER SHEET.png --sheet   shows its pictures

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/pack.h"
#include "object.h"

using namespace art;
using nlohmann::json;

namespace {

struct Entry {
    std::string name, group;
    Picture picture;
};

/// See assets/skins/README.md.
std::vector<Entry> MakeAll(const json& recipe, const std::string& objects) {
    constexpr float Border = 5;
    constexpr int Margin = 11;
    std::vector<Entry> entries;
    const json stickers = recipe.value("stickers", json::object());
    for (const auto& [name, description] : stickers.items()) {
        Picture object = MakeObject(description, objects);
        const float pixels = description.is_object() ? description.value("pixels", 200.0f) : 200.0f;
        object = Scale(object, std::min(1.0f, pixels / float(std::max(object.width, object.height))));
        entries.push_back({name, "stickers", DieCut(object, Border, Margin)});
    }
    // Each on a page of its own: a pattern can repeat, and what is not seen costs no memory.
    for (const auto& [name, description] : recipe.at("scenes").items())
        entries.push_back({name, name, MakeScene(description, objects)});
    return entries;
}

}  // namespace

int main(int count, char** arguments) {
    if (count < 4) {
        fmt::print(stderr, "skins RECIPE.json OBJECT-FOLDER OUTPUT [--sheet]\n");
        return 2;
    }
    try {
        const json recipe = json::parse(std::ifstream(arguments[1]));
        const std::vector<Entry> entries = MakeAll(recipe, arguments[2]);
        if (count > 4 && !std::strcmp(arguments[4], "--sheet")) {
            SaveSheet(entries, 420, 5, arguments[3]);
            return 0;
        }
        engine::PackWriter pack;
        if (recipe.contains("config")) pack.AddFile("skin_config.json", recipe["config"].dump(1));
        for (const Entry& entry : entries) {
            pack.AddSprite(engine::PackSprite{.name = entry.name}, ToPack(entry.picture), entry.group);
            pack.SetOnDemand(entry.group);
        }
        pack.Write(arguments[3]);
    } catch (const std::exception& e) {
        fmt::print(stderr, "{}: {}\n", arguments[1], e.what());
        return 1;
    }
}
