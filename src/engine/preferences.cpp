#include "engine/preferences.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

#include <cerrno>
#include <limits>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

#include "engine/absence.h"
#include "engine/log.h"
#include "engine/row_salvage.h"
#include "engine/watched_reads.h"

namespace engine::Preferences {

namespace fs = std::filesystem;

namespace {

struct Entry {
    std::variant<std::monostate, int, float, std::string> value;  ///< Nothing: deleted.
    bool changed = false;
    bool operator==(const Entry& other) const { return value == other.value; }
};

struct KeyHash {
    using is_transparent = void;
    size_t operator()(std::string_view key) const { return std::hash<std::string_view>()(key); }
};

using Entries = std::unordered_map<std::string, Entry, KeyHash, std::equal_to<>>;

Entries entries;
// Pointers into the map are safe: its elements never move and are only removed all together.
std::vector<Entries::value_type*> changes;
bool emptied = false;  // The file still holds the entries that DeleteAll took from memory.

std::filesystem::path path;
sqlite3* database = nullptr;
sqlite3_stmt* store = nullptr;
sqlite3_stmt* remove = nullptr;
/// What the file held at the start, when it couldn't be written. Otherwise all of it is in memory.
std::optional<Entries> foundAtStart;
bool isPutAside = false;  // The damaged file is kept already. What breaks after it is wholly in memory.

constexpr double Always = -std::numeric_limits<double>::infinity(), Never = -Always;
/// Since when nothing can be stored, and when that was tried last, in seconds since start.
double failsSince = Always, triedAt = 0;

bool IsDamage(int code) {
    return code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
}

int Execute(const char* sql) {
    return sqlite3_exec(database, sql, nullptr, nullptr, nullptr) & 0xff;
}

int Prepare(const char* sql, sqlite3_stmt*& statement) {
    return sqlite3_prepare_v2(database, sql, -1, &statement, nullptr) & 0xff;
}

void CloseFile() {
    sqlite3_finalize(std::exchange(store, nullptr));
    sqlite3_finalize(std::exchange(remove, nullptr));
    sqlite3_close(std::exchange(database, nullptr));
}

int ReadAll() {
    sqlite3_stmt* rows = nullptr;
    int code = Prepare("SELECT key, value FROM preferences", rows);
    while (code == SQLITE_OK && (code = sqlite3_step(rows) & 0xff) == SQLITE_ROW) {
        code = SQLITE_OK;
        auto text = [&](int column) {
            auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(rows, column));
            return bytes ? std::string(bytes, size_t(sqlite3_column_bytes(rows, column))) : std::string();
        };
        Entry entry;
        switch (sqlite3_column_type(rows, 1)) {
            case SQLITE_INTEGER:
                entry.value = sqlite3_column_int(rows, 1);
                break;
            case SQLITE_FLOAT:
                entry.value = float(sqlite3_column_double(rows, 1));
                break;
            case SQLITE_NULL:
                continue;
            default:
                entry.value = text(1);
        }
        entries.insert_or_assign(text(0), std::move(entry));
    }
    sqlite3_finalize(rows);
    return code == SQLITE_DONE ? SQLITE_OK : code;
}

/// A damaged file may still open but have fewer rows than before.
int Check() {
    sqlite3_stmt* problems = nullptr;
    int code = Prepare("PRAGMA integrity_check(1)", problems);
    if (code == SQLITE_OK && (code = sqlite3_step(problems) & 0xff) == SQLITE_ROW) {
        auto* answer = reinterpret_cast<const char*>(sqlite3_column_text(problems, 0));
        code = answer && std::string_view(answer) == "ok" ? SQLITE_OK : SQLITE_CORRUPT;
    }
    sqlite3_finalize(problems);
    return code;
}

/// Reads the rows that the damage has left.
void Salvage() {
    entries.clear();
    std::unordered_map<std::string, int64_t> newest;
    for (auto& [number, values] : SalvageRows(path)) {
        auto* key = values.size() == 2 ? std::get_if<std::string>(&values[0]) : nullptr;
        if (!key) continue;
        Entry entry;
        if (auto* whole = std::get_if<int64_t>(&values[1])) entry.value = int(*whole);
        if (auto* real = std::get_if<double>(&values[1])) entry.value = float(*real);
        if (auto* text = std::get_if<std::string>(&values[1])) entry.value = std::move(*text);
        const auto [known, isNew] = newest.try_emplace(*key, number);
        if (!isNew && known->second > number) continue;
        known->second = number;
        entries.insert_or_assign(*key, std::move(entry));
    }
}

/// After a power cut the file can be empty beside a full log. SQLite would delete that log.
bool HasLostItsFile() {
    std::error_code error;
    const bool isEmpty = !fs::exists(path, error) || fs::file_size(path, error) == 0;
    const auto log = fs::file_size(path.string() + "-wal", error);
    return isEmpty && !error && log > 0;
}

/// On some network disks no file can be locked, and SQLite takes each for one that is in use.
bool CanBeLocked(const fs::path& file) {
    const int opened = open(file.c_str(), O_RDWR | O_CLOEXEC);
    if (opened < 0) return true;
    struct flock lock {};
    lock.l_type = F_WRLCK;
    const bool isKnown = fcntl(opened, F_SETLK, &lock) == 0 || errno == EAGAIN || errno == EACCES;
    close(opened);
    return isKnown;
}

int OpenFile(const fs::path& file = path, const char* locking = nullptr) {
    constexpr const char* Beginning[] = {
        // One game alone uses the file. Else the log's index would lie in a mapped file, and a full disk
        // could end the game with it.
        "PRAGMA locking_mode=EXCLUSIVE",
        // With a write-ahead log a commit appends to one file and waits for no disk.
        "PRAGMA journal_mode=WAL",
        "PRAGMA synchronous=NORMAL",
        "CREATE TABLE IF NOT EXISTS preferences(key TEXT PRIMARY KEY, value)",
    };
    int code =
        sqlite3_open_v2(file.c_str(), &database, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, locking) & 0xff;
    if (code == SQLITE_OK) sqlite3_busy_timeout(database, 200);
    for (const char* sql : Beginning)
        if (code == SQLITE_OK) code = Execute(sql);
    if (code == SQLITE_OK)
        code = Prepare("INSERT OR REPLACE INTO preferences(key, value) VALUES(?, ?)", store);
    if (code == SQLITE_OK) code = Prepare("DELETE FROM preferences WHERE key = ?", remove);
    // Such a file can't be locked either, which looks like a broken disk.
    if (sqlite3_db_readonly(database, "main") == 1) code = SQLITE_READONLY;
    if (code == SQLITE_OK) return code;
    CloseFile();
    return !locking && !CanBeLocked(file) ? OpenFile(file, "unix-none") : code;
}

/// Reads what can be read. All is well only if the file can be written, too.
int Read() {
    int code = SQLITE_CORRUPT;
    if (!HasLostItsFile()) code = OpenFile();
    if (code == SQLITE_OK) code = ReadAll();
    if (code == SQLITE_OK) code = Check();
    if (code != SQLITE_OK) Salvage();
    return code;
}

void MarkChanged(Entries::value_type& item) {
    if (std::exchange(item.second.changed, true)) return;
    changes.push_back(&item);
}

template <class T>
void Set(std::string_view key, T value) {
    auto found = entries.find(key);
    if (found == entries.end()) found = entries.try_emplace(std::string(key)).first;
    auto* old = std::get_if<T>(&found->second.value);
    if (old && *old == value) return;
    found->second.value = std::move(value);
    MarkChanged(*found);
}

template <class T>
const T* Get(std::string_view key) {
    auto found = entries.find(key);
    auto* value = found == entries.end() ? nullptr : std::get_if<T>(&found->second.value);
    if (value) detail::NoteRead(key);
    return value;
}

int Write(const std::string& key, const Entry& entry) {
    sqlite3_stmt* statement = std::holds_alternative<std::monostate>(entry.value) ? remove : store;
    sqlite3_bind_text(statement, 1, key.data(), int(key.size()), SQLITE_STATIC);
    if (auto* number = std::get_if<int>(&entry.value)) sqlite3_bind_int(statement, 2, *number);
    if (auto* number = std::get_if<float>(&entry.value)) sqlite3_bind_double(statement, 2, *number);
    if (auto* text = std::get_if<std::string>(&entry.value))
        sqlite3_bind_text(statement, 2, text->data(), int(text->size()), SQLITE_STATIC);
    int code = sqlite3_step(statement) & 0xff;
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    return code == SQLITE_DONE ? SQLITE_OK : code;
}

int WriteChanges() {
    int code = Execute("BEGIN IMMEDIATE");
    if (code != SQLITE_OK) return code;
    if (emptied) code = Execute("DELETE FROM preferences");
    for (auto* item : changes)
        if (code == SQLITE_OK) code = Write(item->first, item->second);
    if (code == SQLITE_OK) code = Execute("COMMIT");
    if (code != SQLITE_OK) Execute("ROLLBACK");
    return code;
}

/// Copies the log into the file. That waits for the disk, first for the log and then for the file.
int CopyLog(int mode) {
    return sqlite3_wal_checkpoint_v2(database, nullptr, mode, nullptr, nullptr) & 0xff;
}

void MarkStored() {
    for (auto* item : changes) item->second.changed = false;
    changes.clear();
    emptied = false;
}

/// Puts a store that was written anew, and wholly, in the damaged one's place. A game that is killed in the
/// middle does the rest at its next start. The old log goes first, or it would be merged into the new file.
bool PutInPlace() {
    const fs::path whole = path.string() + ".whole";
    std::error_code error;
    if (!fs::exists(whole, error)) return true;
    for (const char* companion : {"-wal", "-shm"}) fs::remove(path.string() + companion, error);
    fs::rename(whole, path, error);
    return !error;
}

/// Keeps the damaged file under another name for later study.
bool PutAside() {
    if (isPutAside) return true;
    std::error_code error;
    std::string aside;
    for (int number = 1; number == 1 || fs::exists(aside, error) || fs::exists(aside + "-wal", error);
         ++number)
        aside = fmt::format("{}.damaged-{}", path.string(), number);
    for (const char* companion : {"", "-wal"}) {
        const fs::path file = path.string() + companion;
        if (!fs::exists(file, error)) continue;
        fs::create_hard_link(file, aside + companion, error);
        if (!error || fs::copy_file(file, aside + companion, error)) continue;
        // Half a copy would only take room.
        for (const char* part : {"", "-wal"}) fs::remove(aside + part, error);
        return false;
    }
    log::Warning("preferences: {} is damaged, kept as {}; {} values could be read", path.string(), aside,
                 entries.size());
    return isPutAside = true;
}

/// Writes everything from memory into a new file. A game that is killed meanwhile finds that or the damaged
/// one.
int WriteAnew() {
    CloseFile();
    if (!PutAside()) return SQLITE_READONLY;
    std::error_code error;
    const fs::path mended = path.string() + ".mended";
    for (const char* companion : {"", "-wal", "-shm"}) fs::remove(mended.string() + companion, error);
    int code = OpenFile(mended);
    for (auto& item : entries) MarkChanged(item);
    if (code == SQLITE_OK) code = WriteChanges();
    // There may be room for the log alone, and closing the file wouldn't tell.
    if (code == SQLITE_OK) code = CopyLog(SQLITE_CHECKPOINT_TRUNCATE);
    CloseFile();
    if (code != SQLITE_OK) return code;
    fs::rename(mended, path.string() + ".whole", error);
    if (error || !PutInPlace()) return SQLITE_IOERR;
    MarkStored();
    return OpenFile();
}

/// Makes the store writable after Read has given this answer.
int Mend(int code) {
    // An error comes from a table of another shape; one bad bit is enough for a file to call itself
    // read-only.
    if (IsDamage(code) || code == SQLITE_ERROR || code == SQLITE_READONLY) code = WriteAnew();
    if (code != SQLITE_OK) CloseFile();
    return code;
}

/// A full disk may have room again. A file that holds anything else than at the start is left alone: it may
/// be the whole game of a player who was taken for a new one.
int OpenAgain() {
    if (!foundAtStart) return WriteAnew();
    Entries now;
    std::swap(entries, now);
    int code = Read();
    std::swap(entries, now);
    if (now != *foundAtStart) {
        CloseFile();
        return SQLITE_CANTOPEN;
    }
    code = Mend(code);
    if (code == SQLITE_OK) foundAtStart.reset();
    return code;
}

}  // namespace

void Open(const std::filesystem::path& file) {
    Close();
    path = file;
    std::error_code error;
    if (path.has_parent_path()) fs::create_directories(path.parent_path(), error);
    PutInPlace();
    const int code = Mend(Read());
    if (code == SQLITE_OK) {
        failsSince = Never;
        return;
    }
    log::Error("preferences: can't open {}: {}; nothing is stored", path.string(), sqlite3_errstr(code));
    foundAtStart = entries;
}

void Close() {
    Flush();
    CloseFile();
    entries.clear();
    changes.clear();
    emptied = isPutAside = false;
    foundAtStart.reset();
    path.clear();
    failsSince = Always;
}

int GetInt(std::string_view key, int fallback) {
    auto* value = Get<int>(key);
    return value ? *value : fallback;
}

float GetFloat(std::string_view key, float fallback) {
    auto* value = Get<float>(key);
    return value ? *value : fallback;
}

std::string GetString(std::string_view key, std::string_view fallback) {
    auto* value = Get<std::string>(key);
    return value ? *value : std::string(fallback);
}

void SetInt(std::string_view key, int value) {
    Set(key, value);
}
void SetFloat(std::string_view key, float value) {
    Set(key, value);
}
void SetString(std::string_view key, std::string_view value) {
    Set(key, std::string(value));
}

bool Has(std::string_view key) {
    auto found = entries.find(key);
    return found != entries.end() && !std::holds_alternative<std::monostate>(found->second.value);
}

void Delete(std::string_view key) {
    auto found = entries.find(key);
    if (found == entries.end() || std::holds_alternative<std::monostate>(found->second.value)) return;
    found->second.value = std::monostate();
    MarkChanged(*found);
}

void Swap(std::string_view key, std::string_view otherKey) {
    auto& first = *entries.try_emplace(std::string(key)).first;
    auto& second = *entries.try_emplace(std::string(otherKey)).first;
    std::swap(first.second.value, second.second.value);
    MarkChanged(first);
    MarkChanged(second);
}

void DeleteAll() {
    entries.clear();
    changes.clear();
    emptied = true;
}

void Flush() {
    if (path.empty() || (changes.empty() && !emptied)) return;
    triedAt = Time::SinceStart();
    int code = database ? SQLITE_OK : OpenAgain();
    if (code == SQLITE_OK) code = WriteChanges();
    // Everything is in memory, so a file that breaks while the game runs costs nothing.
    if (database && IsDamage(code)) code = WriteAnew();
    if (code == SQLITE_OK) {
        failsSince = Never;
        return MarkStored();
    }
    if (failsSince != Never) return;
    failsSince = triedAt;
    log::Error("preferences: can't write: {}", sqlite3_errstr(code));
}

void RunFrame() {
    if (changes.empty() && !emptied) return;
    // To open the file again means to read all of it.
    const double pause = database ? 1 : 10;
    if (failsSince == Never || Time::SinceStart() - triedAt >= pause) Flush();
}

bool IsStoring() {
    constexpr double Patience = 10;
    return Time::SinceStart() - failsSince < Patience;
}

bool Sync() {
    Flush();
    if (!database || failsSince != Never) return false;
    return CopyLog(SQLITE_CHECKPOINT_PASSIVE) == SQLITE_OK;
}

}  // namespace engine::Preferences
