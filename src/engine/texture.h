#pragma once

#include <cstddef>
#include <functional>
#include <future>
#include <memory>
#include <vector>

#include "engine/pack.h"

namespace engine {

/// A picture in the memory of the graphics device. A texture with a source fetches its pixels when it is
/// first drawn: within that frame, or in the background, so that no frame is late and the picture appears a
/// few frames later. A texture may outlive the window; then it is empty.
class Texture {
  public:
    using Source = std::function<PackImage()>;
    enum class Format { Color, Alpha };
    enum class Fetch { AtOnce, InBackground };

    /// An image and its halved copies, which keep small pictures smooth.
    static std::vector<PackImage> MakeLevels(PackImage image);

    explicit Texture(const std::vector<PackImage>& levels);
    Texture(int width, int height, Source source, Fetch fetch);
    /// An empty texture, to be filled piece by piece.
    Texture(int width, int height, Format format, int levels = 1);
    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    /// Beyond its edges the picture is repeated. Without this call the last pixels are stretched.
    void SetRepeats();

    /// The device's number for the texture, once its pixels are there; 0 before that.
    unsigned Id();
    int Width() const { return _width; }
    int Height() const { return _height; }
    /// Fills a rectangle of one level with pixels in the texture's own format.
    void Upload(int level, int x, int y, int width, int height, const void* pixels);

    static size_t TotalBytes();
    /// The window opens and closes the device. Textures of an earlier device are never used again.
    static void OpenDevice();
    static void CloseDevice();

  private:
    void Create(int levels);
    void SetEdges();
    int _width, _height;
    Format _format = Format::Color;
    /// Whether the pixels have arrived from the background. Only one texture a frame takes its pixels.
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
