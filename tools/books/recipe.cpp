// From a recipe to a book: reading, placing, and everything that makes a recipe a bad one.

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>

#include "book.h"
#include "object.h"
#include "shapes.h"

namespace books {

namespace {

using nlohmann::json;

constexpr int LargestObject = 236;  // pixels; the art package's objects are hardly larger
// Limits for a recipe's "size": the longer side of the upright object in recipe units.
constexpr float SmallestPiece = 80, LargestPiece = 460;
constexpr float Edge = 8;              // how close a piece may come to the picture's edge
constexpr float LeastVisible = 0.62f;  // share of a piece that later ones must leave free
constexpr float LeastLabelRoom = 15;

// Being noreturn, it lets ReadBook end in its catch block without returning a book.
[[noreturn]] void Fail(const std::string& what) {
    throw std::runtime_error(what);
}

// Optional members are read with defaults, so a misspelt one would otherwise be ignored without a
// word.
void CheckMembers(const json& value, const std::set<std::string>& known) {
    for (auto& [name, member] : value.items())
        if (!known.count(name)) Fail(fmt::format("unknown member '{}'", name));
}

/// The corners of the object's box around its middle, turned into place.
vec2 HalfSize(const Piece& piece) {
    // Gives half the width and height of the upright box around the turned object. An object of
    // 200 x 100 at scale 1 has (100, 50) when upright, (50, 100) at 90 degrees and about (112, 93)
    // at 30 degrees.
    float angle = glm::radians(piece.turn), c = std::abs(std::cos(angle)), s = std::abs(std::sin(angle));
    vec2 half = vec2(piece.object.width, piece.object.height) * piece.scale / 2.0f;
    return {half.x * c + half.y * s, half.x * s + half.y * c};
}

// Takes the description as a copy, because members are erased from it before the rest goes to
// MakeObject. The caller still needs the full one for the order and for the comparison of looks.
Piece ReadPiece(json description, const std::string& objects) {
    CheckMembers(description, {"of", "parts", "shapes", "canvas", "hue", "color", "light", "flip", "at",
                               "size", "turn", "order", "center"});
    Piece piece;
    piece.symbol = description.contains("of") ? description["of"].get<std::string>() : "drawn";
    vec2 at(description.at("at").at(0).get<float>(), description.at("at").at(1).get<float>());
    float size = description.at("size").get<float>();
    piece.turn = description.value("turn", 0.0f);
    bool centered = description.value("center", false);
    // The turn belongs to the place in the picture; on the board the sticker is upright.
    for (const char* placing : {"at", "size", "turn"}) description.erase(placing);

    piece.object = art::MakeObject(description, objects);
    float longest = std::max(piece.object.width, piece.object.height);
    // Only the pixels shrink, not the piece in the picture, because the scale is worked out
    // afterwards. Trimming can change the sides, so the longest is measured again. If 400 pixels
    // become 236, a size of 300 gives a scale of about 1.27.
    if (longest > LargestObject) {
        piece.object = art::Trim(art::Scale(piece.object, LargestObject / longest));
        longest = std::max(piece.object.width, piece.object.height);
    }
    piece.scale = size / longest;
    // Unless "center" is set, "at" is where the piece stands: the middle of the lower edge of its
    // turned box. With y downwards, at (500, 900) and half a height of 100 the centre is (500,
    // 800).
    piece.center = centered ? at : at - vec2(0, HalfSize(piece).y);

    if (size < SmallestPiece || size > LargestPiece)
        Fail(fmt::format("size {} is not within {} to {}", size, SmallestPiece, LargestPiece));
    // Needs the final scale, centre and turn, since HalfSize reads the scale and turn from the
    // piece.
    vec2 low = piece.center - HalfSize(piece), high = piece.center + HalfSize(piece);
    if (low.x < Edge || low.y < Edge || high.x > Width - Edge || high.y > Height - Edge)
        Fail(fmt::format("sticks out of the picture: it reaches from ({:.0f}, {:.0f}) to ({:.0f}, {:.0f})",
                         low.x, low.y, high.x, high.y));
    return piece;
}

/// What stands further down is nearer and drawn later; "order" moves a piece before or behind its neighbours.
void SetOrders(std::vector<Piece>& pieces, const json& descriptions) {
    // Sorts indices instead of the pieces, which must stay in the order of their numbers. Here
    // pieces[i] has to belong to descriptions[i], so this may run only when every sticker has been
    // read.
    std::vector<size_t> sorted(pieces.size());
    for (size_t i = 0; i < sorted.size(); i++) sorted[i] = i;
    auto nearness = [&](size_t i) {
        // Pairs compare "order" first and the lower edge of the box second. With equal orders a
        // piece that ends at 700 is drawn before one that ends at 900, but an order of -1 goes
        // before both.
        return std::pair(descriptions[i].value("order", 0), pieces[i].center.y + HalfSize(pieces[i]).y);
    };
    // Stable, so that pieces with equal keys keep the recipe's order.
    std::stable_sort(sorted.begin(), sorted.end(),
                     [&](size_t a, size_t b) { return nearness(a) < nearness(b); });
    // The orders become 0 to n - 1 without gaps or repeats. PlaceLabels and Compose rely on that
    // when they use them as indices.
    for (size_t i = 0; i < sorted.size(); i++) pieces[sorted[i]].order = int(i);
}

/// Finds for each piece the roomiest spot that no later piece covers, and refuses pieces that are hidden.
void PlaceLabels(std::vector<Piece>& pieces) {
    // The search runs on a coarse grid of 250 x 300 cells, each 4 x 4 recipe units.
    constexpr float Step = 4;
    int width = int(Width / Step), height = int(Height / Step);
    // Holds for every cell the index of the topmost piece there, or -1 where only background
    // shows.
    std::vector<int> owner(size_t(width) * height, -1);
    std::vector<int> area(pieces.size()), visible(pieces.size());
    std::vector<size_t> byOrder(pieces.size());
    for (size_t i = 0; i < pieces.size(); i++) byOrder[pieces[i].order] = i;
    // Drawing order matters: a later piece takes over the cells of earlier ones, while area keeps
    // what each piece covered before that.
    for (size_t i : byOrder) {
        Picture alone(width, height);
        art::Draw(alone, pieces[i].object, pieces[i].center / Step, pieces[i].scale / Step, pieces[i].turn);
        for (size_t p = 0; p < owner.size(); p++)
            if (alone.pixels[p].a >= 0.5f) owner[p] = int(i), area[i]++;
    }
    // Faults are collected, so that one run reports every sticker that needs moving.
    std::string faults;
    for (size_t i = 0; i < pieces.size(); i++) {
        // Contains only the cells that the piece still owns, so others on top of it act like its
        // own edge.
        Picture free(width, height);
        for (size_t p = 0; p < owner.size(); p++)
            if (owner[p] == int(i)) free.pixels[p] = art::vec4(1), visible[i]++;
        std::vector<float> room = art::DistanceInside(free);
        // Among equally roomy spots the one nearest to the middle.
        float best = -1;
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++) {
                // The distances count cells, and the step turns them into recipe units.
                float here = room[size_t(y) * width + x] * Step;
                vec2 at = (vec2(x, y) + 0.5f) * Step;
                // Room beyond 45 earns nothing more, and each unit away from the centre costs
                // 0.08. A spot with room 60 at a distance of 100 is worth 45 - 8 = 37 and loses to
                // one with room 40 in the middle.
                float worth = std::min(here, 45.0f) - glm::distance(at, pieces[i].center) * 0.08f;
                if (here > 0 && worth > best) best = worth, pieces[i].label = at, pieces[i].labelRoom = here;
            }
        std::string who = fmt::format("\n  sticker {} ({}): ", i + 1, pieces[i].symbol);
        // With 1000 cells of its own and 600 still free, a piece is refused as 40% hidden. One
        // that covers no cell at all gets past this test without a division by zero and fails the
        // next, as its room is still 0.
        if (visible[i] < LeastVisible * area[i])
            faults += fmt::format("{}others hide {:.0f}% of it", who, 100 - 100.0f * visible[i] / area[i]);
        else if (pieces[i].labelRoom < LeastLabelRoom)
            faults += who + "no room for its number";
    }
    if (!faults.empty()) Fail(faults);
}

/// Soft colours on paper: the picture before it is finished.
Picture Pale(const Picture& picture) {
    Picture pale = picture;
    for (art::vec4& p : pale.pixels) {
        // Colours are premultiplied by alpha, hence the limit p.a and the paper colour times p.a
        // below. The negative share moves a colour away from its grey: an opaque 0.2 with grey 0.5
        // becomes 0.155, and 40% of white paper then lifts it to about 0.49.
        float grey = p.r * 0.3f + p.g * 0.59f + p.b * 0.11f;
        // A little more colour first, or dark scenes would turn to mud.
        art::vec4 rich = glm::clamp(glm::mix(p, art::vec4(grey, grey, grey, p.a), -0.15f), 0.0f, p.a);
        p = glm::mix(rich, art::vec4(1, 0.985f, 0.95f, 1) * p.a, 0.4f);
    }
    return pale;
}

// The rectangle is given in recipe units and drawn at scale 1, so the picture must measure Width x
// Height. All four channels are multiplied, which keeps the colours premultiplied.
void RoundCorners(Picture& picture, float radius) {
    Picture mask(picture.width, picture.height);
    art::DrawShapes(mask, json::array({{{"rect", {0, 0, Width, Height}}, {"round", radius}}}), 1);
    for (size_t i = 0; i < mask.pixels.size(); i++) picture.pixels[i] *= mask.pixels[i].a;
}

/// Puts the shared figures in the place of every {"like": name}.
json WithScenery(json shapes, const json& scenery) {
    for (json& shape : shapes) {
        if (shape.contains("like")) {
            std::string figure = shape["like"];
            if (!scenery.contains(figure)) Fail(fmt::format("the scenery has no '{}'", figure));
            // The figure becomes the shape's own group, and other members of the shape stay as
            // they are.
            shape["shapes"] = scenery[figure];
            shape.erase("like");
        }
        // Also descends into a figure that was just put in, so figures can be built from other
        // figures.
        if (shape.contains("shapes")) shape["shapes"] = WithScenery(shape["shapes"], scenery);
    }
    return shapes;
}

// The steps build on each other: all pieces are read first, then SetOrders ranks them, and
// PlaceLabels needs those ranks to know who covers whom.
Book Read(const json& recipe, const json& scenery, const std::string& name, const std::string& objects) {
    CheckMembers(recipe, {"title", "fruit", "icon", "background", "stickers"});
    if (!std::all_of(name.begin(), name.end(),
                     [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_'; }))
        Fail("a file name becomes a pack name: only a-z, 0-9 and _");

    Book book{.name = name, .title = recipe.at("title")};
    const json& stickers = recipe.at("stickers");
    size_t least = recipe.value("fruit", false) ? 8 : 6, most = recipe.value("fruit", false) ? 11 : 24;
    if (stickers.size() < least || stickers.size() > most)
        Fail(fmt::format("{} stickers; there must be {} to {}", stickers.size(), least, most));

    book.background = Picture(int(Width), int(Height));
    art::DrawShapes(book.background, WithScenery(recipe.at("background"), scenery), 1);
    // Must come before the corners are rounded, as rounding makes them transparent.
    if (std::any_of(book.background.pixels.begin(), book.background.pixels.end(),
                    [](const art::vec4& p) { return p.a < 0.99f; }))
        Fail("the background has holes; begin it with a shape that fills all");
    book.paleBackground = Pale(book.background);
    RoundCorners(book.background, 26);
    RoundCorners(book.paleBackground, 26);

    std::set<std::string> looks;
    std::string faults;
    // Each sticker is tried by itself, so that the message lists the faults of all of them.
    for (size_t i = 0; i < stickers.size(); i++) {
        try {
            book.pieces.push_back(ReadPiece(stickers[i], objects));
            // Colour does not count: the first stage has none.
            json look = stickers[i];
            for (const char* placing :
                 {"at", "size", "turn", "order", "center", "flip", "hue", "color", "light"})
                look.erase(placing);
            // The dump has its members sorted by name, so two descriptions match even if they list
            // them in a different order.
            if (!looks.insert(look.dump()).second)
                Fail("looks like another one; players could not tell them apart");
        } catch (const std::exception& e) {
            faults +=
                fmt::format("\n  sticker {} ({}): {}", i + 1, stickers[i].value("of", "drawn"), e.what());
            // After a failed ReadPiece the last piece is an earlier sticker's, or there is none,
            // so no number may be given.
            continue;
        }
        // Numbers only: letters would collide with the endings of the picture names.
        book.pieces.back().id = std::to_string(i + 1);
    }
    // From here on pieces and stickers have the same length and order.
    if (!faults.empty()) Fail(faults);
    SetOrders(book.pieces, stickers);
    PlaceLabels(book.pieces);

    std::string icon = recipe.at("icon");
    // If several stickers show the same object, the first becomes the icon.
    auto found =
        std::find_if(book.pieces.begin(), book.pieces.end(), [&](auto& p) { return p.symbol == icon; });
    if (found == book.pieces.end()) Fail(fmt::format("the icon {} is none of the stickers", icon));
    book.icon = size_t(found - book.pieces.begin());
    return book;
}

}  // namespace

Book ReadBook(const std::string& path, const std::string& scenery, const std::string& objects) {
    try {
        std::ifstream file(path), sceneryFile(scenery);
        if (!file) Fail("cannot be read");
        // The stem is the file name without folder and ending: "books/farm.json" gives "farm".
        return Read(json::parse(file), json::parse(sceneryFile), std::filesystem::path(path).stem(), objects);
    } catch (const std::exception& e) {
        // Puts the recipe's path before each message, whether it comes from a check here or from
        // the JSON parser.
        Fail(fmt::format("{}: {}", path, e.what()));
    }
}

}  // namespace books
