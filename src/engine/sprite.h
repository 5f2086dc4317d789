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

/// A sprite of the interface's own pack, whose pictures assets/art/art.json describes. A missing one is
/// logged once and drawn as a soft grey disc.
Sprite Get(std::string_view name);
bool Has(std::string_view name);

using AtlasReady = std::function<void(std::shared_ptr<Atlas> atlas, const std::string& error)>;
/// Loads a pack in the background; `ready` is always called, in a later frame. Pages that are rarely drawn
/// are only fetched when something on them is drawn, and appear a few frames later. Set `isDoubtful` for a
/// file fresh from the network: it is then read to its end.
void LoadAtlas(const std::string& pack, AtlasReady ready, bool isDoubtful = false);
/// Loads a pack at once, for tools, tests and the first screen.
std::shared_ptr<Atlas> LoadAtlasNow(const std::string& pack);

/// The whole texture as one sprite, from an image file in memory (PNG, WebP, JPEG); null with a log line when
/// broken.
Sprite FromImage(std::string_view bytes, std::string_view name = "image");
/// Bytes of all textures alive.
size_t TextureBytes();

}  // namespace Sprites

}  // namespace engine
