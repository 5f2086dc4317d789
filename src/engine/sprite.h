#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math.h"

namespace engine {

class Texture;

/// A picture ready to be drawn: a part of a texture, its pivot and its size in the world. A sprite keeps its
/// texture alive, so unloading a pack never takes a picture off the screen.
struct SpriteData {
    std::string name;
    std::shared_ptr<Texture> texture;
    Box uv;  ///< min is the picture's bottom left.
    Vec2 pixels{0};
    Vec2 pivot{0.5f};
    float pixelsPerUnit = 100;
    std::vector<Vec2> outline;  ///< Convex, at most 8 points, world units around the pivot.

    Vec2 Size() const { return pixels / pixelsPerUnit; }
};
using Sprite = std::shared_ptr<const SpriteData>;

/// The sprites and files of one pack.
class Atlas {
  public:
    virtual ~Atlas() = default;
    virtual Sprite Find(std::string_view name) const = 0;
    virtual const std::vector<Sprite>& Sprites() const = 0;
    /// A named file's text; empty when the pack has none of that name.
    virtual std::string Text(std::string_view file) const = 0;
};

namespace Sprites {

/// From the interface's own pack. A missing one is logged once and drawn as a soft grey disc, never as
/// nothing.
Sprite Get(std::string_view name);
bool Has(std::string_view name);

using AtlasReady = std::function<void(std::shared_ptr<Atlas> atlas, const std::string& error)>;
/// Reads and decodes away from the frame loop and uploads in slices; the answer always comes, in a later
/// frame. Pages that many never draw are fetched when something on them is, and appear a few frames later. A
/// doubtful file, fresh from the network, is read through to its end.
void LoadAtlas(const std::string& pack, AtlasReady ready, bool isDoubtful = false);
/// At once, for tools, tests and the first screen.
std::shared_ptr<Atlas> LoadAtlasNow(const std::string& pack);

/// The whole texture as one sprite, from an image file in memory (PNG, WebP, JPEG); null with a log line when
/// broken.
Sprite FromImage(std::string_view bytes, std::string_view name = "image");
/// Bytes of all textures alive.
size_t TextureBytes();

}  // namespace Sprites

}  // namespace engine
