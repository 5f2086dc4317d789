#pragma once

#include <nlohmann/json_fwd.hpp>

#include "picture.h"

namespace art {

/// A picture as recipes describe it, trimmed to what is visible. One of
///   "🐖"                              an object of the art package
///   {"of": "🐖"}                      the same, changed by "hue" (degrees), "color" (saturation factor),
///                                     "light" (brightness factor), "flip": true, "turn" (degrees),
///                                     "silhouette": true (plain white)
///   {"shapes": [...], "canvas": [width, height]}   our own drawing (shapes.h)
///   {"parts": [...]}                  several of these over each other; each part also takes "at": [x, y]
///   (its
///                                     middle, 0.5 = centre) and "size" (its height), as shares of a square
Picture MakeObject(const nlohmann::json& description, const std::string& artFolder);

/// A ground or a pattern of a fixed size: "canvas": [width, height], on it "shapes" (shapes.h) and over these
/// "parts", objects that also take "at": [x, y], their middle as shares of the canvas, "height" in pixels and
/// "alpha". "strewn": {"of": [objects], "height", "alpha"} repeats white silhouettes as on wrapping paper.
Picture MakeScene(const nlohmann::json& description, const std::string& artFolder);

/// A rim of white around a picture, as if cut out with scissors, over a faint soft shadow. The result keeps
/// the picture's middle and is larger by `margin` pixels on every side.
Picture DieCut(const Picture& picture, float border, int margin);

/// The looks of a piece that is still being merged: plain paper with a pencil drawing, then pale flat colour.
Picture PencilDrawing(const Picture& picture);
Picture PaleColor(const Picture& picture);

/// The empty place of a piece: see-through white with a dark line, just as large as the piece cut with
/// `border`.
Picture EmptySlot(const Picture& picture, float border, float line, int margin);

}  // namespace art
