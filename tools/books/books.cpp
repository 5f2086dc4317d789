// Makes a book's packs from its recipe.
//   books OBJECT-FOLDER SCENERY.json OUTPUT-FOLDER RECIPE.json
//   books OBJECT-FOLDER SCENERY.json --sheet SHEET.png RECIPE.json...   shows books, finished and empty, on
//   one picture

#include <fmt/format.h>

#include <algorithm>
#include <cstring>

#include "book.h"

using namespace books;

namespace {

/// Dots mark where the empty places will show their numbers.
void MarkLabels(Picture& scene, const Book& book, float scale) {
    // Nine by nine pixels whatever the sheet's scale, so the dots stay visible on small pictures
    // too.
    Picture dot(9, 9);
    std::fill(dot.pixels.begin(), dot.pixels.end(), art::vec4(0.9f, 0.2f, 0.3f, 1));
    // Labels are in recipe units, so they need the same scale with which the scene was composed.
    for (const Piece& piece : book.pieces) art::Draw(scene, dot, piece.label * scale);
}

/// The three looks of every sticker, as large as on the board.
Picture StageTable(const Book& book, float width) {
    constexpr int columns = 4;
    // Each cell holds one sticker's three looks side by side: a width of 900 gives cells of 225
    // and looks of 75 pixels.
    float cell = width / columns, third = cell / 3;
    // The division rounds up to whole rows: 9 stickers give (9 + 3) / 4 = 3 rows.
    Picture table(int(width), int((book.pieces.size() + columns - 1) / columns * third));
    for (size_t i = 0; i < book.pieces.size(); i++) {
        std::array<Picture, 3> stages = Stages(book.pieces[i]);
        for (int stage = 0; stage < 3; stage++) {
            const Picture& picture = stages[stage];
            vec2 at(i % columns * cell + (stage + 0.5f) * third, (i / columns + 0.5f) * third);
            art::Draw(table, picture, at, third / std::max(picture.width, picture.height));
        }
    }
    return table;
}

void WriteSheet(const std::vector<Book>& all, const std::string& path) {
    int columns = std::min<int>(all.size(), 4), rows = (int(all.size()) + columns - 1) / columns;
    float scale = all.size() <= 2 ? 0.9f : 0.5f;
    vec2 size = vec2(Width, Height) * scale;
    // StageTable puts four stickers in a row that is a twelfth of its width high, so six rows hold
    // the 24 stickers a recipe may have at most. The 30 pixels are the gaps above, between and
    // below the three parts.
    float tables = size.x * 6 / 12, column = size.x + 12, row = 2 * size.y + tables + 30;
    Picture sheet(int(columns * column), int(rows * row));
    std::fill(sheet.pixels.begin(), sheet.pixels.end(), art::vec4(0.97f, 0.9f, 0.8f, 1));
    for (size_t i = 0; i < all.size(); i++) {
        vec2 corner(i % columns * column + 6, i / columns * row + 6);
        Picture empty = Compose(all[i], false, scale), table = StageTable(all[i], size.x);
        MarkLabels(empty, all[i], scale);
        art::Draw(sheet, Compose(all[i], true, scale), corner + size * 0.5f);
        art::Draw(sheet, empty, corner + size * vec2(0.5f, 1.5f) + vec2(0, 8));
        art::Draw(sheet, table, corner + vec2(size.x / 2, 2 * size.y + 16 + table.height / 2.0f));
    }
    art::SavePng(sheet, path);
}

}  // namespace

int main(int count, char** arguments) {
    // The count includes the program's own name, so a sheet with one recipe has six arguments.
    bool sheet = count > 5 && !std::strcmp(arguments[3], "--sheet");
    if (!sheet && count != 5) {
        fmt::print(stderr,
                   "books OBJECT-FOLDER SCENERY.json OUTPUT-FOLDER RECIPE.json\n"
                   "books OBJECT-FOLDER SCENERY.json --sheet SHEET.png RECIPE.json...\n");
        return 2;
    }
    try {
        if (!sheet) {
            // ReadBook throws on a bad recipe before WritePacks starts, so no pack is written from
            // it.
            WritePacks(ReadBook(arguments[4], arguments[2], arguments[1]), arguments[3]);
            return 0;
        }
        // A sheet shows what can be shown; the faults of the others are listed.
        std::vector<Book> all;
        int faults = 0;
        for (int i = 5; i < count; i++) {
            try {
                all.push_back(ReadBook(arguments[i], arguments[2], arguments[1]));
            } catch (const std::exception& e) {
                fmt::print(stderr, "{}\n", e.what());
                faults++;
            }
        }
        // Without a book WriteSheet would have 0 columns and divide by them.
        if (!all.empty()) WriteSheet(all, arguments[4]);
        // One bad recipe is enough for exit code 1, even though the sheet of the others has been
        // written.
        return faults > 0;
    } catch (const std::exception& e) {
        fmt::print(stderr, "{}\n", e.what());
        return 1;
    }
}
