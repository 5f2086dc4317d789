#pragma once

#include <bit>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <vector>

#include "engine/math.h"

namespace engine {

class Texture;

/// The few ways in which something is drawn; each is one shader.
enum class Material : uint8_t { Sprite, Flat, Text, Panel, Effect, Backdrop };
constexpr int MaterialCount = 6;

/// The colour with premultiplied alpha, one byte for each channel.
uint32_t PackColor(Color color);

/// A number or a packed colour that a shader gets with every corner.
struct Constant {
    uint32_t bits;
    Constant(float number) : bits(std::bit_cast<uint32_t>(number)) {}
    Constant(uint32_t color) : bits(color) {}
    bool operator==(const Constant&) const = default;
};

/// What one visual draws, as quads in its node's own space. The visual keeps its batch from frame to frame;
/// the renderer only moves the quads to their place.
class Batch {
  public:
    struct Corner {
        Vec2 position, uv;
        uint32_t color;
    };
    /// Quads of the same material and texture. The constants are further inputs of the material's shader.
    struct Part {
        Material material;
        std::shared_ptr<Texture> texture;
        int firstCorner, cornerCount;
        int firstConstant, constantCount;
        Box bounds;
    };

    void Clear();
    void Begin(Material material, std::shared_ptr<Texture> texture = {},
               std::initializer_list<Constant> constants = {});
    /// Corners run bottom left, bottom right, top right, top left.
    void Quad(const Corner (&corners)[4]);
    void Quad(const Box& place, const Box& uv, uint32_t color = 0xffffffff);

    const std::vector<Part>& Parts() const { return _parts; }
    const std::vector<Corner>& Corners() const { return _corners; }
    const std::vector<Constant>& Constants() const { return _constants; }

  private:
    std::vector<Part> _parts;
    std::vector<Corner> _corners;
    std::vector<Constant> _constants;
};

struct PanelStyle;
/// Adds a rounded rectangle with rim and shadow, filled from the left up to the fraction. A large one is
/// split into pieces, so that the costly shader draws only the border.
void AddRoundedRectangle(Batch& batch, const Box& rect, const PanelStyle& style, float fill = 1,
                         bool large = false);

}  // namespace engine
