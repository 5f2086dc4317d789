// What the engine adds to a frame: the same bodies and the same quads, once as a scene and once by bare Box2D
// and bare GL calls, side by side in one window of 16 x 16 pixels, where filling them costs nothing.

#include <SDL2/SDL.h>
#include <benchmark/benchmark.h>
#include <box2d/box2d.h>
#include <epoxy/gl.h>
#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/canvas.h"
#include "engine/game_loop.h"
#include "engine/physics.h"
#include "engine/stage.h"
#include "engine/tween.h"
#include "engine/visuals.h"
#include "frames.h"

namespace {

using engine::Box;
using engine::Node;
using engine::Vec2;

// Stickers() lists the resting ones first, so indexes 0 to 79 rest and 80 to 99 move. Both loops
// rely on this order when they push the moving ones.
constexpr int Resting = 80, Moving = 20, Elements = 150, Tweening = 30;
constexpr float Radius = 0.2f, HalfWidth = 2.6f, Floor = -4.5f, Ceiling = 4.5f;

// The starting state of one body, from which both the engine's scene and the bare loop are built.
struct Sticker {
    Vec2 position, velocity;
    bool moving;
};

/// A packed pile that lies still, and twenty stickers that bounce above it for ever.
std::vector<Sticker> Stickers() {
    std::vector<Sticker> stickers;
    // Ten in a row and eight rows. Rows are one diameter apart and so touch, while neighbours in a
    // row have a gap of 0.1. Number 23 lies at x = -2.25 + 1.5 = -0.75 and y = -4.3 + 0.8 = -3.5.
    for (int i = 0; i < Resting; ++i)
        stickers.push_back(
            {{-2.25f + float(i % 10) * 0.5f, Floor + Radius + float(i / 10) * 2 * Radius}, {}, false});
    // Five in a row and four rows, the lowest just touching the top of the middle wall at 0. Each
    // has a different direction but the same speed of 2.
    for (int i = 0; i < Moving; ++i) {
        const float angle = float(i) * 2.4f;
        stickers.push_back({{-2.2f + float(i % 5) * 1.1f, 0.2f + float(i / 5) * 0.9f},
                            Vec2(std::cos(angle), std::sin(angle)) * 2.0f,
                            true});
    }
    return stickers;
}

// The picture is looked up at the first call only, which comes when the scene is built and the
// engine is already running.
engine::Sprite StickerPicture() {
    static const engine::Sprite sprite = engine::Sprites::Get("star");
    return sprite;
}

/// As the game builds it: bodies with a picture and a shadow, and a canvas full of pictures.
class Scene {
  public:
    // The nodes belong to the root, so the Scene object itself may go as soon as the constructor
    // is done.
    explicit Scene(Node& root) {
        // The walls are 1 thick and their centers lie 0.5 outside, which puts their inner faces
        // exactly at -2.6 and 2.6.
        for (Vec2 wall : {Vec2(-HalfWidth - 0.5f, 0), Vec2(HalfWidth + 0.5f, 0)})
            AddWall(root, wall, {1, 20});
        // The middle wall fills y from -1 to 0. It keeps the moving stickers off the pile, whose
        // top is at -1.3, so that they can't wake it.
        for (Vec2 wall : {Vec2(0, Floor - 0.5f), Vec2(0, -0.5f), Vec2(0, Ceiling + 0.5f)})
            AddWall(root, wall, {20, 1});
        for (const Sticker& sticker : Stickers()) {
            Node& node = root.AddChild("Sticker");
            node.SetPosition(sticker.position);
            Node& shadow = node.AddChild("Shadow");
            shadow.SetPosition({0, -0.04f});
            // Scales the picture to a width of 0.4, the diameter of the body, whatever size the
            // picture has.
            shadow.SetScale(0.4f / StickerPicture()->Size().x);
            shadow.Add<engine::Picture>(StickerPicture(), engine::Color{0, 0, 0, 0.2f});
            Node& picture = node.AddChild("Picture");
            picture.SetScale(0.4f / StickerPicture()->Size().x);
            picture.Add<engine::Picture>(StickerPicture());
            // A moving sticker has no friction, no gravity and full bounce, so it keeps going. A
            // resting one has the opposite and can fall asleep.
            auto& body =
                node.Add<engine::Body>(engine::Body::Options{.shape = engine::Shape::Circle(Radius),
                                                             .friction = sticker.moving ? 0 : 0.4f,
                                                             .bounce = sticker.moving ? 1.0f : 0.0f,
                                                             .angularDamping = 0,
                                                             .gravityScale = sticker.moving ? 0.0f : 1.0f});
            body.SetVelocity(sticker.velocity);
        }
        Node& canvas = engine::Canvas::Create(root, "Canvas");
        // Fifteen columns and ten rows, 60 apart, around the center of the canvas: x from -420 to
        // 420 and y from -270 to 270.
        for (int i = 0; i < Elements; ++i) {
            const Vec2 place{float(i % 15) * 60 - 420, float(i / 15) * 60 - 270};
            Node& node = canvas.AddChild("Element", engine::Place::Center(place, Vec2(50)));
            node.Add<engine::Picture>(StickerPicture());
            // Half a second up and half a second back without end. BareLoop::RunFrame imitates
            // this with a cosine.
            if (i < Tweening) engine::ScaleTo(node, 1.2f, 0.5f).SetLoops(-1, engine::LoopKind::Yoyo).Play();
        }
    }

  private:
    static void AddWall(Node& root, Vec2 position, Vec2 size) {
        Node& wall = root.AddChild("Wall");
        wall.SetPosition(position);
        wall.Add<engine::Body>(engine::Body::Options{.kind = engine::BodyKind::Static,
                                                     .shape = engine::Shape::Rectangle(size),
                                                     .friction = 0,
                                                     .bounce = 1});
    }
};

/// The least code that moves the same bodies and draws the same quads.
class BareLoop {
  public:
    // Needs the window's GL context to be current, because OpenDrawing creates GL objects at once.
    explicit BareLoop(SDL_Window* window) : _window(window), _world({0, -10}) {
        AddWall({-HalfWidth - 0.5f, 0}, {1, 20});
        AddWall({HalfWidth + 0.5f, 0}, {1, 20});
        for (float y : {Floor - 0.5f, -0.5f, Ceiling + 0.5f}) AddWall({0, y}, {20, 1});
        // Bodies are added in the order of Stickers(), so that Push can find the moving ones by
        // index.
        for (const Sticker& sticker : Stickers()) {
            b2BodyDef place;
            place.type = b2_dynamicBody;
            place.position = {sticker.position.x, sticker.position.y};
            place.linearVelocity = {sticker.velocity.x, sticker.velocity.y};
            place.gravityScale = sticker.moving ? 0 : 1;
            b2CircleShape circle;
            circle.m_radius = Radius;
            b2FixtureDef fixture;
            // Box2D copies the shape in CreateFixture, so a local one is enough.
            fixture.shape = &circle;
            fixture.density = 1;
            fixture.friction = sticker.moving ? 0 : 0.4f;
            fixture.restitution = sticker.moving ? 1 : 0;
            b2Body* body = _world.CreateBody(&place);
            body->CreateFixture(&fixture);
            _bodies.push_back(body);
        }
        OpenDrawing();
    }
    // The GL context must still exist here. In FrameCost the bare loop is declared after the game
    // loop and so is destroyed before it.
    ~BareLoop() {
        glDeleteProgram(_program);
        glDeleteTextures(1, &_texture);
        glDeleteBuffers(1, &_vertices);
        glDeleteBuffers(1, &_indices);
        glDeleteVertexArrays(1, &_array);
    }

    /// Gives the moving stickers the speed back that collisions have cost them.
    void Push() {
        for (int i = Resting; i < Resting + Moving; ++i) {
            const Vec2 velocity = Stickers()[size_t(i)].velocity;
            _bodies[size_t(i)]->SetLinearVelocity({velocity.x, velocity.y});
        }
    }
    int Awake() const {
        return int(std::count_if(_bodies.begin(), _bodies.end(),
                                 [](const b2Body* body) { return body->IsAwake(); }));
    }

    void RunFrame() {
        // A fixed step of a sixtieth of a second, with 8 velocity and 3 position iterations.
        _world.Step(1.0f / 60, 8, 3);
        _time += 1.0f / 60;
        // Quad moves this pointer on by four corners at each call. The calls below must add up to
        // Quads, or they write past the end or leave old corners to be drawn.
        Corner* to = _corners.data();
        for (const b2Body* body : _bodies) {
            const b2Transform& at = body->GetTransform();
            // x and y are the half axes of the turned square: the body's cosine and sine times the
            // radius, and the same vector turned by a quarter.
            const Vec2 x = Vec2(at.q.c, at.q.s) * Radius, y{-x.y, x.x}, center{at.p.x, at.p.y};
            // The shadow goes first because quads are blended in this order. Its shift is 0.2 *
            // 0.2 = 0.04, as in Scene, and turns with the body. On a little-endian machine the
            // color is black with alpha 0x33, which is 51 / 255 = 0.2.
            Quad(to, center - y * 0.2f, x, y, 0x33000000);
            Quad(to, center, x, y, 0xffffffff);
        }
        for (int i = 0; i < Elements; ++i) {
            // Starts at 1, reaches 1.2 after half a second and is back at 1 after a whole one, the
            // range and period of the scene's tween.
            const float swing = i < Tweening ? 1.1f - 0.1f * std::cos(_time * 6.2832f) : 1;
            const Vec2 center{(float(i % 15) * 60 - 420) / 108, (float(i / 15) * 60 - 270) / 108};
            // Half of a 50 wide element is 25, and 25 / 108 is about 0.23.
            Quad(to, center, {0.23f * swing, 0}, {0, 0.23f * swing}, 0xffffffff);
        }

        // The engine draws in the same context between the turns of this loop, so all state is set
        // again in each frame.
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
        glViewport(0, 0, 16, 16);
        glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glEnable(GL_BLEND);
        // Blends colors that are already multiplied by their alpha.
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        glUseProgram(_program);
        glBindTexture(GL_TEXTURE_2D, _texture);
        glBindVertexArray(_array);
        glBindBuffer(GL_ARRAY_BUFFER, _vertices);
        glBufferSubData(GL_ARRAY_BUFFER, 0, sizeof(Corner) * _corners.size(), _corners.data());
        // The index buffer comes with the vertex array, so the null pointer means an offset of 0
        // in that buffer.
        glDrawElements(GL_TRIANGLES, Quads * 6, GL_UNSIGNED_SHORT, nullptr);
        glBindVertexArray(0);
        SDL_GL_SwapWindow(_window);
    }

  private:
    // Goes to GL as raw bytes: position at 0, uv at 8 and color at 16, 20 in all. The attribute
    // pointers in OpenDrawing must change along with it.
    struct Corner {
        Vec2 position, uv;
        uint32_t color;
    };
    // 100 bodies with a shadow and a picture each, and 150 elements: 350 quads, 1400 corners. The
    // 16-bit indices would reach up to 16384 quads.
    static constexpr int Quads = (Resting + Moving) * 2 + Elements;

    // Writes the corners counterclockwise from the lower left, the order that the indices expect.
    // Scale maps -5 to 5 onto the clip space of -1 to 1, so the ceiling at 4.5 lands at 0.9.
    static void Quad(Corner*& to, Vec2 center, Vec2 x, Vec2 y, uint32_t color) {
        constexpr float Scale = 0.2f;
        *to++ = {(center - x - y) * Scale, {0, 1}, color};
        *to++ = {(center + x - y) * Scale, {1, 1}, color};
        *to++ = {(center + x + y) * Scale, {1, 0}, color};
        *to++ = {(center - x + y) * Scale, {0, 0}, color};
    }

    void AddWall(b2Vec2 position, Vec2 size) {
        b2BodyDef place;
        place.position = position;
        b2PolygonShape box;
        // SetAsBox takes half the width and height. The body stays static, the default kind of a
        // b2BodyDef.
        box.SetAsBox(size.x / 2, size.y / 2);
        b2FixtureDef fixture;
        fixture.shape = &box;
        fixture.friction = 0;
        fixture.restitution = 1;
        _world.CreateBody(&place)->CreateFixture(&fixture);
    }

    void OpenDrawing() {
        auto compile = [this](unsigned kind, const char* text) {
            const unsigned shader = glCreateShader(kind);
            glShaderSource(shader, 1, &text, nullptr);
            glCompileShader(shader);
            glAttachShader(_program, shader);
            // Only marks the shader: it lives on while it is attached and goes with the program.
            glDeleteShader(shader);
        };
        // Must come before the two compile calls, which attach their shaders to it.
        _program = glCreateProgram();
        compile(GL_VERTEX_SHADER, R"(#version 300 es
            layout(location = 0) in vec2 position; layout(location = 1) in vec2 aUv; layout(location = 2) in vec4 aTint;
            out vec2 uv; out vec4 tint;
            void main() { gl_Position = vec4(position, 0.0, 1.0); uv = aUv; tint = aTint; })");
        // The sampler is never set and so reads texture unit 0, where RunFrame binds the texture.
        compile(GL_FRAGMENT_SHADER, R"(#version 300 es
            precision highp float; in vec2 uv; in vec4 tint; out vec4 color; uniform sampler2D picture;
            void main() { color = texture(picture, uv) * tint; })");
        glLinkProgram(_program);

        // Opaque white, so that each quad shows just its tint but still pays for reading a
        // texture.
        const std::vector<uint32_t> white(256 * 256, 0xffffffff);
        glGenTextures(1, &_texture);
        glBindTexture(GL_TEXTURE_2D, _texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, 256, 256);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 256, 256, GL_RGBA, GL_UNSIGNED_BYTE, white.data());
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);

        std::vector<uint16_t> indices;
        // Two triangles for each quad; quad 2 gets 8, 9, 10 and 10, 11, 8.
        for (int i = 0; i < Quads; ++i)
            for (int corner : {0, 1, 2, 2, 3, 0}) indices.push_back(uint16_t(i * 4 + corner));
        glGenVertexArrays(1, &_array);
        // Bound before the index buffer and the attributes, because it is the vertex array that
        // remembers them.
        glBindVertexArray(_array);
        glGenBuffers(1, &_indices);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indices);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 2), indices.data(), GL_STATIC_DRAW);
        glGenBuffers(1, &_vertices);
        glBindBuffer(GL_ARRAY_BUFFER, _vertices);
        // Only reserves the space, 1400 * 20 = 28000 bytes. RunFrame fills it anew in each frame.
        glBufferData(GL_ARRAY_BUFFER, sizeof(Corner) * _corners.size(), nullptr, GL_STREAM_DRAW);
        for (unsigned i = 0; i < 3; ++i) glEnableVertexAttribArray(i);
        glVertexAttribPointer(0, 2, GL_FLOAT, false, sizeof(Corner), nullptr);
        glVertexAttribPointer(1, 2, GL_FLOAT, false, sizeof(Corner), reinterpret_cast<void*>(8));
        // Normalized, so that the bytes 0 to 255 arrive in the shader as 0 to 1.
        glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, true, sizeof(Corner), reinterpret_cast<void*>(16));
        glBindVertexArray(0);
    }

    SDL_Window* _window;
    b2World _world;
    // The world owns the bodies; these pointers are valid as long as it lives.
    std::vector<b2Body*> _bodies;
    std::vector<Corner> _corners = std::vector<Corner>(Quads * 4);
    float _time = 0;
    unsigned _program = 0, _texture = 0, _vertices = 0, _indices = 0, _array = 0;
};

// Takes a copy because nth_element reorders it. Of an even number it returns the upper middle one,
// index 100 of 200. The list must not be empty.
double Median(std::vector<double> values) {
    std::nth_element(values.begin(), values.begin() + long(values.size() / 2), values.end());
    return values[values.size() / 2];
}

/// Both loops run in short turns, so that other work of the machine affects both alike.
void FrameCost(benchmark::State& state) {
    constexpr int Turns = 200, Frames = 20;
    // On a busy machine the driver's own threads wake more or less often. Without them both loops draw alike.
    setenv("LP_NUM_THREADS", "0", 1);
    engine::Options options;
    options.headless = options.fast = true;
    options.width = options.height = 16;
    options.seed = 1;
    engine::GameLoop loop(options);
    engine::Stage::Define("Bench", [](Node& root) { Scene scene(root); });
    engine::Stage::Load("Bench");
    loop.RunFrame();
    // Draws into the window that the game loop has opened, whose context is current by now.
    BareLoop bare(SDL_GL_GetCurrentWindow());

    // Returns processor seconds per frame. glFinish completes the drawing within the turn, so that
    // none of it is charged to the other loop.
    auto frames = [](auto& each) {
        const double start = WorkedSeconds();
        for (int i = 0; i < Frames; ++i) each.RunFrame();
        glFinish();
        return (WorkedSeconds() - start) / Frames;
    };
    std::vector<engine::Body*> bodies;
    engine::Stage::Scene().CollectInChildren(bodies);
    // Keeps the last 100 of 105 bodies, so that their indexes match those of Stickers().
    bodies.erase(bodies.begin(), bodies.end() - Resting - Moving);  // the walls come first
    auto push = [&] {
        for (int i = Resting; i < Resting + Moving; ++i)
            bodies[size_t(i)]->SetVelocity(Stickers()[size_t(i)].velocity);
        bare.Push();
    };
    // 20 turns of 20 frames are 400 frames for each loop, more than six seconds of simulated time.
    for (int i = 0; i < 20; ++i) push(), frames(loop), frames(bare);  // until the pile lies still
    std::vector<double> engineTimes, bareTimes;
    for (auto _ : state)
        for (int i = 0; i < Turns; ++i) {
            // Both worlds get their speed back before each pair of turns, so they do comparable
            // work.
            push();
            engineTimes.push_back(frames(loop));
            bareTimes.push_back(frames(bare));
        }
    // The median keeps a few disturbed turns from shifting the result.
    const double engineTime = Median(engineTimes), bareTime = Median(bareTimes);
    // With the pile asleep at most the 20 moving stickers are awake. Different counts mean that
    // the two loops did not simulate the same load.
    state.counters["engine_awake"] = double(std::count_if(
        bodies.begin(), bodies.end(), [](const engine::Body* body) { return !body->IsAsleep(); }));
    state.counters["bare_awake"] = bare.Awake();
    state.counters["engine_us"] = engineTime * 1e6;
    state.counters["bare_us"] = bareTime * 1e6;
    fmt::print("frame cost ratio: {:.2f}\n", engineTime / bareTime);
}
// One iteration is enough, as it already holds 200 turns of each loop.
BENCHMARK(FrameCost)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
