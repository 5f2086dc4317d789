/*
 * Draws a tree of nodes with OpenGL in three passes over shared lists. Visit walks the tree and
 * Add records each visible part as a piece, which Join strings onto a run in its layer; Upload
 * copies the corners, run by run, into one buffer per material; Execute makes at most one draw
 * call per run. Pieces hold bare pointers to batches, so the tree must stay unchanged until
 * Execute ends. Plain rectangular masks become scissor boxes, while others count in the stencil
 * buffer.
 */
#include "engine/renderer.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <glm/common.hpp>
#include <stdexcept>
#include <utility>

#include "engine/shaders.h"
#include "engine/texture.h"
#include "engine/visuals.h"

namespace engine {

namespace {

// The deleter is a function pointer because Renderer's destructor is private, and the lambda in
// Open can reach it.
std::unique_ptr<Renderer, void (*)(Renderer*)> open{nullptr, nullptr};

// How many runs back a piece looks for others like it.
constexpr int LookBack = 32;
// A run with more pieces counts as one that fills their common box: checking each piece would cost more than
// it saves.
constexpr int Crowd = 24;
constexpr int LayerCount = int(Layer::Overlay) + 1;

Box Around(const Affine& m, const Box& box) {
    const Vec2 center = m.Apply(box.Center()), half = box.Size() * 0.5f;
    const Vec2 reach{std::abs(m.a) * half.x + std::abs(m.c) * half.y,
                     std::abs(m.b) * half.x + std::abs(m.d) * half.y};
    return {center - reach, center + reach};
}

Box Common(const Box& a, const Box& b) {
    return {glm::max(a.min, b.min), glm::min(a.max, b.max)};
}

bool IsEmpty(const Box& box) {
    return box.min.x >= box.max.x || box.min.y >= box.max.y;
}

// Multiplies packed colors channel by channel, with 255 standing for 1. Adding 127 rounds to the
// nearest: 100 and 50 give (5000 + 127) / 255 = 20, not 19.
uint32_t Multiply(uint32_t a, uint32_t b) {
    if (a == 0xffffffff) return b;
    if (b == 0xffffffff) return a;
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8)
        result |= ((a >> shift & 255) * (b >> shift & 255) + 127) / 255 << shift;
    return result;
}

}  // namespace

// Needs a current OpenGL context, and so does Close. Get may be called only between the two.
void Renderer::Open() {
    open = {new Renderer, [](Renderer* renderer) { delete renderer; }};
}
void Renderer::Close() {
    open.reset();
}
Renderer& Renderer::Get() {
    return *open;
}

Renderer::Renderer() : _layers(LayerCount) {
    glGenBuffers(1, &_indices);
}

Renderer::~Renderer() {
    for (Stream& stream : _streams) {
        for (unsigned program : stream.programs)
            if (program) glDeleteProgram(program);
        if (!stream.buffer) continue;
        glDeleteBuffers(1, &stream.buffer);
        glDeleteVertexArrays(1, &stream.vertices);
    }
    glDeleteBuffers(1, &_indices);
}

void Renderer::Draw(Node& root, const DrawTarget& target) {
    _target = target;
    _pieces.clear();
    _placings.clear();
    _clips.assign(1, {Vec2(-1), Vec2(1)});
    _masksUsed = 0;
    for (LayerRuns& layer : _layers) {
        layer.runs.clear();
        layer.depth = layer.clip = 0;
    }
    for (Stream& stream : _streams) stream.used = 0;

    Visit(root, 1, 0);
    Upload();
    Execute();
}

void Renderer::Visit(Node& node, float alpha, int layer) {
    alpha *= node._alpha;
    if (!node._activeSelf || alpha <= 0) return;
    if (node._layer != Layer::Inherit) layer = int(node._layer);

    const Mask* mask = nullptr;
    for (const auto& component : node._components) {
        if (component->_role == Component::Role::Other || !component->_enabled) continue;
        if (component->_role == Component::Role::Mask) {
            // The mask cuts the children, not the visuals of its own node. If several are enabled,
            // the last one counts.
            mask = static_cast<const Mask*>(component.get());
            continue;
        }
        Visual& visual = static_cast<Visual&>(*component);
        if (!visual._batch) visual._batch = std::make_unique<Batch>();
        if (visual._changed) {
            visual._changed = false;
            visual._batch->Clear();
            visual.Draw(*visual._batch);
        }
        const Color& color = visual._color;
        const bool plain = alpha == 1 && color == White;
        if (color.a > 0)
            Add(*visual._batch, node.Matrix(),
                plain ? 0xffffffff : PackColor(color.WithAlpha(color.a * alpha)), layer, Use::Draw);
    }
    if (node._children.empty()) return;
    mask ? VisitMasked(*mask, node, alpha, layer) : VisitChildren(node, alpha, layer);
}

void Renderer::VisitChildren(Node& node, float alpha, int layer) {
    for (Node* child : node.InDrawOrder()) Visit(*child, alpha, layer);
}

// An upright rectangle with square corners needs only a scissor box; other shapes go through the
// stencil, as an opening run, the children and a closing run. Clip and depth belong to one layer,
// so a child that switches layers isn't cut by this mask.
void Renderer::VisitMasked(const Mask& mask, Node& node, float alpha, int layer) {
    const Affine place = _target.view * node.Matrix();
    const Batch& shape = MaskShape(mask, node);
    int& clip = _layers[layer].clip;
    const Box seen =
        shape.Parts().empty() ? Box{} : Common(Around(place, shape.Parts()[0].bounds), _clips[clip]);
    const bool isStraight = place.b == 0 && place.c == 0 && !mask.Shape() && mask.Radius() == 0;
    if (isStraight || IsEmpty(seen)) {
        const int outer = std::exchange(clip, int(_clips.size()));
        _clips.push_back(seen);
        VisitChildren(node, alpha, layer);
        clip = outer;
        return;
    }
    Add(shape, node.Matrix(), 0xffffffff, layer, Use::OpenMask);
    // Children are recorded one level deeper, and so is the closing run. A mask opened at depth 0
    // is closed at depth 1, where its test finds the count that it wrote itself.
    ++_layers[layer].depth;
    VisitChildren(node, alpha, layer);
    Add(shape, node.Matrix(), 0xffffffff, layer, Use::CloseMask);
    --_layers[layer].depth;
}

const Batch& Renderer::MaskShape(const Mask& mask, Node& node) {
    // Held by pointer, since pieces point to these batches and the vector may grow while a nested
    // mask is visited.
    if (_masksUsed == _masks.size()) _masks.push_back(std::make_unique<Batch>());
    Batch& shape = *_masks[_masksUsed++];
    shape.Clear();
    const Box rect = node.Rect();
    if (mask.Shape()) {
        shape.Begin(Material::Sprite, mask.Shape()->texture);
        const Vec2 size = mask.Shape()->Size();
        const Box own{-size * mask.Shape()->pivot, size * (Vec2(1) - mask.Shape()->pivot)};
        shape.Quad(rect.Size().x > 0 ? rect : own, mask.Shape()->uv);
    } else {
        AddRoundedRectangle(shape, rect, {.radius = mask.Radius()});
    }
    return shape;
}

void Renderer::Add(const Batch& batch, const Affine& matrix, uint32_t tint, int layer, Use use) {
    if (batch.Parts().empty()) return;
    const Affine place = _target.view * matrix;
    // The root of the determinant is the mean scale of the matrix and turns the pixel size from
    // world units into the batch's own: 0.01 in a node scaled by 2 becomes 0.005. A flattened node
    // gets 0 instead of a division by zero.
    const float scale = std::sqrt(std::abs(matrix.a * matrix.d - matrix.b * matrix.c));
    const int placing = int(_placings.size());
    _placings.push_back({place, scale > 0 ? _target.pixel / scale : 0, tint});

    auto& [runs, depth, cut] = _layers[layer];
    for (int i = 0; i < int(batch.Parts().size()); ++i) {
        const Batch::Part& part = batch.Parts()[i];
        const Box all = Around(place, part.bounds), bounds = Common(all, _clips[cut]);
        if (IsEmpty(bounds)) continue;
        // A piece wholly inside the mask needs no cutting and can join unmasked ones.
        const int clip = bounds == all ? 0 : cut;

        const int piece = int(_pieces.size());
        _pieces.push_back({&batch, i, placing, -1, bounds});
        const Run added{use, part.material, part.texture.get(), depth, clip, bounds, piece, piece};
        // Opening and closing runs are never joined or moved, as they must bracket the runs
        // between them.
        use == Use::Draw ? Join(runs, added) : runs.push_back(added);
    }
}

// Walks back from the newest run until it meets one that the piece must cover. like ends as the
// oldest matching run in reach, and place as the oldest position allowed. With runs A and B, a
// piece that matches A and misses B joins A even if it covers A, because it is drawn last there.
void Renderer::Join(std::vector<Run>& runs, const Run& added) {
    const int oldest = std::max(0, int(runs.size()) - LookBack);
    int place = int(runs.size()), closedMasks = 0;
    Run* like = nullptr;
    for (int r = place - 1; r >= oldest; --r) {
        Run& run = runs[r];
        if (run.use == Use::CloseMask) {
            // Going backwards, a closing run comes before its opening one. While the count is
            // above 0 the walk is inside a finished mask, where the piece may neither join nor be
            // put, though overlap there still stops it.
            ++closedMasks;
            continue;
        }
        if (run.use == Use::OpenMask) {
            // Below 0 means that this mask is still open around the new piece, which must stay
            // behind it.
            if (--closedMasks < 0) break;
        } else {
            if (closedMasks == 0 && run.material == added.material && run.texture == added.texture &&
                run.clip == added.clip)
                like = &run;
            if (IsDrawnOver(run, added.bounds)) break;
        }
        if (closedMasks == 0) place = r;
    }
    if (!like) return void(runs.insert(runs.begin() + place, added));
    // A run is a list threaded through _pieces by index; adding at its end keeps the drawing order
    // among its pieces.
    _pieces[like->last].next = added.first;
    like->last = added.first;
    ++like->count;
    like->bounds = {glm::min(like->bounds.min, added.bounds.min),
                    glm::max(like->bounds.max, added.bounds.max)};
}

bool Renderer::IsDrawnOver(const Run& run, const Box& bounds) const {
    if (!run.bounds.Overlaps(bounds)) return false;
    if (run.count > Crowd) return true;
    for (int piece = run.first; piece >= 0; piece = _pieces[piece].next)
        if (_pieces[piece].bounds.Overlaps(bounds)) return true;
    return false;
}

void Renderer::Write(const Piece& piece, Stream& stream) {
    const Batch::Part& part = piece.batch->Parts()[piece.part];
    const Placing& placing = _placings[piece.placing];
    const size_t end = stream.used + size_t(part.cornerCount) * stream.stride;
    if (stream.bytes.size() < end) stream.bytes.resize(std::max(end, stream.bytes.size() * 2));
    uint8_t* to = &stream.bytes[stream.used];
    stream.used = end;

    const Batch::Corner* corner = &piece.batch->Corners()[part.firstCorner];
    const Constant* constants = piece.batch->Constants().data() + part.firstConstant;
    for (int i = 0; i < part.cornerCount; ++i, ++corner, to += stream.stride) {
        const Batch::Corner placed{placing.matrix.Apply(corner->position), corner->uv,
                                   Multiply(corner->color, placing.tint)};
        std::memcpy(to, &placed, sizeof placed);
        if (part.constantCount == 0) continue;
        // The pixel size and constants are repeated at each corner, in the order in which
        // OpenStream declares them.
        std::memcpy(to + sizeof placed, &placing.pixel, sizeof(float));
        std::memcpy(to + sizeof placed + sizeof(float), constants, part.constantCount * sizeof(Constant));
    }
}

void Renderer::OpenStream(Material material) {
    Stream& stream = _streams[int(material)];
    const MaterialLayout& layout = LayoutOf(material);
    stream.stride = int(sizeof(Batch::Corner));
    if (layout.constants) stream.stride += 4 + layout.constants * 4;

    glGenBuffers(1, &stream.buffer);
    glGenVertexArrays(1, &stream.vertices);
    glBindVertexArray(stream.vertices);
    glBindBuffer(GL_ARRAY_BUFFER, stream.buffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices);
    size_t offset = 0;
    int location = 0;
    // Declares the next attribute and moves the offset on. A color is four bytes that reach the
    // shader as 0 to 1. The corner's attributes begin at 0, 8 and 16, so the pixel size follows at
    // 20.
    auto attribute = [&](int count, bool color) {
        glEnableVertexAttribArray(location);
        glVertexAttribPointer(location++, color ? 4 : count, color ? GL_UNSIGNED_BYTE : GL_FLOAT, color,
                              stream.stride, reinterpret_cast<const void*>(offset));
        offset += color ? 4 : size_t(count) * 4;
    };
    attribute(2, false);
    attribute(2, false);
    attribute(1, true);
    if (!layout.constants) return;
    attribute(1, false);
    for (const auto& group : layout.groups) attribute(group.count, group.color);
}

void Renderer::Upload() {
    int mostQuads = 0;
    for (LayerRuns& layer : _layers) {
        for (Run& run : layer.runs) {
            Stream& stream = _streams[int(run.material)];
            // Must come before the divisions below: the stride is 0 until OpenStream sets it.
            if (!stream.buffer) OpenStream(run.material);
            const size_t quad = size_t(stream.stride) * 4;
            // Streams are filled run by run, so the quads of a run lie side by side even if its
            // pieces are scattered in _pieces. This needs the corners of each part to be a
            // multiple of four.
            run.firstQuad = int(stream.used / quad);
            for (int piece = run.first; piece >= 0; piece = _pieces[piece].next)
                Write(_pieces[piece], stream);
            run.quads = int(stream.used / quad) - run.firstQuad;
            mostQuads = std::max(mostQuads, run.firstQuad + run.quads);
        }
    }
    glBindVertexArray(0);
    for (Stream& stream : _streams) {
        if (stream.used == 0) continue;
        glBindBuffer(GL_ARRAY_BUFFER, stream.buffer);
        if (stream.used > stream.capacity) {
            stream.capacity = stream.bytes.size();
            glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(stream.capacity), nullptr, GL_STREAM_DRAW);
        }
        glBufferSubData(GL_ARRAY_BUFFER, 0, GLsizeiptr(stream.used), stream.bytes.data());
    }
    // One index list serves all materials, as each quad is the same two triangles: quad 2 gives 8,
    // 9, 10, 10, 11, 8. It grows to twice the need, and the buffer keeps its name, so vertex
    // arrays made earlier still refer to it.
    if (mostQuads > _indexedQuads) {
        _indexedQuads = std::max(1024, mostQuads * 2);
        std::vector<uint32_t> indices;
        indices.reserve(size_t(_indexedQuads) * 6);
        for (uint32_t i = 0; i < uint32_t(_indexedQuads); ++i)
            for (uint32_t corner : {0, 1, 2, 2, 3, 0}) indices.push_back(i * 4 + corner);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STATIC_DRAW);
    }
}

unsigned Renderer::Program(Material material, bool asMask) {
    unsigned& program = _streams[int(material)].programs[asMask];
    if (!program) program = BuildProgram(material, asMask);
    return program;
}

void Renderer::Cut(int clip) const {
    if (clip == 0) return glDisable(GL_SCISSOR_TEST);
    // A pixel belongs to the side on which its middle lies.
    const Vec2 size(_target.width, _target.height);
    // Maps -1..1 to pixels: on a target 800 wide, -0.5 becomes 0.25 * 800 = 200. Empty boxes don't
    // get here, since Add drops their pieces.
    const Vec2 from = glm::round((_clips[clip].min * 0.5f + 0.5f) * size);
    const Vec2 to = glm::round((_clips[clip].max * 0.5f + 0.5f) * size);
    glEnable(GL_SCISSOR_TEST);
    glScissor(_target.x + int(from.x), _target.y + int(from.y), int(to.x - from.x), int(to.y - from.y));
}

void Renderer::Execute() {
    _drawCalls = 0;
    glBindFramebuffer(GL_FRAMEBUFFER, _target.framebuffer);
    glViewport(_target.x, _target.y, _target.width, _target.height);
    const Color& back = _target.background;
    glClearColor(back.r * back.a, back.g * back.a, back.b * back.a, back.a);
    // A clear obeys the scissor box and the color mask, so this method must leave both without
    // effect when it ends.
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);

    unsigned program = 0, texture = 0;
    const Stream* bound = nullptr;
    bool masked = false;
    int clip = 0;
    for (const LayerRuns& layer : _layers) {
        for (const Run& run : layer.runs) {
            const bool asMask = run.use != Use::Draw;
            if (asMask || run.depth > 0) {
                if (!masked) glEnable(GL_STENCIL_TEST);
                masked = true;
                // A pixel passes only if its count equals the depth, so it lies in all open masks.
                // Where a mask overlaps itself the second hit fails, as the first has already
                // raised the count.
                glStencilFunc(GL_EQUAL, run.depth, 255);
                glStencilOp(GL_KEEP, GL_KEEP,
                            run.use == Use::OpenMask    ? GL_INCR
                            : run.use == Use::CloseMask ? GL_DECR
                                                        : GL_KEEP);
            } else if (masked) {
                glDisable(GL_STENCIL_TEST);
                masked = false;
            }
            if (run.material == Material::Backdrop) {
                // Otherwise the box of an earlier run would cut whatever Look draws. This run's
                // own clip is set again below.
                if (clip) Cut(clip = 0);
                glBindTexture(GL_TEXTURE_2D, texture = _unsharp.Look(_target));
            } else if (run.texture) {
                const unsigned wanted = run.texture->Id();
                // A mask whose texture has no id loses both its runs, so children that test for
                // the higher count don't appear.
                if (!wanted) continue;
                if (wanted != texture) glBindTexture(GL_TEXTURE_2D, texture = wanted);
            }
            if (const unsigned wanted = Program(run.material, asMask); wanted != program)
                glUseProgram(program = wanted);
            Stream& stream = _streams[int(run.material)];
            if (&stream != bound) glBindVertexArray(stream.vertices);
            bound = &stream;

            if (run.clip != clip) Cut(clip = run.clip);
            if (asMask) glColorMask(false, false, false, false);
            // Each quad takes 6 indices of 4 bytes, so quad 10 starts at byte 240.
            glDrawElements(GL_TRIANGLES, run.quads * 6, GL_UNSIGNED_INT,
                           reinterpret_cast<const void*>(size_t(run.firstQuad) * 24));
            if (asMask) glColorMask(true, true, true, true);
            ++_drawCalls;
        }
    }
    if (masked) glDisable(GL_STENCIL_TEST);
    if (clip) Cut(0);
    glBindVertexArray(0);
}

OffscreenTarget::OffscreenTarget(int width, int height)
    : _texture(std::make_shared<Texture>(width, height, Texture::Format::Color)) {
    glGenFramebuffers(1, &_framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, _texture->Id(), 0);
    glGenRenderbuffers(1, &_stencil);
    glBindRenderbuffer(GL_RENDERBUFFER, _stencil);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, _stencil);
    const bool complete = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    if (!complete) throw std::runtime_error("cannot draw into a texture of this size");
}

// The texture is shared, so whoever holds Picture() can keep it after the target is gone.
OffscreenTarget::~OffscreenTarget() {
    glDeleteRenderbuffers(1, &_stencil);
    glDeleteFramebuffers(1, &_framebuffer);
}

std::vector<uint8_t> OffscreenTarget::ReadPixels() const {
    const size_t row = size_t(_texture->Width()) * 4;
    std::vector<uint8_t> flipped(row * _texture->Height()), pixels(flipped.size());
    glBindFramebuffer(GL_FRAMEBUFFER, _framebuffer);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, _texture->Width(), _texture->Height(), GL_RGBA, GL_UNSIGNED_BYTE, flipped.data());
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    // OpenGL returns the bottom row first: of 3 rows, row 0 of the result comes from row 2.
    for (size_t y = 0; y < size_t(_texture->Height()); ++y)
        std::memcpy(&pixels[y * row], &flipped[flipped.size() - (y + 1) * row], row);
    return pixels;
}

// Needs a box with both width and height, as it divides by them. A side from 0 to 10 gets scale
// 0.2 and move -1, so 10 maps to 1.
Affine ViewOf(const Box& world) {
    const Vec2 scale = Vec2(2) / world.Size(), move = -world.Center() * scale;
    return {scale.x, 0, 0, scale.y, move.x, move.y};
}

}  // namespace engine
