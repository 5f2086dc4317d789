/*
 * Damages a copy of a player's data in one randomly chosen way and returns a text that says what
 * was done. Saved values are changed through the preferences or in the bytes of their file.
 * Settings, documents and packs are changed in a folder that plays the server, which is filled on
 * first use and to which platform.json then points. Choices are drawn from one seeded random
 * generator, so the order of the draws is part of the result: an added or moved draw gives old
 * numbers other damage.
 */
#include "game/life_spoiler.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iterator>
#include <memory>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <vector>

#include "engine/game_loop.h"
#include "engine/preferences.h"
#include "engine/row_salvage.h"
#include "engine/time.h"
#include "platform/event_calendar.h"

namespace test {

namespace fs = std::filesystem;
using engine::Preferences::SetFloat;
using engine::Preferences::SetInt;
using engine::Preferences::SetString;
using Json = nlohmann::json;

namespace {

// A file that cannot be opened reads as empty text, which SpoilBytes takes as nothing to damage.
std::string ReadText(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(stream), {}};
}

// Replaces the whole file. It would write through a symbolic link into the link's target, so a
// linked pack must be removed before it is changed.
void WriteText(const fs::path& file, const std::string& text) {
    fs::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << text;
}

std::string Short(const std::string& text) {
    return text.size() > 60 ? text.substr(0, 60) + "..." : text;
}

double OddNumber(engine::Random& random) {
    // Limits of 32-bit integers, numbers too large or too small for a float, and plain ones that
    // are merely unexpected.
    static const std::vector<double> odd = {0,          -1,          1,    2,     40,    1000, 100000, 1e9,
                                            2147483647, -2147483648, 1e30, -1e30, 1e300, 0.5,  1e-30};
    return random.Pick(odd);
}

// Mostly keeps the kind of value, so that the damage gets past a mere type check; one time in five
// the kind is drawn freely.
Json OddValue(const Json& old, engine::Random& random) {
    static const std::vector<Json> others = {nullptr, Json::array(), Json::object(),       "x", "",
                                             7,       true,          Json::array({1, "x"})};
    static const std::vector<Json> texts = {
        "", "x", "-1", "999999999999", "../x", "true", std::string(5000, 'x')};
    if (random.Range(0, 5) == 0) return random.Pick(others);
    if (old.is_number()) {
        const double number = OddNumber(random);
        // Whole numbers are stored as integers and the rest as floating point. The clamp keeps the
        // cast in range: 1e30 becomes 1e10 for the comparison, differs, and stays a double, while
        // 1e9 turns into an integer.
        return number == double(int64_t(std::clamp(number, -1e10, 1e10))) ? Json(int64_t(number))
                                                                          : Json(number);
    }
    if (old.is_string()) return random.Pick(texts);
    if (old.is_boolean()) return !old.get<bool>();
    if (old.is_object()) return Json::object();
    // Null also ends here and becomes an empty list. A list with entries is emptied one time in
    // three.
    if (!old.is_array() || old.empty() || random.Range(0, 3) == 0) return Json::array();
    // Something is there more than once.
    Json longer = old;
    // Three times in five a single entry is repeated; 50 and 2000 are for lists that grow far
    // beyond their usual length. The copies are drawn from the old list, so [a, b] with one copy
    // gives [a, b, a] or [a, b, b].
    static const std::vector<int> copies = {1, 1, 1, 50, 2000};
    for (int i = random.Pick(copies); i > 0; --i)
        longer.push_back(old[size_t(random.Range(0, int(old.size())))]);
    return longer;
}

/// Changes one value somewhere in the text: the fewer there are of a kind, the more often it is one of them.
/// `things` says how many of a list that was.
std::string SpoilJson(std::string& text, engine::Random& random, int* things = nullptr) {
    // Throws when the text is not JSON, so callers with doubtful text must check it first.
    Json json = Json::parse(text);
    Json* place = &json;
    std::string path;
    // Walks down from the root by a random member at each level. A filled root is always entered,
    // so an object stays an object at the top; below it the walk stops one time in four, or at a
    // plain or empty value. In {"A": {"B": [1, 2]}} it may stop at /A/B and replace the whole
    // list.
    while (place->is_structured() && !place->empty() && (place == &json || random.Range(0, 4) != 0)) {
        auto member = place->items().begin();
        for (int i = random.Range(0, int(place->size())); i > 0; --i) ++member;
        path += "/" + member.key();
        place = &member.value();
    }
    // Counted before the value is replaced, since the list's length is lost afterwards. An empty
    // list or a single value counts as one.
    if (things) *things = place->is_array() ? std::max(int(place->size()), 1) : 1;
    *place = OddValue(*place, random);
    text = json.dump();
    return fmt::format("{} = {}", path, Short(place->dump()));
}

fs::path DocumentFile(const std::string& key) {
    return engine::GameLoop::ContentFolder() / "config/documents" / (key + ".json");
}

/// Their keys, and what the server calls them.
std::vector<std::pair<std::string, std::string>> Documents() {
    std::vector<std::pair<std::string, std::string>> documents;
    for (const auto& file : fs::directory_iterator(engine::GameLoop::ContentFolder() / "config/settings"))
        if (file.path().stem().string().ends_with("Manifest")) {
            const Json manifest = Json::parse(ReadText(file));
            documents.emplace_back(manifest["Key"], manifest["ConfigName"]);
        }
    // The order in which a folder lists its files is not fixed. Without sorting, the same number
    // could pick another document.
    std::ranges::sort(documents);
    return documents;
}

class Database {
  public:
    explicit Database(const fs::path& file) {
        sqlite3* handle = nullptr;
        // SQLite may hand back a handle even when opening fails, and that one must be closed too,
        // so it gets its owner at once.
        sqlite3_open(file.c_str(), &handle);
        _handle.reset(handle);
    }
    void Run(const std::string& sql) {
        if (sqlite3_exec(_handle.get(), sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK)
            throw std::runtime_error(sqlite3_errmsg(_handle.get()));
    }

  private:
    struct Closer {
        void operator()(sqlite3* handle) const { sqlite3_close(handle); }
    };
    std::unique_ptr<sqlite3, Closer> _handle;
};

// Makes an SQL literal by doubling single quotes: it's becomes 'it''s'. The text must hold no zero
// byte, as the statement is passed on as a C string; dumped JSON has such characters escaped.
std::string Quoted(const std::string& text) {
    std::string quoted = "'";
    for (char letter : text) quoted += letter == '\'' ? std::string("''") : std::string(1, letter);
    return quoted + "'";
}

}  // namespace

std::string Spoiler::Spoil() {
    // Of ten numbers one is for the store, two each for packs, documents and values, and three for
    // settings.
    switch (_random.Range(0, 10)) {
        case 0:
            return SpoilStore();
        case 1:
        case 2:
            return SpoilPack();
        case 3:
        case 4:
            return SpoilDocument();
        case 5:
        case 6:
        case 7:
            return SpoilSetting();
        default:
            return SpoilValue();
    }
}

std::string Spoiler::SpoilValue() {
    // The rows are read from the file itself before the preferences open it. Only pairs of a text
    // key and a value are of use here.
    auto rows = engine::SalvageRows(_folder / "preferences.db");
    std::erase_if(rows, [](const auto& row) {
        return row.values.size() != 2 || !std::holds_alternative<std::string>(row.values[0]);
    });
    if (rows.empty()) return "no value is left";
    auto& values = _random.Pick(rows).values;
    const std::string key = std::get<std::string>(values[0]);
    auto* text = std::get_if<std::string>(&values[1]);
    std::string what;
    _mostLosses = 1;
    engine::Preferences::Open(_folder / "preferences.db");
    // Text that is valid JSON is mostly changed inside, so that it still parses. One time in six
    // it is handled like any other text and damaged as a whole.
    if (text && Json::accept(*text) && _random.Range(0, 6) != 0) {
        what = SpoilJson(*text, _random, &_mostLosses);
        SetString(key, *text);
    } else if (text) {
        // A whole text may have held any number of things, so no limit is set on the losses.
        _mostLosses = Any;
        const int kind = _random.Range(0, 4);
        if (kind == 0) text->resize(text->size() / 2);
        // Flips one bit, which turns '1' into '5' or 'a' into 'e': the text keeps its length and
        // may even still parse.
        if (kind == 1 && !text->empty()) (*text)[size_t(_random.Range(0, int(text->size())))] ^= 4;
        if (kind == 2) *text = "[{\"";
        what = kind == 3 ? "7" : Short(*text);
        // The last kind stores an integer under a key that held text.
        kind == 3 ? SetInt(key, 7) : SetString(key, *text);
    } else {
        const double number = OddNumber(_random);
        what = fmt::format("{}", number);
        // One floating-point value in five becomes NaN. Integers are clamped to 32 bits before the
        // cast, which would be undefined outside that range: 1e30 is saved as 2147483647.
        if (std::holds_alternative<double>(values[1]))
            SetFloat(key, _random.Range(0, 5) == 0 ? NAN : float(number));
        else
            SetInt(key, int(std::clamp(number, -2147483648.0, 2147483647.0)));
    }
    engine::Preferences::Close();
    return fmt::format("value {}: {}", key, what);
}

std::string Spoiler::SpoilStore() {
    // One damaged page can hold many values, so any number may be lost.
    _mostLosses = Any;
    return "store: " + SpoilBytes(_folder / "preferences.db");
}

std::string Spoiler::SpoilBytes(const fs::path& file) {
    constexpr size_t Page = 4096;
    std::string bytes = ReadText(file);
    if (bytes.empty()) return "nothing is left";
    // The start of the page that holds the chosen byte: byte 10000 lies in the page that begins at
    // 8192, which is reported as page 3.
    const size_t at = size_t(_random.Range(0, int(bytes.size()))), page = at / Page * Page;
    std::string what;
    switch (_random.Range(0, 4)) {
        case 0:
            what = fmt::format("page {} is empty", page / Page + 1);
            // The last page may be shorter than the others.
            std::fill_n(bytes.begin() + long(page), std::min(Page, bytes.size() - page), '\0');
            break;
        case 1:
            what = fmt::format("ends after {} bytes", at);
            bytes.resize(at);
            break;
        case 2:
            what = fmt::format("a bit of byte {}", page + at % 100);
            // Aims at the first hundred bytes of a page, where SQLite keeps the page's header,
            // which an even choice over all bytes would seldom hit.
            bytes[std::min(page + at % 100, bytes.size() - 1)] ^= char(1 << _random.Range(0, 8));
            break;
        default:
            what = fmt::format("a bit of byte {}", at);
            bytes[at] ^= char(1 << _random.Range(0, 8));
    }
    WriteText(file, bytes);
    return what;
}

void Spoiler::Serve(const std::string& file, const std::string& text) const {
    const fs::path server = _folder / "server";
    // The folder's existence means that it has been filled. Later calls leave it as it is, so that
    // earlier damage stays.
    if (!fs::exists(server)) {
        // All other files are complete and undamaged.
        fs::create_directories(server);
        // Links save copying every pack. Documents are copied instead, because Serve writes over
        // them in place.
        for (const auto& pack : fs::directory_iterator(engine::GameLoop::ContentFolder() / "LevelBundles"))
            fs::create_symlink(pack.path(), server / pack.path().filename());
        for (const auto& [key, name] : Documents())
            fs::copy_file(DocumentFile(key), server / (name + ".json"));
        WriteText(server / "settings.json", "{}");
    }
    WriteText(server / file, text);
    const Json address{{"Address", server.string()}};
    // Written last, when the folder it points to is complete.
    WriteText(_folder / "platform.json", Json{{"Server", address}}.dump());
}

std::string Spoiler::Served(const std::string& file, const std::string& otherwise) const {
    const fs::path served = _folder / "server" / file;
    return fs::exists(served) ? ReadText(served) : otherwise;
}

void Spoiler::ServeSetting(const std::string& name, const std::string& text) const {
    // Settings that were served before are kept, and only the one of this name is replaced.
    Json settings = Json::parse(Served("settings.json", "{}"));
    settings[name] = Json::parse(text);
    Serve("settings.json", settings.dump());
}

std::string Spoiler::SpoilSetting() {
    std::vector<fs::path> files;
    for (const auto& file : fs::directory_iterator(engine::GameLoop::ContentFolder() / "config/settings"))
        files.push_back(file);
    // Sorted for the same reason as the documents: the pick must not depend on the folder's order.
    std::ranges::sort(files);
    const fs::path& file = _random.Pick(files);
    std::string name = file.stem(), text = ReadText(file);
    // The calendar is not served as it is: it is first turned into a plan of events for the
    // device's present time, and that plan is damaged and served under the other name.
    if (name == "UniqueEventsCalendar") {
        name = "UniqueEventsConfig";
        text = platform::PlanEvents(text, engine::Time::DeviceClock());
    }
    const std::string what = SpoilJson(text, _random);
    ServeSetting(name, text);
    return fmt::format("setting {}{}", name, what);
}

std::string Spoiler::SpoilDocument() {
    const auto documents = Documents();
    const auto& [key, name] = _random.Pick(documents);
    // Starts from the served copy if there is one, so that damage to the same document adds up.
    std::string text = Served(name + ".json", ReadText(DocumentFile(key)));
    const std::string what = SpoilJson(text, _random);
    Serve(name + ".json", text);
    return fmt::format("document {}{}", key, what);
}

std::string Spoiler::SpoilPack() {
    const fs::path content = engine::GameLoop::ContentFolder();
    // The game must take this document from the server, which has only the damaged one.
    Json catalogue =
        Json::parse(Served("levels_configuration.json", ReadText(DocumentFile("LevelsConfiguration"))));
    // An earlier damage may have replaced the list or one of its entries by something else, hence
    // both checks.
    if (catalogue["LevelInfos"].is_array())
        for (auto& info : catalogue["LevelInfos"])
            if (info.is_object()) info["Location"] = 1;
    // This must come before the pack is touched, as the first call fills the folder with the
    // links, one of which is removed below.
    Serve("levels_configuration.json", catalogue.dump());
    const std::string name = _random.Pick(_books) + ".bundle";
    const fs::path pack = _folder / "server" / name;
    // Never into the shipped one, to which the server's name for it leads.
    fs::remove(pack);
    fs::copy_file(content / "LevelBundles" / name, pack);
    return fmt::format("pack {}: {}", name,
                       _random.Range(0, 3) == 0 ? SpoilBytes(pack) : SpoilPackContent(pack));
}

std::string Spoiler::SpoilPackContent(const fs::path& pack) {
    // Changes the pack through SQL, so the file stays a sound database and only its content is
    // odd. Half of the time that is the level's JSON, otherwise a column of some pictures.
    Database database(pack);
    if (_random.Range(0, 2) == 0) {
        std::string text;
        // The salvaged rows do not tell their table, so the right one is known by its two values
        // and its name. Without such a row the text stays empty and parsing it throws.
        for (const auto& row : engine::SalvageRows(pack))
            if (row.values.size() == 2 && row.values[0] == engine::StoredValue("LevelData.json"))
                text = std::get<std::string>(row.values[1]);
        const std::string what = SpoilJson(text, _random);
        database.Run(
            fmt::format("UPDATE files SET content = {} WHERE name = 'LevelData.json'", Quoted(text)));
        return "LevelData.json" + what;
    }
    static const std::vector<const char*> columns = {
        "page", "x", "y", "width", "height", "pivot_x", "pivot_y", "name", "pixels_per_unit", "outline"};
    const std::string column = _random.Pick(columns);
    // An outline becomes 0 to 64 zero bytes in steps of 8. A name is joined with the id, so that
    // the pictures still have different names, such as x107.
    const std::string value = column == "outline" ? fmt::format("zeroblob({})", _random.Range(0, 9) * 8)
                              : column == "name"  ? "'x' || id"
                                                  : fmt::format("{}", OddNumber(_random));
    // Picks 1 to 99 and changes about every hundredth picture: 7 stands for the ids 7, 107, 207
    // and so on.
    const int picture = _random.Range(1, 100);
    database.Run(fmt::format("UPDATE sprites SET {} = {} WHERE id % 100 = {}", column, value, picture));
    return fmt::format("{} = {} of picture {}", column, value, picture);
}

}  // namespace test
