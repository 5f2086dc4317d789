// From a book to its two packs: the pictures of every sticker in all its looks, and LevelData.json.

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/trigonometric.hpp>
#include <nlohmann/json.hpp>

#include "book.h"
#include "object.h"

namespace books {

namespace {

using nlohmann::ordered_json;

constexpr int Margin = 12;  // around every object: rim, dark line and shadow find room in it
constexpr float Border = 5, PaletteBorder = 6;
// About what a screen 1080 pixels wide shows: four books share a phone's memory on the board.
constexpr float PixelsPerBoardSize = 140, PixelsPerPictureUnit = 1.08f;
constexpr float EarlyStageDetail = 0.75f;  // the early stages are flat and need fewer pixels
constexpr float PreviewScale = 0.42f, IconScale = 0.75f;

Picture Colored(const Piece& piece) {
    return art::DieCut(piece.object, Border, Margin);
}
Picture Slot(const Piece& piece) {
    // The same line in the whole picture, however much the piece is scaled there.
    return art::EmptySlot(piece.object, Border, std::clamp(4 / piece.scale, 2.0f, Border + 2), Margin);
}

vec2 ToWorld(vec2 p) {
    return vec2(p.x - Width / 2, Height / 2 - p.y) / UnitsPerWorldUnit;
}

ordered_json Vector3(float x, float y, float z) {
    return {{"X", x}, {"Y", y}, {"Z", z}};
}
ordered_json Vector2(vec2 v) {
    return {{"x", v.x}, {"y", v.y}};
}

/// Large things are a little larger on the board too, but all are easy to grab.
float BoardSize(const Piece& piece) {
    float size = piece.scale * std::max(piece.object.width, piece.object.height);
    return std::round(glm::mix(1.2f, 1.6f, std::clamp((size - 100) / 220, 0.0f, 1.0f)) * 100) / 100;
}

/// How far the piece's pictures can shrink: to what the board shows of them, or also the finished book.
float Detail(const Piece& piece, bool isForBook) {
    float size = std::max(piece.object.width, piece.object.height) + 2 * Margin;
    float shown = PixelsPerBoardSize * BoardSize(piece);
    if (isForBook) shown = std::max(shown, PixelsPerPictureUnit * piece.scale * size);
    return std::min(1.0f, shown / size);
}

ordered_json SlotData(const Piece& piece, int order) {
    vec2 center = ToWorld(piece.center), label = ToWorld(piece.label) - center;
    float angle = glm::radians(-piece.turn), c = std::cos(angle), s = std::sin(angle);
    // One recipe unit is one pixel at 100 pixels per world unit, so the piece's scale is the slot's.
    vec2 local = vec2(c * label.x - s * label.y, s * label.x + c * label.y) / piece.scale;
    float number = std::clamp(piece.labelRoom / 32, 0.6f, 1.15f) / piece.scale;
    return {{"WorldPosition", Vector3(center.x, center.y, 0)},
            {"WorldScale", Vector3(piece.scale, piece.scale, 1)},
            {"WorldEulerAngles", Vector3(0, 0, piece.turn)},
            {"OrderInLayer", order},
            {"StickerCanvasSettings",
             {{"CanvasSize", Vector2(vec2(number))}, {"CanvasPosition", Vector2(local)}}}};
}

ordered_json LevelData(const Book& book) {
    ordered_json stickers = ordered_json::array(), slots = ordered_json::array();
    for (const Piece& piece : book.pieces) {
        stickers.push_back({{"Id", piece.id}, {"TargetWorldSize", BoardSize(piece)}});
        slots.push_back(SlotData(piece, piece.order + 1));
    }
    ordered_json background = {{"WorldPosition", Vector3(0, 0, 0)},
                               {"WorldScale", Vector3(1, 1, 1)},
                               {"WorldEulerAngles", Vector3(0, 0, 0)},
                               {"OrderInLayer", 0}};
    return {{"LevelName", book.title},
            {"StickersMergeData", {{"GeneralSizePercent", 1}, {"StickersInitializeData", stickers}}},
            {"StickerBookData", {{"StickerBookStickers", slots}, {"BackgroundInfo", background}}}};
}

/// The groups keep apart what the board draws and what only the book's own scene needs.
void Add(engine::PackWriter& pack, const std::string& name, const Picture& picture, const std::string& group,
         float pixelsPerUnit = UnitsPerWorldUnit) {
    engine::PackSprite sprite{.name = name, .pixelsPerUnit = pixelsPerUnit};
    if (group == "board")
        for (vec2 p : art::Hull(picture)) sprite.outline.push_back(p / pixelsPerUnit);
    pack.AddSprite(sprite, art::ToPack(picture), group);
}

}  // namespace

std::array<Picture, 3> Stages(const Piece& piece) {
    return {art::DieCut(art::PencilDrawing(piece.object), Border, Margin),
            art::DieCut(art::PaleColor(piece.object), Border, Margin), Colored(piece)};
}

void WritePacks(const Book& book, const std::string& folder) {
    engine::PackWriter pack;
    pack.AddFile("LevelData.json", LevelData(book).dump(1));
    for (const Piece& piece : book.pieces) {
        auto add = [&](const char* ending, const Picture& picture, const char* group, float detail) {
            Add(pack, piece.id + ending, art::Scale(picture, detail), group, UnitsPerWorldUnit * detail);
        };
        std::array<Picture, 3> stages = Stages(piece);
        float early = Detail(piece, false) * EarlyStageDetail, full = Detail(piece, true);
        add("_1", stages[0], "board", early);
        add("_2", stages[1], "board", early);
        add("c", stages[2], "board", full);
        add("s", art::DieCut(piece.object, PaletteBorder, Margin), "book", full);
        add("l", Slot(piece), "book", full);
    }
    Add(pack, "bc", book.background, "finished background");
    Add(pack, "bl", book.paleBackground, "pale background");
    for (const char* group : {"book", "finished background", "pale background"}) pack.SetOnDemand(group);
    pack.Write(folder + "/" + book.name + ".bundle");

    // The board shows nothing but icons.
    engine::PackWriter preview;
    Add(preview, "bc", Compose(book, true, PreviewScale), "pictures", UnitsPerWorldUnit * PreviewScale);
    Add(preview, "bl", Compose(book, false, PreviewScale), "pictures", UnitsPerWorldUnit * PreviewScale);
    Add(preview, "picon", art::Scale(Colored(book.pieces[book.icon]), IconScale), "icon",
        UnitsPerWorldUnit * IconScale);
    preview.SetOnDemand("pictures");
    preview.Write(folder + "/" + book.name + "_preview.bundle");
}

Picture Compose(const Book& book, bool finished, float scale) {
    Picture scene = art::Scale(finished ? book.background : book.paleBackground, scale);
    std::vector<const Piece*> byOrder(book.pieces.size());
    for (const Piece& piece : book.pieces) byOrder[piece.order] = &piece;
    for (const Piece* piece : byOrder)
        art::Draw(scene, finished ? Colored(*piece) : Slot(*piece), piece->center * scale,
                  piece->scale * scale, piece->turn);
    return scene;
}

}  // namespace books
