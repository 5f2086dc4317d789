#pragma once

#include <array>
#include <string>
#include <vector>

#include "picture.h"

namespace books {

using art::Picture;
using art::vec2;

/// A book's picture measures 1000 x 1200 recipe units, which are 10 x 12 units of the book's world.
constexpr float Width = 1000, Height = 1200, UnitsPerWorldUnit = 100;

/// One sticker and its place in the picture, in recipe units (y downwards).
struct Piece {
    std::string id;
    std::string symbol;  // for messages
    Picture object;      // upright, without border
    vec2 center{0};
    float scale = 1;  // recipe units per pixel of the object
    float turn = 0;   // degrees, counter-clockwise
    int order = 0;    // 0 is drawn first
    vec2 label{0};    // where the empty place shows its number
    float labelRoom = 0;
};

/// A recipe that has been read, drawn and found sound. Only such a book becomes a pack.
struct Book {
    std::string name;   // of the pack: the recipe's file name
    std::string title;  // what players read
    Picture background, paleBackground;
    std::vector<Piece> pieces;  // in the order of their numbers
    size_t icon = 0;
};

/// Reads a recipe (assets/books/README.md describes it). Throws std::runtime_error that says what is wrong
/// and where: unknown objects, pieces that stick out, hide each other or come twice, too few or too many of
/// them.
Book ReadBook(const std::string& path, const std::string& scenery, const std::string& objects);

/// What the merge board shows of a piece: paper with a pencil drawing, pale colour, full colour.
std::array<Picture, 3> Stages(const Piece& piece);

/// Writes NAME.bundle with the book and NAME_preview.bundle with the three pictures of its preview.
void WritePacks(const Book& book, const std::string& folder);

/// The whole picture as the game shows it, finished or with all places still empty.
Picture Compose(const Book& book, bool finished, float scale);

}  // namespace books
