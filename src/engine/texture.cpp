/*
 * Keeps pictures in OpenGL textures, with up to three levels of halved size. Drawing asks for Id,
 * which fetches the pixels on first need, creates the storage and uploads each level. Each opening
 * of the device gets a new number, and every texture remembers the one it was created under. Where
 * the two differ, its OpenGL name is void: a texture with a source is then fetched again, and any
 * other stays empty.
 */
#include "engine/texture.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <chrono>

#include "engine/game_loop.h"
#include "engine/log.h"
#include "engine/time.h"

namespace engine {

namespace {

constexpr int MostLevels = 3;  // the space between packed pictures suffices for this many
size_t totalBytes = 0;
// 0 means that no device is open. Numbers start at 1 and aren't used twice, so a texture of a
// closed device can't match a later one.
int openDevice = 0, lastDevice = 0;

// Averages blocks of two by two pixels. An odd last row or column is dropped: a width of 5 becomes
// 2.
PackImage Halve(const PackImage& image) {
    PackImage half{std::max(1, image.width / 2), std::max(1, image.height / 2), {}};
    half.pixels.resize(size_t(half.width) * half.height * 4);
    // In an image one pixel wide or high the neighbour is the pixel itself, which keeps the reads
    // inside the buffer.
    const size_t right = image.width > 1 ? 4 : 0, down = image.height > 1 ? size_t(image.width) * 4 : 0;
    for (int y = 0; y < half.height; ++y) {
        const uint8_t* from = &image.pixels[size_t(y) * 2 * image.width * 4];
        uint8_t* to = &half.pixels[size_t(y) * half.width * 4];
        for (int x = 0; x < half.width; ++x, from += 8, to += 4)
            for (int c = 0; c < 4; ++c)
                to[c] =
                    uint8_t((from[c] + from[c + right] + from[c + down] + from[c + right + down] + 2) / 4);
    }
    return half;
}

}  // namespace

std::vector<PackImage> Texture::MakeLevels(PackImage image) {
    std::vector<PackImage> levels;
    levels.push_back(std::move(image));
    // Stops once a side is 1: a 3 by 2 image gives only one more level, of 1 by 1.
    while (levels.size() < MostLevels && std::min(levels.back().width, levels.back().height) > 1)
        levels.push_back(Halve(levels.back()));
    return levels;
}

Texture::Texture(const std::vector<PackImage>& levels) : _width(levels[0].width), _height(levels[0].height) {
    Create(int(levels.size()));
    for (size_t i = 0; i < levels.size(); ++i)
        Upload(int(i), 0, 0, levels[i].width, levels[i].height, levels[i].pixels.data());
}

Texture::Texture(int width, int height, Source source, Fetch fetch)
    : _width(width), _height(height), _source(std::move(source)), _fetch(fetch) {}

Texture::Texture(int width, int height, Format format, int levels)
    : _width(width), _height(height), _format(format) {
    Create(levels);
}

Texture::~Texture() {
    // A name from an earlier device may by now belong to another texture, so it isn't deleted.
    if (_id && _device == openDevice) glDeleteTextures(1, &_id);
    totalBytes -= _bytes;
}

void Texture::Create(int levels) {
    if (!openDevice) return;
    _device = openDevice;
    // Takes back the earlier count first, or a texture created again on a new device would count
    // twice. A colour texture of 256 by 64 with three levels counts 65536 + 16384 + 4096 = 86016
    // bytes.
    totalBytes -= _bytes;
    _bytes = 0;
    const int pixel = _format == Format::Color ? 4 : 1;
    for (int i = 0; i < levels; ++i)
        _bytes += size_t(std::max(1, _width >> i)) * std::max(1, _height >> i) * pixel;
    totalBytes += _bytes;

    glGenTextures(1, &_id);
    glBindTexture(GL_TEXTURE_2D, _id);
    glTexStorage2D(GL_TEXTURE_2D, levels, _format == Format::Color ? GL_RGBA8 : GL_R8, _width, _height);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, levels > 1 ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    SetEdges();
}

void Texture::SetEdges() {
    const int edge = _repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
}

void Texture::SetRepeats() {
    // Kept for textures that don't exist yet; Create applies it to them.
    _repeats = true;
    if (!_id || _device != openDevice) return;
    glBindTexture(GL_TEXTURE_2D, _id);
    SetEdges();
}

bool Texture::HasArrived() {
    // The thread gets its own copy of the source, which must be fit to run there. Destroying the
    // texture meanwhile waits for the thread, as the future comes from std::async.
    if (!_arriving.valid())
        _arriving = std::async(std::launch::async, [source = _source] { return MakeLevels(source()); });
    // A game that doesn't wait for the clock would run many frames before the picture arrives.
    if (GameLoop::StartOptions().fast) return true;
    // Shared by all textures, so that uploads spread over frames.
    static int64_t lastFrame = -1;
    if (lastFrame == Time::Frame() ||
        _arriving.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return false;
    lastFrame = Time::Frame();
    return true;
}

unsigned Texture::Id() {
    if (_device != openDevice) _id = 0;
    if (_id || !_source || !openDevice) return _id;
    if (_fetch == Fetch::InBackground && !HasArrived()) return 0;
    log::Guard("texture", [&] {
        // get() waits if the pixels aren't ready, passes on an exception from the thread and
        // leaves the future empty. A later device therefore starts a new fetch.
        const auto levels = _fetch == Fetch::InBackground ? _arriving.get() : MakeLevels(_source());
        Create(int(levels.size()));
        for (size_t i = 0; i < levels.size(); ++i)
            Upload(int(i), 0, 0, levels[i].width, levels[i].height, levels[i].pixels.data());
    });
    // A damaged picture is reported once and stays empty, instead of being read again every frame.
    if (!_id) Create(1);
    return _id;
}

void Texture::Upload(int level, int x, int y, int width, int height, const void* pixels) {
    if (!_id || _device != openDevice) return;
    glBindTexture(GL_TEXTURE_2D, _id);
    // Rows are packed without gaps. With OpenGL's default of 4, an Alpha row 5 pixels wide would
    // be read as 8 bytes and the picture would slant.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    const GLenum format = _format == Format::Color ? GL_RGBA : GL_RED;
    glTexSubImage2D(GL_TEXTURE_2D, level, x, y, width, height, format, GL_UNSIGNED_BYTE, pixels);
}

size_t Texture::TotalBytes() {
    return totalBytes;
}
void Texture::OpenDevice() {
    openDevice = ++lastDevice;
}
void Texture::CloseDevice() {
    openDevice = 0;
}

}  // namespace engine
