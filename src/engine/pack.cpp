/*
 * Stores files and pictures in one SQLite database and reads them back. On the way out, Arrange
 * gives each picture a page and a position, Paint copies the pixels there, and Write compresses
 * the pages and inserts everything in one transaction. On the way in, ReadPack checks the schema,
 * the version, the pages and then the pictures, and keeps the pages compressed until Decode. Both
 * directions put each picture through IsSound, and failures surface as PackError. A picture refers
 * to its page by the index in the page list, so the order of the pages must survive the round
 * trip.
 */
#include "engine/pack.h"

#include <fmt/format.h>
#include <sqlite3.h>
#include <zstd.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <memory>
#include <numeric>
#include <string_view>

namespace engine {

namespace {

// Write stores this number as user_version and ReadPack accepts no other, so raise it whenever the
// tables or their meaning change.
constexpr int Version = 1;
constexpr int PageSize = 1024;     // pages are filled up to this; a larger picture gets a page of its own
constexpr int LargestPage = 4096;  // what every phone's textures can hold
// In a copy at a quarter of the size, 2 of these 8 pixels still lie between two pictures.
constexpr int Padding = 8;         // wide enough that halved and quartered copies don't mix neighbours
constexpr int OutlinePoints = 8;

// RequirePlainTables looks for the letters AS anywhere in a table's SQL and in either case. A
// column called mask would therefore make ReadPack refuse the pack.
constexpr const char* Schema = R"(
    CREATE TABLE files(name TEXT PRIMARY KEY, content BLOB NOT NULL);
    CREATE TABLE pages(id INTEGER PRIMARY KEY, width INTEGER, height INTEGER, pixels BLOB NOT NULL,
        on_demand INTEGER);
    CREATE TABLE sprites(id INTEGER PRIMARY KEY, name TEXT UNIQUE, page INTEGER, x INTEGER, y INTEGER,
        width INTEGER, height INTEGER, pivot_x REAL, pivot_y REAL, pixels_per_unit REAL, outline BLOB);
)";

/// A database connection that turns every failure into a PackError with the file's name in it.
class Database {
  public:
    Database(const std::string& path, int flags) : _path(path) {
        // A pack never changes once it has its name. So it needs no lock, which some disks don't know.
        int result = sqlite3_open_v2(path.c_str(), &_db, flags | SQLITE_OPEN_NOMUTEX, "unix-none");
        // SQLite usually hands out a connection even when opening fails. It gets its owner before
        // the check, so that it is closed when Check throws, and Check can still ask it for the
        // message.
        _close.reset(_db);
        Check(result == SQLITE_OK);
    }

    void Run(const char* sql) { Check(sqlite3_exec(_db, sql, nullptr, nullptr, nullptr) == SQLITE_OK); }
    void Check(bool good) const {
        if (!good) Fail(_db ? sqlite3_errmsg(_db) : "out of memory");
    }
    [[noreturn]] void Fail(const std::string& what) const {
        throw PackError(fmt::format("Pack {}: {}", _path, what));
    }
    sqlite3* Handle() const { return _db; }

  private:
    struct Closer {
        void operator()(sqlite3* db) const { sqlite3_close(db); }
    };
    std::string _path;
    sqlite3* _db = nullptr;
    std::unique_ptr<sqlite3, Closer> _close;
};

// A prepared statement, finalized with the object. Declare it after its Database: it is then
// destroyed first, and sqlite3_close doesn't close a connection that still has statements. To
// write, chain one Bind for each question mark from left to right and end with Insert; to read,
// call Next until it returns false.
class Statement {
  public:
    Statement(Database& db, const char* sql) : _db(db) {
        db.Check(sqlite3_prepare_v2(db.Handle(), sql, -1, &_statement, nullptr) == SQLITE_OK);
    }
    ~Statement() { sqlite3_finalize(_statement); }
    Statement(const Statement&) = delete;
    Statement& operator=(const Statement&) = delete;

    // True when there is a row to read, false at the end. Any other result of the step throws.
    bool Next() {
        int result = sqlite3_step(_statement);
        _db.Check(result == SQLITE_ROW || result == SQLITE_DONE);
        return result == SQLITE_ROW;
    }
    int Int(int column) const { return sqlite3_column_int(_statement, column); }
    float Float(int column) const { return float(sqlite3_column_double(_statement, column)); }
    /// Valid until the next row.
    std::string_view View(int column) const {
        // SQLite returns null for an empty blob, so an empty text takes its place.
        const void* data = sqlite3_column_blob(_statement, column);
        return {data ? static_cast<const char*>(data) : "", size_t(sqlite3_column_bytes(_statement, column))};
    }
    std::string Bytes(int column) const { return std::string(View(column)); }

    // SQLite counts parameters from 1, hence the increment before use.
    Statement& Bind(int value) { return Bound(sqlite3_bind_int(_statement, ++_next, value)); }
    Statement& Bind(float value) { return Bound(sqlite3_bind_double(_statement, ++_next, value)); }
    Statement& Bind(const std::string& text) {
        return Bound(sqlite3_bind_text(_statement, ++_next, text.data(), int(text.size()), SQLITE_TRANSIENT));
    }
    Statement& Bind(const void* data, size_t size) {
        // A null pointer would bind NULL, which the NOT NULL columns refuse. Empty content
        // therefore passes a pointer to an empty text.
        return Bound(sqlite3_bind_blob64(_statement, ++_next, size ? data : "", size, SQLITE_TRANSIENT));
    }
    // Runs the statement and makes it ready for the next row, with binding starting again at the
    // first parameter.
    void Insert() {
        Next();
        sqlite3_reset(_statement);
        _next = 0;
    }

  private:
    Statement& Bound(int result) {
        _db.Check(result == SQLITE_OK);
        return *this;
    }
    Database& _db;
    sqlite3_stmt* _statement = nullptr;
    int _next = 0;
};

/// The file may come from a server, so it must hold only data. A view or a computed column could run for
/// ever. Both need the word AS in SQL, so a table with that word is refused.
void RequirePlainTables(Database& db) {
    // Keeps SQL functions that aren't marked as harmless from being run by the schema itself.
    db.Run("PRAGMA trusted_schema = OFF");
    // Indexes that SQLite makes for PRIMARY KEY and UNIQUE have no SQL text, so they are passed
    // over. Written indexes, triggers, views and virtual tables don't begin with CREATE TABLE and
    // are found. LIKE ignores the case of ASCII letters.
    Statement odd(db,
                  "SELECT name FROM sqlite_schema "
                  "WHERE sql IS NOT NULL AND (sql NOT LIKE 'CREATE TABLE %' OR sql LIKE '%AS%')");
    if (odd.Next()) db.Fail(fmt::format("{} is no plain table", odd.Bytes(0)));
}

/// In units. No picture of the game comes near these limits.
constexpr float SmallestPicture = 1e-4f, LargestPicture = 1e4f;

// Tells whether a picture's numbers can be used without further checks. The comparisons are
// written so that NaN fails them.
bool IsSound(const PackSprite& sprite, const std::vector<PackPage>& pages) {
    if (sprite.page < 0 || size_t(sprite.page) >= pages.size()) return false;
    const PackPage& page = pages[sprite.page];
    // Subtracts instead of adding, since from + size could overflow with numbers from a file. On a
    // page 1024 wide, a picture 100 wide may start at 924 at the latest.
    auto inside = [](int from, int size, int limit) {
        return from >= 0 && size > 0 && size <= limit && from <= limit - size;
    };
    auto isNear = [](Vec2 v) { return std::abs(v.x) < LargestPicture && std::abs(v.y) < LargestPicture; };
    // The longer side in world units: 200 pixels at 100 per unit make 2. A pixelsPerUnit of zero
    // gives infinity and a negative one a negative size, and both fall outside the limits.
    const float units = float(std::max(sprite.width, sprite.height)) / sprite.pixelsPerUnit;
    return inside(sprite.x, sprite.width, page.width) && inside(sprite.y, sprite.height, page.height) &&
           isNear(sprite.pivot) && units > SmallestPicture && units < LargestPicture &&
           (sprite.outline.empty() ||
            (sprite.outline.size() >= 3 && sprite.outline.size() <= OutlinePoints)) &&
           std::all_of(sprite.outline.begin(), sprite.outline.end(), isNear);
}

/// Places rectangles on one page, lowest gap first. The skyline is the lower edge of what is already there.
class Skyline {
  public:
    // One level for each pixel column. The extra columns let the padding of a picture hang over
    // the right edge, so a picture as wide as the page still fits.
    Skyline(int width, int height) : _height(height), _level(width + Padding, 0) {}

    // Tries every x and takes the lowest level at which the picture fits, the leftmost among
    // equals. On an empty page, a picture of 100x50 goes to (0, 0) and raises columns 0 to 107 to
    // level 58. A second one finds level 0 again at x = 108 and goes there. When nothing fits, the
    // picture stays unchanged.
    bool Place(PackSprite& sprite) {
        int width = sprite.width + Padding, best = -1, bestLevel = _height + 1;
        for (int x = 0; x + width <= int(_level.size()); x++) {
            // The picture rests on the highest column beneath it.
            int level = *std::max_element(_level.begin() + x, _level.begin() + x + width);
            if (level + sprite.height <= _height && level < bestLevel) best = x, bestLevel = level;
        }
        if (best < 0) return false;
        sprite.x = best;
        sprite.y = bestLevel;
        std::fill_n(_level.begin() + best, width, bestLevel + sprite.height + Padding);
        return true;
    }

  private:
    int _height;
    std::vector<int> _level;
};

std::vector<uint8_t> Compress(const PackImage& image) {
    const std::unique_ptr<ZSTD_CCtx, size_t (*)(ZSTD_CCtx*)> zstd(ZSTD_createCCtx(), ZSTD_freeCCtx);
    ZSTD_CCtx_setParameter(zstd.get(), ZSTD_c_compressionLevel, 9);
    // The checksum lets Decode notice changed bytes that would still unpack to the right size.
    ZSTD_CCtx_setParameter(zstd.get(), ZSTD_c_checksumFlag, 1);
    // The bound covers the worst case, so the output can't run out of room. The vector is cut to
    // the real size afterwards.
    std::vector<uint8_t> packed(ZSTD_compressBound(image.pixels.size()));
    const size_t size =
        ZSTD_compress2(zstd.get(), packed.data(), packed.size(), image.pixels.data(), image.pixels.size());
    if (ZSTD_isError(size))
        throw PackError(fmt::format("A page cannot be compressed: {}", ZSTD_getErrorName(size)));
    packed.resize(size);
    return packed;
}

}  // namespace

// The buffer has exactly the size that width and height call for, so a page that unpacks to more
// or less counts as damaged.
PackImage PackPage::Decode() const {
    PackImage image{width, height, std::vector<uint8_t>(size_t(width) * height * 4)};
    size_t size =
        ZSTD_decompress(image.pixels.data(), image.pixels.size(), compressed.data(), compressed.size());
    if (ZSTD_isError(size) || size != image.pixels.size())
        throw PackError(fmt::format("Damaged page of {}x{} pixels in a pack", width, height));
    return image;
}

// Searches the list from the front. The pointer leads into sprites and holds only while that
// vector stays unchanged.
const PackSprite* PackData::FindSprite(const std::string& name) const {
    auto found =
        std::find_if(sprites.begin(), sprites.end(), [&](auto& sprite) { return sprite.name == name; });
    return found == sprites.end() ? nullptr : &*found;
}

PackData ReadPack(const std::string& path) {
    Database db(path, SQLITE_OPEN_READONLY);
    RequirePlainTables(db);
    PackData pack;

    Statement version(db, "PRAGMA user_version");
    if (!version.Next() || version.Int(0) != Version) db.Fail("not a pack of this version");

    Statement files(db, "SELECT name, content FROM files");
    while (files.Next()) pack.files[files.Bytes(0)] = files.Bytes(1);

    // The order by id gives each page the index it had in Write, and the pictures refer to that
    // index, not to the id.
    Statement pages(db, "SELECT width, height, pixels, on_demand FROM pages ORDER BY id");
    while (pages.Next()) {
        PackPage page{pages.Int(0), pages.Int(1), {}, pages.Int(3) != 0};
        const std::string_view bytes = pages.View(2);
        page.compressed.assign(bytes.begin(), bytes.end());
        // Nothing is unpacked here; the size comes from the frame's header. With both sides
        // limited to 4096, a page can ask for 64 MiB at most. The error values of
        // ZSTD_getFrameContentSize are far larger and never match.
        if (page.width < 1 || page.width > LargestPage || page.height < 1 || page.height > LargestPage ||
            ZSTD_getFrameContentSize(bytes.data(), bytes.size()) != 4ull * page.width * page.height)
            db.Fail(fmt::format("page {} is damaged", pack.pages.size()));
        pack.pages.push_back(std::move(page));
    }

    // Pictures come after the pages, because IsSound compares each rectangle with its page.
    Statement sprites(db,
                      "SELECT name, page, x, y, width, height, pivot_x, pivot_y, pixels_per_unit, outline "
                      "FROM sprites ORDER BY id");
    while (sprites.Next()) {
        PackSprite sprite{sprites.Bytes(0),
                          sprites.Int(1),
                          sprites.Int(2),
                          sprites.Int(3),
                          sprites.Int(4),
                          sprites.Int(5),
                          {sprites.Float(6), sprites.Float(7)},
                          sprites.Float(8),
                          {}};
        std::string outline = sprites.Bytes(9);
        // Write stored the points as raw bytes. A rest that makes no whole point is dropped, and
        // IsSound then checks their number.
        sprite.outline.resize(outline.size() / sizeof(Vec2));
        if (!sprite.outline.empty())
            std::memcpy(sprite.outline.data(), outline.data(), sprite.outline.size() * sizeof(Vec2));
        if (!IsSound(sprite, pack.pages)) db.Fail(fmt::format("picture {} is damaged", sprite.name));
        pack.sprites.push_back(std::move(sprite));
    }
    return pack;
}

void PackWriter::AddSprite(PackSprite sprite, PackImage image, const std::string& group) {
    sprite.width = image.width;
    sprite.height = image.height;
    _entries.push_back({std::move(sprite), std::move(image), group});
}

// Sorts the pictures by group and height, then puts each on the first page of its group with room
// for it. The sprites themselves keep the order of the entries, which Paint relies on to match
// them with their images.
PackWriter::Arrangement PackWriter::Arrange() const {
    Arrangement made;
    for (const Entry& entry : _entries) made.sprites.push_back(entry.sprite);

    // Place tall pictures first, to keep the skyline flat.
    std::vector<size_t> order(_entries.size());
    std::iota(order.begin(), order.end(), size_t(0));
    // The sort is stable, so pictures of equal height in a group stay in the order they were added
    // and the same input gives the same layout.
    std::stable_sort(order.begin(), order.end(), [&](size_t a, size_t b) {
        if (_entries[a].group != _entries[b].group) return _entries[a].group < _entries[b].group;
        return made.sprites[a].height > made.sprites[b].height;
    });

    std::vector<Skyline> skylines;
    size_t groupStart = 0;
    const std::string* group = nullptr;
    for (size_t index : order) {
        PackSprite& sprite = made.sprites[index];
        // A new group begins behind all pages so far and never looks at those of other groups.
        if (!group || *group != _entries[index].group)
            groupStart = made.pages.size(), group = &_entries[index].group;
        size_t number = groupStart;
        while (number < made.pages.size() && !skylines[number].Place(sprite)) number++;
        // No page of the group had room. A skyline and a page are added together, so that one
        // number serves both lists.
        if (number == made.pages.size()) {
            skylines.emplace_back(std::max(PageSize, sprite.width), std::max(PageSize, sprite.height));
            // Can't fail, since the empty skyline is at least as large as the picture.
            skylines.back().Place(sprite);
            made.pages.push_back({{}, _onDemand.count(*group) > 0});
        }
        sprite.page = int(number);
        PackImage& page = made.pages[number].image;
        // A page grows only as far as its pictures reach. A single picture of 300x200 ends up on a
        // page of 300x200, although its skyline was 1024x1024.
        page.width = std::max(page.width, sprite.x + sprite.width);
        page.height = std::max(page.height, sprite.y + sprite.height);
    }
    return made;
}

// Needs the final page sizes from Arrange, because the page's width sets where each row begins.
// The resize fills with zeros, so the gaps between pictures are transparent.
void PackWriter::Paint(Arrangement& made) const {
    for (auto& page : made.pages) page.image.pixels.resize(size_t(page.image.width) * page.image.height * 4);
    for (size_t i = 0; i < _entries.size(); i++) {
        const PackSprite& sprite = made.sprites[i];
        PackImage& page = made.pages[sprite.page].image;
        for (int row = 0; row < sprite.height; row++)
            std::copy_n(_entries[i].image.pixels.begin() + size_t(row) * sprite.width * 4, sprite.width * 4,
                        page.pixels.begin() + (size_t(sprite.y + row) * page.width + sprite.x) * 4);
    }
}

void PackWriter::Write(const std::string& path) const {
    Arrangement made = Arrange();
    Paint(made);
    const std::string unfinished = path + ".new";
    // A file left by an interrupted run already has the tables, and creating them again would
    // fail.
    std::remove(unfinished.c_str());
    {
        Database db(unfinished, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE);
        // Without a journal a failure can ruin the file, but this one doesn't have its final name
        // yet. The page size must come before the first table, as it is fixed from then on.
        db.Run("PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; PRAGMA page_size = 16384; BEGIN");
        db.Run(Schema);
        db.Run(fmt::format("PRAGMA user_version = {}", Version).c_str());
        Statement file(db, "INSERT INTO files VALUES(?, ?)");
        for (auto& [name, content] : _files) file.Bind(name).Bind(content.data(), content.size()).Insert();
        Statement page(db, "INSERT INTO pages(width, height, pixels, on_demand) VALUES(?, ?, ?, ?)");
        for (const auto& [image, onDemand] : made.pages) {
            const auto packed = Compress(image);
            page.Bind(image.width).Bind(image.height).Bind(packed.data(), packed.size());
            page.Bind(int(onDemand)).Insert();
        }
        Statement sprite(db,
                         "INSERT INTO sprites(name, page, x, y, width, height, pivot_x, pivot_y, "
                         "pixels_per_unit, outline) VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?)");
        for (const PackSprite& s : made.sprites) {
            const PackImage& image = made.pages[s.page].image;
            // The list holds copies of the same page up to index s.page, because IsSound looks the
            // page up by that index. For page 2 that makes three.
            if (!IsSound(s, {size_t(s.page) + 1, {image.width, image.height, {}}}))
                db.Fail(fmt::format("picture {} has impossible measures", s.name));
            sprite.Bind(s.name).Bind(s.page).Bind(s.x).Bind(s.y).Bind(s.width).Bind(s.height);
            sprite.Bind(s.pivot.x).Bind(s.pivot.y).Bind(s.pixelsPerUnit);
            sprite.Bind(s.outline.data(), s.outline.size() * sizeof(Vec2)).Insert();
        }
        db.Run("COMMIT");
    }
    // Comes after the block, when the statements are finalized and the connection is closed.
    if (std::rename(unfinished.c_str(), path.c_str()) != 0)
        throw PackError(fmt::format("Pack {}: cannot be put in place", path));
}

}  // namespace engine
