#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/math.h"

namespace engine {

/// A pack that cannot be read or written; the text names the file and what is wrong with it.
struct PackError : std::runtime_error {
    using runtime_error::runtime_error;
};

/// Premultiplied RGBA, four bytes a pixel, rows from the top.
struct PackImage {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

/// One picture of a pack: its rectangle on a page (pixels from the page's top left corner) and its measure in
/// the world. The pivot runs from (0, 0) at the picture's lower left corner to (1, 1).
struct PackSprite {
    std::string name;
    int page = 0;
    int x = 0, y = 0, width = 0, height = 0;
    Vec2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 100;
    /// The convex hull of what is drawn: 3 to 8 points, counter-clockwise, in units from the pivot, y
    /// upwards. Empty for pictures that never become bodies.
    std::vector<Vec2> outline;
};

/// The pictures of one texture. A page stays compressed until its pixels are needed, so pages that are never
/// drawn cost little.
struct PackPage {
    int width = 0, height = 0;
    std::vector<uint8_t> compressed;
    bool onDemand = false;  // gets a texture only when something on it is drawn

    /// Unpacks the page; safe on any thread. Throws PackError when the data is damaged.
    PackImage Decode() const;
};

/// Everything in one pack file, as plain data.
struct PackData {
    std::map<std::string, std::string> files;
    std::vector<PackSprite> sprites;  // in the order they were added
    std::vector<PackPage> pages;

    /// Null when there is none of that name.
    const PackSprite* FindSprite(const std::string& name) const;
};

/// Reads a pack; safe on any thread. In the returned data rectangles lie on their pages, numbers are finite
/// and sizes bounded; otherwise it throws PackError. Damage inside a page shows only when the page is
/// decoded, so decode every page once before you trust a fresh download.
PackData ReadPack(const std::string& path);

/// Collects files and pictures and writes them as one pack. Only pictures of the same group share pages. A
/// picture alone in its group gets a page of exactly its size, as tiling needs it.
class PackWriter {
  public:
    void AddFile(const std::string& name, std::string content) { _files[name] = std::move(content); }

    /// Write chooses page and position; the size comes from the image.
    void AddSprite(PackSprite sprite, PackImage image, const std::string& group = "");

    /// Marks a group whose pictures are often never drawn: its pages get a texture only when one of them is.
    void SetOnDemand(const std::string& group) { _onDemand.insert(group); }

    /// Writes a new file beside the target and then renames it, so that the file at `path` is always
    /// complete.
    void Write(const std::string& path) const;

  private:
    struct Entry {
        PackSprite sprite;
        PackImage image;
        std::string group;
    };
    struct Page {
        PackImage image;
        bool onDemand = false;
    };
    /// Which picture lies where.
    struct Arrangement {
        std::vector<PackSprite> sprites;  ///< In the order of the entries.
        std::vector<Page> pages;
    };
    /// Leaves the pages empty.
    Arrangement Arrange() const;
    void Paint(Arrangement& made) const;

    std::map<std::string, std::string> _files;
    std::vector<Entry> _entries;
    std::set<std::string> _onDemand;
};

}  // namespace engine
