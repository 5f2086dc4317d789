/*
 * Makes sprites from packs and single images. Open reads the interface's pack in another thread,
 * and the first lookup waits for it; LoadAtlas queues a Load whose reading and decoding also run
 * in other threads. RunFrame then uploads its pages slice by slice and calls back with the atlas
 * or an error. The lists and atlases at file scope have no lock, so the functions of Sprites
 * belong on one thread. Close drops all of this state.
 */
#include "engine/sprite.h"

#include <SDL2/SDL_image.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <future>
#include <unordered_map>

#include "engine/atlas_loader.h"
#include "engine/game_loop.h"
#include "engine/log.h"
#include "engine/texture.h"

namespace engine {

namespace {

/// Lets the map find a name without making a string of it.
struct NameHash {
    using is_transparent = void;
    size_t operator()(std::string_view name) const { return std::hash<std::string_view>()(name); }
};
using SpriteMap = std::unordered_map<std::string, Sprite, NameHash, std::equal_to<>>;

class PackAtlas : public Atlas {
  public:
    // Takes the files and outlines out of the pack, which is spent afterwards. A sprite's page is
    // an index into the textures, so these must be in the pack's order.
    PackAtlas(PackData& pack, const std::vector<std::shared_ptr<Texture>>& pages)
        : _files(std::move(pack.files)) {
        for (auto& packed : pack.sprites) {
            auto sprite = std::make_shared<SpriteData>();
            const auto& page = pages[size_t(packed.page)];
            const Vec2 whole(page->Width(), page->Height());
            // Alone on its page, a picture is meant for tiling.
            if (whole == Vec2(packed.width, packed.height)) page->SetRepeats();
            sprite->name = packed.name;
            sprite->texture = page;
            // The lower edge comes first, and y counts from the top: on a page of 256 by 256, a
            // picture of 64 by 128 at (64, 0) gets (0.25, 0.5) and (0.5, 0).
            sprite->uv = {Vec2(packed.x, packed.y + packed.height) / whole,
                          Vec2(packed.x + packed.width, packed.y) / whole};
            sprite->pixels = {packed.width, packed.height};
            sprite->pivot = packed.pivot;
            sprite->pixelsPerUnit = packed.pixelsPerUnit;
            sprite->outline = std::move(packed.outline);
            // If a name occurs twice, Find gives the first sprite, while Sprites lists both. The
            // map must get its copy before the next line moves the pointer away.
            _byName.emplace(sprite->name, sprite);
            _sprites.push_back(std::move(sprite));
        }
    }

    Sprite Find(std::string_view name) const override {
        const auto found = _byName.find(name);
        return found == _byName.end() ? nullptr : found->second;
    }
    const std::vector<Sprite>& Sprites() const override { return _sprites; }
    std::string Text(std::string_view file) const override {
        const auto found = _files.find(std::string(file));
        return found == _files.end() ? "" : found->second;
    }

  private:
    std::map<std::string, std::string> _files;
    std::vector<Sprite> _sprites;
    SpriteMap _byName;
};

/// The page is unpacked when something on it is drawn for the first time.
std::shared_ptr<Texture> TextureOnDemand(PackPage page, Texture::Fetch fetch) {
    const int width = page.width, height = page.height;
    return std::make_shared<Texture>(
        width, height, [page = std::make_shared<PackPage>(std::move(page))] { return page->Decode(); },
        fetch);
}

/// A quarter of a frame: a large book loads within a few frames, and no frame comes late.
constexpr std::chrono::milliseconds UploadTimePerFrame(4);

/// A pack on its way from the disk to the screen.
struct Load {
    struct Content {
        PackData pack;
        // One list of levels per page, empty for a page that is unpacked on demand.
        std::vector<std::vector<PackImage>> pages;
    };
    // Valid until its result is taken, so it also tells the reading stage from the uploading one.
    std::future<Content> reading;
    Sprites::AtlasReady ready;
    Content content;
    std::vector<std::shared_ptr<Texture>> textures;
    size_t page = 0, level = 0;
    int row = 0;
    std::string error;

    /// Goes on until the time is up. Returns whether the pack is loaded.
    bool Advance(std::chrono::steady_clock::time_point end) {
        if (reading.valid()) {
            if (reading.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
            try {
                content = reading.get();
            } catch (const std::exception& problem) {
                // A failed load counts as done; RunFrame recognizes it by this text.
                error = problem.what();
                return true;
            }
        }
        while (page < content.pages.size()) {
            // The clock is checked after the slice, so a load that has been read moves on in each
            // frame, even when others have used up the time.
            TakeSlice();
            if (std::chrono::steady_clock::now() >= end) break;
        }
        return page == content.pages.size();
    }

    void TakeSlice() {
        constexpr size_t SliceBytes = 1u << 20;
        auto& levels = content.pages[page];
        if (levels.empty()) {
            textures.push_back(
                TextureOnDemand(std::move(content.pack.pages[page++]), Texture::Fetch::InBackground));
            return;
        }
        // Only the first slice of a page finds no texture for it yet; later ones go on with the
        // same.
        if (textures.size() == page)
            textures.push_back(std::make_shared<Texture>(levels[0].width, levels[0].height,
                                                         Texture::Format::Color, int(levels.size())));
        const PackImage& image = levels[level];
        const size_t rowBytes = size_t(image.width) * 4;
        // A level 2048 pixels wide has 8192 bytes per row, so a slice is 128 rows. At least one
        // row goes, or a very wide picture would never finish.
        const int rows = std::min(image.height - row, int(std::max<size_t>(1, SliceBytes / rowBytes)));
        textures[page]->Upload(int(level), 0, row, image.width, rows, &image.pixels[size_t(row) * rowBytes]);
        row += rows;
        if (row < image.height) return;
        row = 0;
        if (++level < levels.size()) return;
        level = 0;
        levels.clear();
        ++page;
    }
};

std::vector<std::unique_ptr<Load>> loads;
std::shared_ptr<Atlas> interfaceAtlas;
// Keeps one grey disc per unknown name, so that the warning comes once and not at each Get.
SpriteMap missing;

std::future<PackData> interfacePack;

/// The pages stay as they are until one of their pictures is drawn.
std::shared_ptr<Atlas> MakeLazy(PackData data) {
    std::vector<std::shared_ptr<Texture>> pages;
    for (PackPage& page : data.pages)
        pages.push_back(TextureOnDemand(std::move(page), Texture::Fetch::AtOnce));
    return std::make_shared<PackAtlas>(data, pages);
}

Atlas& Interface() {
    if (interfaceAtlas) return *interfaceAtlas;
    if (!interfacePack.valid()) Sprites::Open();
    log::Guard("the interface's pictures", [] { interfaceAtlas = MakeLazy(interfacePack.get()); });
    // An empty atlas takes the place of one that can't be read, so lookups still work and the
    // reading isn't repeated each time.
    if (!interfaceAtlas) interfaceAtlas = MakeLazy({});
    return *interfaceAtlas;
}

Sprite WholeTexture(std::shared_ptr<Texture> texture, std::string_view name) {
    auto sprite = std::make_shared<SpriteData>();
    sprite->name = name;
    sprite->uv = {{0, 1}, {1, 0}};
    sprite->pixels = {texture->Width(), texture->Height()};
    sprite->texture = std::move(texture);
    return sprite;
}

Sprite GreyDisc(std::string_view name) {
    PackImage image{64, 64, std::vector<uint8_t>(64 * 64 * 4)};
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x) {
            // Full up to 29 pixels from the centre and gone at 30. Inside, the factor 0.6 gives
            // alpha 153 and a premultiplied grey of 185 * 0.6 = 111.
            const float cover =
                std::clamp(30 - std::hypot(float(x) - 31.5f, float(y) - 31.5f), 0.0f, 1.0f) * 0.6f;
            uint8_t* pixel = &image.pixels[size_t(y * 64 + x) * 4];
            pixel[0] = pixel[1] = pixel[2] = uint8_t(185 * cover);
            pixel[3] = uint8_t(255 * cover);
        }
    return WholeTexture(std::make_shared<Texture>(Texture::MakeLevels(std::move(image))), name);
}

}  // namespace

namespace Sprites {

bool Has(std::string_view name) {
    return Interface().Find(name) != nullptr;
}

Sprite Get(std::string_view name) {
    if (auto sprite = Interface().Find(name)) return sprite;
    if (const auto known = missing.find(name); known != missing.end()) return known->second;
    log::Warning("There is no picture named '{}'", name);
    return missing.emplace(name, GreyDisc(name)).first->second;
}

// Waits for the reading. The result is null after a failure, which is only logged.
std::shared_ptr<Atlas> LoadAtlasNow(const std::string& pack) {
    std::shared_ptr<Atlas> atlas;
    log::Guard("loading a pack", [&] { atlas = MakeLazy(ReadPack(pack)); });
    return atlas;
}

void LoadAtlas(const std::string& pack, AtlasReady ready, bool isDoubtful) {
    auto load = std::make_unique<Load>();
    load->ready = std::move(ready);
    load->reading = std::async(std::launch::async, [file = pack, isDoubtful] {
        // The tasks below refer to its pages, so it must stay in place until all are done.
        // Declared before the futures, it also outlives them when one throws, since their
        // destructors wait.
        Load::Content content{ReadPack(file), {}};
        // Pages are decoded side by side: a book has several, and they are most of the work.
        std::vector<std::future<std::vector<PackImage>>> pages;
        for (const PackPage& page : content.pack.pages)
            pages.push_back(std::async(std::launch::async, [&page, isDoubtful]() -> std::vector<PackImage> {
                if (!page.onDemand) return Texture::MakeLevels(page.Decode());
                // Unpacked only so that an exception comes now and fails the load, not when the
                // page is first drawn; the result is thrown away.
                if (isDoubtful) page.Decode();
                return {};
            }));
        for (auto& page : pages) content.pages.push_back(page.get());
        return content;
    });
    loads.push_back(std::move(load));
}

void RunFrame() {
    const auto end = std::chrono::steady_clock::now() + UploadTimePerFrame;
    // Callbacks may start further loads.
    for (size_t i = 0; i < loads.size();) {
        if (!loads[i]->Advance(end)) {
            ++i;
            continue;
        }
        // Taken out of the list before the callback, which may add loads and so move the list's
        // elements. Afterwards i stands at the next load.
        const auto load = std::move(loads[i]);
        loads.erase(loads.begin() + long(i));
        std::shared_ptr<Atlas> atlas;
        if (load->error.empty()) atlas = std::make_shared<PackAtlas>(load->content.pack, load->textures);
        log::Guard("pack loaded", [&] { load->ready(atlas, load->error); });
    }
}

void Open() {
    interfacePack =
        std::async(std::launch::async,
                   [file = (GameLoop::ContentFolder() / "art.pack").string()] { return ReadPack(file); });
}

void Close() {
    // Destroying the futures waits for their threads. The callbacks of unfinished loads are not
    // called.
    loads.clear();
    interfacePack = {};
    missing.clear();
    interfaceAtlas.reset();
}

Sprite FromImage(std::string_view bytes, std::string_view name) {
    // The 1 lets SDL_image close the stream. The bytes are not copied for it, but are needed only
    // during this call.
    SDL_Surface* loaded = IMG_Load_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1);
    SDL_Surface* surface = loaded ? SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0) : nullptr;
    SDL_FreeSurface(loaded);
    if (!surface) {
        log::Warning("The picture '{}' cannot be read: {}", name, SDL_GetError());
        return nullptr;
    }
    PackImage image{surface->w, surface->h, {}};
    image.pixels.resize(size_t(surface->w) * surface->h * 4);
    for (int y = 0; y < surface->h; ++y) {
        // A surface's rows may take more bytes than their pixels need, so each row's start is
        // found with pitch.
        const uint8_t* from = static_cast<uint8_t*>(surface->pixels) + size_t(y) * surface->pitch;
        uint8_t* to = &image.pixels[size_t(y) * surface->w * 4];
        for (int x = 0; x < surface->w; ++x, from += 4, to += 4) {
            // Premultiplies with rounding: 200 at alpha 128 gives (25600 + 127) / 255 = 100.
            for (int c = 0; c < 3; ++c) to[c] = uint8_t((from[c] * from[3] + 127) / 255);
            to[3] = from[3];
        }
    }
    SDL_FreeSurface(surface);
    return WholeTexture(std::make_shared<Texture>(Texture::MakeLevels(std::move(image))), name);
}

size_t TextureBytes() {
    return Texture::TotalBytes();
}

}  // namespace Sprites

}  // namespace engine
