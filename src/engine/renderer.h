#pragma once

#include <memory>
#include <vector>

#include "engine/batch.h"
#include "engine/node.h"
#include "engine/unsharp.h"

namespace engine {

class Mask;
class Visual;

/// Where a picture is drawn: a part of the window or of a texture, and the part of the world that it shows.
struct DrawTarget {
    unsigned framebuffer = 0;
    int x = 0, y = 0, width = 0, height = 0;
    /// From the world to -1..1 across the target.
    Affine view;
    /// The size of one pixel in world units.
    float pixel = 0;
    Color background;
};

/// Draws a tree of nodes, with as few calls to the device as possible: it joins pieces of the same material
/// and texture unless something drawn between them would be covered.
class Renderer {
  public:
    static void Open();
    static void Close();
    static Renderer& Get();

    void Draw(Node& root, const DrawTarget& target);
    /// How many calls to the device the last picture took.
    int DrawCalls() const { return _drawCalls; }

  private:
    Renderer();
    ~Renderer();

    /// One part of a visual at its place.
    struct Piece {
        const Batch* batch;
        int part;
        int placing;
        int next;
        Box bounds;
    };
    struct Placing {
        Affine matrix;
        float pixel;
        uint32_t tint;
    };
    enum class Use : uint8_t { Draw, OpenMask, CloseMask };
    /// Pieces that are drawn together.
    struct Run {
        Use use;
        Material material;
        Texture* texture;
        int depth;
        int clip;
        Box bounds;
        int first, last;
        int count = 1;
        int firstQuad = 0, quads = 0;
    };
    struct LayerRuns {
        std::vector<Run> runs;
        int depth = 0;
        int clip = 0;
    };
    struct Stream {
        std::vector<uint8_t> bytes;
        size_t used = 0, capacity = 0;
        unsigned buffer = 0, vertices = 0;
        int stride = 0;
        unsigned programs[2] = {0, 0};
    };

    void Visit(Node& node, float alpha, int layer);
    void VisitChildren(Node& node, float alpha, int layer);
    void VisitMasked(const Mask& mask, Node& node, float alpha, int layer);
    void Add(const Batch& batch, const Affine& matrix, uint32_t tint, int layer, Use use);
    /// Puts a piece as early as the pieces below it allow, together with others like it if there are any.
    void Join(std::vector<Run>& runs, const Run& added);
    bool IsDrawnOver(const Run& run, const Box& bounds) const;
    const Batch& MaskShape(const Mask& mask, Node& node);
    void Write(const Piece& piece, Stream& stream);
    void OpenStream(Material material);
    void Upload();
    void Execute();
    void Cut(int clip) const;
    unsigned Program(Material material, bool asMask);

    DrawTarget _target;
    std::vector<LayerRuns> _layers;
    std::vector<Piece> _pieces;
    std::vector<Placing> _placings;
    /// The parts of the target that rectangular masks leave; the first is all of it.
    std::vector<Box> _clips;
    std::vector<std::unique_ptr<Batch>> _masks;
    size_t _masksUsed = 0;
    Stream _streams[MaterialCount];
    Unsharp _unsharp;
    unsigned _indices = 0;
    int _indexedQuads = 0;
    int _drawCalls = 0;
};

/// A texture to draw into, with room for masks.
class OffscreenTarget {
  public:
    OffscreenTarget(int width, int height);
    ~OffscreenTarget();
    OffscreenTarget(const OffscreenTarget&) = delete;
    OffscreenTarget& operator=(const OffscreenTarget&) = delete;

    unsigned Framebuffer() const { return _framebuffer; }
    const std::shared_ptr<Texture>& Picture() const { return _texture; }
    /// Rows from the top, four bytes a pixel.
    std::vector<uint8_t> ReadPixels() const;

  private:
    std::shared_ptr<Texture> _texture;
    unsigned _framebuffer = 0, _stencil = 0;
};

/// The view that shows this part of the world in the whole target.
Affine ViewOf(const Box& world);

}  // namespace engine
