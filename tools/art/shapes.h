#pragma once

#include <nlohmann/json_fwd.hpp>

#include "picture.h"

namespace art {

/// Draws a list of shapes, first one lowest, onto a picture. `scale` is pixels per recipe unit; recipe
/// coordinates start at the top left corner, y downwards. Each shape has one of
///   "fill": true                    the whole picture
///   "rect": [x, y, width, height]   with "round": corner radius
///   "ellipse": [x, y, rx, ry]
///   "hill": [[x, y], ...]           a soft line through the points, filled down to the bottom
///   "area": [[x, y], ...]           a closed outline; "curved": true rounds it
///   "line": [[x, y], ...]           with "width"; "curved": true bends it
///   "star": [x, y, outer, inner, points]
///   "rays": [x, y, radius, count]
///   "shapes": [...]                 a group, its own origin at "at": [x, y], with "size": factor
/// and may have
///   "color": "#rrggbb" or [top, bottom] or, with "radial": true, [middle, rim]
///   "fade": true                    clear towards the rim
///   "rim": width                    only the outline, that wide
///   "alpha": 0..1, "soft": width of a blurred edge, "turn": degrees
///   "repeat": [columns, dx, rows, dy]   copies in a grid
///   "scatter": [count, x, y, width, height, smallest]   copies strewn over a rectangle, sized smallest..1
/// Throws std::runtime_error that says which shape is wrong and why.
void DrawShapes(Picture& picture, const nlohmann::json& shapes, float scale);

}  // namespace art
