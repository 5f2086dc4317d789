#pragma once

#include <cstddef>
#include <functional>
#include <future>
#include <memory>
#include <vector>

#include "engine/pack.h"

namespace engine {

/// A picture in the memory of the graphics device. Given a source, it fetches its pixels when it is first
/// drawn: within that frame, or in the background, so that no frame is late and the picture appears a few
/// frames later. It may outlive the window: without one it is an empty shell.
class Texture {
  public:
    using Source = std::function<PackImage()>;
    enum class Format { Color, Alpha };
    enum class Fetch { AtOnce, InBackground };

    /// An image and its halved copies, which keep small pictures smooth.
    static std::vector<PackImage> MakeLevels(PackImage image);

    explicit Texture(const std::vector<PackImage>& levels);
    Texture(int width, int height, Source source, Fetch fetch);
    /// Empty, to be filled piece by piece.
    Texture(int width, int height, Format format, int levels = 1);
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    /// Goes on from the other side at its edges; without this the last pixels go on.
    void SetRepeats();

    /// The device's name for it, its pixels in place; 0 while there is nothing to draw yet.
    unsigned Id();
    int Width() const { return _width; }
    int Height() const { return _height; }
    /// Rows or a rectangle of one level, in the texture's own format.
    void Upload(int level, int x, int y, int width, int height, const void* pixels);

    static size_t TotalBytes();
    /// The window opens and closes the device; textures of an earlier one are never touched again.
    static void OpenDevice();
    static void CloseDevice();

  private:
    void Create(int levels);
    void SetEdges();
    int _width, _height;
    Format _format = Format::Color;
    /// Whether the background has answered; one texture a frame is taken from there.
    bool HasArrived();

    Source _source;
    Fetch _fetch = Fetch::AtOnce;
    std::future<std::vector<PackImage>> _arriving;
    unsigned _id = 0;
    int _device = 0;
    size_t _bytes = 0;
    bool _repeats = false;
};

}  // namespace engine
