/*
 * Exercises a store of keyed values that has to survive restarts, damaged files, full or read-only
 * disks and sudden kills. The store is reached through static functions and has one file open at a
 * time, so opening again stands for a restart of the game. The basic fixture gives each test its
 * own folder, and a derived one fills a store and remembers both the expected values and the bytes
 * of the file, which tests then spoil. Tests that need a kill fork a child process and open what
 * it left behind.
 */
#include "engine/preferences.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <fstream>
#include <limits>
#include <map>
#include <random>

#include "engine/log.h"
#include "engine/time.h"
#include "engine/watched_reads.h"
#include "support/full_disk.h"
#include "support/read_only.h"
#include "support/temporary_folder.h"

using namespace engine;

namespace {
int waitsForDisk = 0;
}
/// Replaces the system's function, so that the tests notice every wait for the disk.
extern "C" int fdatasync(int file) {
    ++waitsForDisk;
    // Still reaches the disk, but through another function, as calling fdatasync here would
    // recurse without end.
    return fsync(file);
}

namespace {

class PreferencesTest : public testing::Test {
  protected:
    // The body runs before the members are destroyed, so the store is closed before its folder
    // goes.
    ~PreferencesTest() override { Preferences::Close(); }
    // There is no Close before it, so opening has to finish the session before, including changes
    // that were never flushed.
    void Reopen() { Preferences::Open(file); }

    test::TemporaryFolder folder;
    // Initialized from the folder, which therefore has to be declared first.
    std::filesystem::path file = folder.Path() / "saves" / "preferences.db";
};

TEST_F(PreferencesTest, EveryKindSurvivesARestart) {
    Reopen();
    // The length is given because the text would otherwise end at the zero byte inside it. The 45
    // bytes also take in the literal's closing zero, so zeros are tested in the middle and at the
    // end.
    const std::string text("sticker \"9\"; DROP TABLE preferences; \xc3\xa9\0tail", 45);
    Preferences::SetInt("int", std::numeric_limits<int>::min());
    Preferences::SetFloat("float", 0.1f);
    // A float without a fraction must still come back as a float.
    Preferences::SetFloat("whole", 3);
    Preferences::SetString("text", text);
    Preferences::SetString("", "no key");
    Preferences::SetInt("gone", 1);
    Preferences::Flush();
    // The value was flushed just before, so the deletion itself has to be stored; dropping a
    // waiting change would not be enough.
    Preferences::Delete("gone");
    EXPECT_FALSE(Preferences::Has("gone"));
    Reopen();

    EXPECT_EQ(Preferences::GetInt("int"), std::numeric_limits<int>::min());
    EXPECT_EQ(Preferences::GetFloat("float"), 0.1f);
    EXPECT_EQ(Preferences::GetFloat("whole"), 3);
    EXPECT_EQ(Preferences::GetString("text"), text);
    EXPECT_EQ(Preferences::GetString(""), "no key");
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_EQ(Preferences::GetInt("gone", 7), 7);
    EXPECT_EQ(Preferences::GetInt("text", 7), 7) << "a value of another kind is no value";

    Preferences::SetInt("before", 1);
    // The order counts: this wipes the stored values and the change still waiting, but not the one
    // made after it.
    Preferences::DeleteAll();
    Preferences::SetInt("after", 2);
    Reopen();
    EXPECT_FALSE(Preferences::Has("before") || Preferences::Has("int"));
    EXPECT_EQ(Preferences::GetInt("after"), 2);
}

TEST_F(PreferencesTest, ADamagedFileIsPutAsideAndAFreshOneBegun) {
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file) << "this was never a database, though it is long enough to look at";
    Reopen();
    EXPECT_FALSE(Preferences::Has("a"));
    Preferences::SetInt("a", 1);
    // The first opening replaced the damaged file; this one shows that the replacement really
    // keeps values.
    Reopen();
    EXPECT_EQ(Preferences::GetInt("a"), 1);
    EXPECT_TRUE(std::filesystem::exists(file.string() + ".damaged-1"));
}

TEST_F(PreferencesTest, AFileThatBreaksDuringTheGameIsWrittenAnew) {
    for (const bool isDiskFull : {false, true}) {
        SCOPED_TRACE(isDiskFull);
        Reopen();
        for (int i = 0; i < 500; ++i)
            Preferences::SetString("key" + std::to_string(i), std::string(100, 'x'));
        Reopen();
        // Opening for both reading and writing keeps the rest of the file, so just the first 20000
        // bytes are spoiled. The temporary stream closes at the end of the statement, so the
        // damage is in place before the next change.
        std::fstream(file, std::ios::in | std::ios::out | std::ios::binary) << std::string(20000, '!');
        for (int i = 0; i < 500; ++i) Preferences::SetInt("key" + std::to_string(i), i);
        Preferences::SetInt("new", isDiskFull);
        if (isDiskFull) {
            const test::FullDisk full;
            // Repeated failures must not put the same damaged file aside again and again. Two
            // rounds may leave two such copies, hence the check for a third below.
            for (int tries = 0; tries < 3; ++tries) EXPECT_FALSE(Preferences::Sync());
        }
        Reopen();
        // The first round stores 0, so the default of -1 tells a lost value from a stored one.
        EXPECT_EQ(Preferences::GetInt("new", -1), isDiskFull);
        EXPECT_EQ(Preferences::GetInt("key499"), 499);
        EXPECT_FALSE(std::filesystem::exists(file.string() + ".damaged-3")) << "one for each time";
    }
}

TEST_F(PreferencesTest, ADiskThatFillsUpIsUsedAgainOnceItHasRoom) {
    Reopen();
    {
        const test::FullDisk full;
        Preferences::SetInt("gems", 1);
        Preferences::RunFrame();
        EXPECT_FALSE(Preferences::Sync());
        EXPECT_TRUE(Preferences::IsStoring()) << "one failure may pass";
        // Failures that go on for more than a moment count: after 11 seconds the next failed try
        // turns IsStoring off.
        Time::Advance(11);
        Preferences::RunFrame();
        EXPECT_FALSE(Preferences::IsStoring());
    }
    Time::Advance(1);
    Preferences::RunFrame();
    EXPECT_TRUE(Preferences::IsStoring());
    // With the disk full again, reopening can't write the value late, so it must have been stored
    // by the frame above.
    const test::FullDisk fullAgain;
    Reopen();
    EXPECT_EQ(Preferences::GetInt("gems"), 1) << "it was stored before the end";
}

/// Some disks write each change to another place. When they are full, a change in mapped memory ends the
/// game.
TEST_F(PreferencesTest, NoFileThatIsWrittenIsMapped) {
    Reopen();
    Preferences::WatchReads(folder.Path() / "starting");
    Preferences::SetInt("gems", 1);
    Preferences::Flush();
    std::ifstream file("/proc/self/maps");
    const std::string maps(std::istreambuf_iterator<char>(file), {});
    // Finding the test program itself proves that the list of mappings was really read, so the
    // next check can't pass on an empty text.
    EXPECT_NE(maps.find("engine_tests"), maps.npos);
    // Looks for the folder and not for one file, which covers the store, its log and the file of
    // watched reads.
    EXPECT_EQ(maps.find(folder.Path()), maps.npos);
    Preferences::StopWatchingReads();
}

TEST_F(PreferencesTest, AnUnreadableFileIsNeverOverwritten) {
    std::filesystem::create_directories(file);  // A folder in its place can't be opened.
    // The counter runs on from test to test, so only the difference is compared.
    int errors = log::ErrorCount();
    Reopen();
    EXPECT_EQ(log::ErrorCount(), errors + 1);
    Preferences::SetInt("a", 1);
    Preferences::Flush();
    EXPECT_EQ(Preferences::GetInt("a"), 1) << "the game goes on without its file";
    EXPECT_TRUE(std::filesystem::is_directory(file));
}

/// A store that somebody has used for a while.
class DamagedPreferences : public PreferencesTest {
  protected:
    DamagedPreferences() {
        Reopen();
        // The fixed seed builds the same store in every run, so a failure can be repeated.
        std::minstd_rand random(3);
        for (int i = 0; i < 3000; ++i) {
            const std::string key = "key" + std::to_string(random() % 400);
            values[key] = std::string(50 + random() % 150, char('a' + random() % 26));
            Preferences::SetString(key, values[key]);
            if (i % 10 == 0) Preferences::Delete(std::exchange(gone, key)), values.erase(gone);
            // Writes the changes in batches of ten, at 5, 15, 25 and so on.
            if (i % 10 == 5) Preferences::Flush();
        }
        // At 30000 bytes this is longer than seven pages of 4096, so it can't fit on one.
        values["long"] = std::string(30000, 'l');
        Preferences::SetString("long", values["long"]);
        Preferences::SetInt("number", -70000);
        Preferences::SetFloat("fraction", 0.1f);
        // Closing comes before reading, since only the main file is kept in sound and it has to
        // hold everything without a log.
        Preferences::Close();
        std::ifstream stream(file, std::ios::binary);
        sound = {std::istreambuf_iterator<char>(stream), {}};
    }
    /// The number of lost bytes. The longest text, which lies on many pages, counts as one.
    size_t Lost(const std::string& content) {
        // Clears leftovers of the call before, so that no old log is applied to the new content
        // and any damaged copy found later belongs to the latest call.
        for (const auto& old : std::filesystem::directory_iterator(file.parent_path()))
            std::filesystem::remove(old);
        std::ofstream(file, std::ios::binary) << content;
        Reopen();
        size_t lost = 0;
        for (const auto& [key, value] : values)
            if (Preferences::GetString(key) != value) lost += key == "long" ? 1 : key.size() + value.size();
        EXPECT_TRUE(Preferences::IsStoring());
        // Whatever was lost, the store must take new values and keep them over a restart.
        Preferences::SetInt("new", 1);
        Reopen();
        EXPECT_EQ(Preferences::GetInt("new"), 1);
        return lost;
    }

    /// The files of a game that was killed, with its last changes in the log.
    void LeaveLog(const test::TemporaryFolder& left) {
        Reopen();
        Preferences::SetString("last", "words");
        Preferences::Delete("key1");
        Preferences::Flush();
        // The files are copied while the store is still open. After Close the last changes would
        // no longer be found just in the log.
        for (const auto& part : std::filesystem::directory_iterator(file.parent_path()))
            std::filesystem::copy(part, left.Path());
        Preferences::Close();
    }

    static constexpr size_t Page = 4096;
    std::map<std::string, std::string> values;
    std::string gone, sound;
};

TEST_F(DamagedPreferences, ABadPageCostsWhatStoodOnIt) {
    // An undamaged file must lose nothing, or the losses measured below would not come from the
    // damage.
    ASSERT_EQ(Lost(sound), 0u);
    EXPECT_FALSE(std::filesystem::exists(file.string() + ".damaged-1"));
    for (size_t at = 0; at < sound.size(); at += Page) {
        std::string zeroed = sound;
        std::fill_n(zeroed.begin() + long(at), Page, '\0');
        EXPECT_LE(Lost(zeroed), Page) << at / Page;
    }
    EXPECT_LE(Lost(sound.substr(0, sound.size() - Page)), Page);
    // 5000 bytes are one page of 4096 and 904 bytes of the next, so two pages may be lost.
    EXPECT_LE(Lost(sound.substr(0, sound.size() - 5000)), 2 * Page);
    EXPECT_TRUE(std::filesystem::exists(file.string() + ".damaged-1"));
}

TEST_F(DamagedPreferences, ABadBitCostsAPageAtMost) {
    std::minstd_rand random(5);
    for (int i = 0; i < 600; ++i) {
        // Most places that matter are at the start of the file and of each page.
        size_t at = random() % sound.size();
        // Two hundred rounds come here, so each of the first 100 bytes of the file is hit twice.
        if (i % 3 == 0) at = i / 3 % 100;
        // Moves the place to one of the first 16 bytes of its page. With 10000 and a random 5,
        // 10000 % 4096 is 1808, and 10000 - (1808 - 5) gives 8197, which is 5 past the page at
        // 8192. Unsigned wrapping keeps this right when the random number is the larger one.
        if (i % 3 == 1) at -= at % Page - random() % 16;
        std::string changed = sound;
        // The shift binds tighter than the exclusive or, so exactly one of the eight bits flips.
        changed[at] = char(changed[at] ^ 1 << random() % 8);
        EXPECT_LE(Lost(changed), Page) << at;
    }
}

TEST_F(DamagedPreferences, WhatCannotBeWrittenIsStillRead) {
    const test::TemporaryFolder left;
    LeaveLog(left);
    // Declared after the folder, so it is undone before the folder is destroyed. With nothing
    // writable, the log can't be folded into the file and has to be read where it is.
    const test::ReadOnly mounted(left.Path());
    const int errors = log::ErrorCount();
    Preferences::Open(left.Path() / "preferences.db");
    EXPECT_EQ(log::ErrorCount(), errors + 1);
    EXPECT_FALSE(Preferences::IsStoring());
    EXPECT_FALSE(Preferences::Has("key1"));
    values.erase("key1");
    for (const auto& [key, value] : values) EXPECT_EQ(Preferences::GetString(key), value);
    EXPECT_EQ(Preferences::GetString("last"), "words");
    EXPECT_EQ(Preferences::GetInt("number"), -70000);
    EXPECT_EQ(Preferences::GetFloat("fraction"), 0.1f);
    // Changes are still accepted, but last only as long as this session.
    Preferences::SetInt("number", 2);
    Preferences::Flush();
    EXPECT_EQ(Preferences::GetInt("number"), 2);
}

TEST_F(DamagedPreferences, AReadOnlyFileInAnOrdinaryFolderIsWrittenAnew) {
    std::ofstream(file, std::ios::binary) << sound;
    {
        // Only the file is read-only, so a new one can still take its place in the folder.
        const test::ReadOnly restored(file);
        Reopen();
        Preferences::SetInt("number", 2);
        EXPECT_TRUE(Preferences::Sync());
    }
    Reopen();
    EXPECT_EQ(Preferences::GetInt("number"), 2);
    EXPECT_EQ(Preferences::GetString("long"), values["long"]);
}

TEST_F(DamagedPreferences, WhatWasOnlyReadIsWrittenOnceThereIsRoom) {
    // The first round has a sound store that can be read but not written, the second has not even
    // a folder.
    for (const bool isNew : {false, true}) {
        SCOPED_TRACE(isNew);
        if (isNew) std::filesystem::remove_all(file.parent_path());
        {
            const test::FullDisk full;
            Reopen();
            EXPECT_EQ(Preferences::GetInt("number"), isNew ? 0 : -70000);
            Preferences::SetInt("number", 2);
            Preferences::Flush();
            Time::Advance(10);
            EXPECT_FALSE(Preferences::IsStoring());
        }
        Time::Advance(10);
        Preferences::RunFrame();
        EXPECT_TRUE(Preferences::IsStoring());
        // Nothing can be written from here on, so what is read next was stored by the frame above.
        // The long text shows that the old values were kept along with the change.
        const test::FullDisk fullAgain;
        Reopen();
        EXPECT_EQ(Preferences::GetInt("number"), 2);
        EXPECT_EQ(Preferences::GetString("long"), isNew ? "" : values["long"]);
    }
}

/// The disk with the saved game comes late, or could not be read at first.
TEST_F(DamagedPreferences, AGameThatWasNotReadIsNeverWrittenOver) {
    std::filesystem::remove(file);
    {
        const test::FullDisk full;
        Reopen();
        Preferences::SetInt("number", 2);
    }
    std::ofstream(file, std::ios::binary) << sound;
    // The saved game appeared after the session began without it. Writing now would replace values
    // nobody has read, so the sync has to fail and the 2 is given up at the next opening.
    EXPECT_FALSE(Preferences::Sync());
    EXPECT_EQ(Preferences::GetInt("number"), 2) << "the game goes on";
    Reopen();
    EXPECT_EQ(Preferences::GetInt("number"), -70000);
    EXPECT_EQ(Preferences::GetString("long"), values["long"]);
}

TEST_F(DamagedPreferences, AKillDuringTheRepairLosesNothing) {
    const test::TemporaryFolder left;
    LeaveLog(left);
    const auto store = left.Path() / "preferences.db";
    // One bad page, which the log doesn't hold.
    std::fstream(store, std::ios::in | std::ios::out | std::ios::binary).seekp(5 * Page)
        << std::string(Page, '!');
    std::minstd_rand random(11);
    for (int round = 0; round < 25; ++round) {
        const test::TemporaryFolder game;
        std::filesystem::copy(left.Path(), game.Path(), std::filesystem::copy_options::recursive);
        const auto copy = game.Path() / "preferences.db";
        // The store is closed at this point in every round, so the child doesn't inherit an open
        // one.
        const pid_t repair = fork();
        if (repair == 0) {
            Preferences::Open(copy);
            // Leaves without running destructors, which would otherwise clean up folders that
            // belong to the parent.
            _exit(0);
        }
        // Up to 20 milliseconds, so that the kill falls at different points of the repair or after
        // it. A child that has already ended stays until waitpid, so the kill can't hit another
        // process.
        usleep(random() % 20000);
        kill(repair, SIGKILL);
        waitpid(repair, nullptr, 0);
        Preferences::Open(copy);
        ASSERT_EQ(Preferences::GetString("last"), "words") << round;
        ASSERT_EQ(Preferences::GetString("long"), values["long"]) << round;
        Preferences::Close();
    }
}

/// A power cut can leave the store empty or short, though its log has reached the disk.
TEST_F(PreferencesTest, AnEmptyFileBesideAFullLogCostsNothing) {
    Reopen();
    for (int i = 0; i < 500; ++i) Preferences::SetString("key" + std::to_string(i), std::string(100, 'x'));
    Preferences::Flush();
    // Log and size are taken before Close, while the log still holds the flushed changes.
    std::ifstream stream(file.string() + "-wal", std::ios::binary);
    const std::string log(std::istreambuf_iterator<char>(stream), {});
    const auto size = std::filesystem::file_size(file);
    Preferences::Close();
    for (uintmax_t left : {uintmax_t(0), uintmax_t(50), uintmax_t(1000), size}) {
        SCOPED_TRACE(left);
        const test::TemporaryFolder game;
        const auto store = game.Path() / "preferences.db";
        std::filesystem::copy(file, store);
        std::filesystem::resize_file(store, left);
        std::ofstream(store.string() + "-wal", std::ios::binary) << log;
        // The first start recovers the values from the log, the second shows that the recovery
        // itself was stored.
        for (int start = 0; start < 2; ++start) {
            Preferences::Open(store);
            for (int i = 0; i < 500; ++i) ASSERT_TRUE(Preferences::Has("key" + std::to_string(i))) << i;
            EXPECT_TRUE(Preferences::IsStoring());
            Preferences::Close();
        }
        EXPECT_EQ(std::filesystem::exists(store.string() + ".damaged-1-wal"), left == 0);
    }
}

// The number of keys that get the same value in each batch, so that a batch stored in part would
// show as unequal values.
constexpr int Values = 12;

/// Writes batches of equal values until it is killed, and tells which batch was stored last.
[[noreturn]] void WriteUntilKilled(const std::filesystem::path& file, std::atomic<int>& stored) {
    Preferences::Open(file);
    // Goes on from the batch found in the file, so the numbers keep rising from one writer to the
    // next.
    for (int batch = Preferences::GetInt("value0") + 1;; ++batch) {
        for (int i = 0; i < Values; ++i) Preferences::SetInt("value" + std::to_string(i), batch);
        // Long enough that the log is folded into the file every hundred batches.
        Preferences::SetString("ballast", std::string(50000, char('a' + batch % 26)));
        Preferences::Flush();
        // Set only after the flush, so it never runs ahead of the file, though a kill between the
        // two lines leaves it one behind.
        stored = batch;
    }
}

TEST_F(PreferencesTest, OnlySyncWaitsForTheDisk) {
    EXPECT_FALSE(Preferences::Sync()) << "nothing is open";
    Reopen();
    ASSERT_TRUE(Preferences::Sync());
    Preferences::SetInt("gems", 1);
    Preferences::Flush();  // begins a new log, and that waits once
    waitsForDisk = 0;
    Preferences::SetInt("gems", 2);
    Preferences::Flush();
    // Flush hands the change over without waiting, and only Sync below pays for that.
    EXPECT_EQ(waitsForDisk, 0);
    EXPECT_TRUE(Preferences::Sync()) << "what was written before, too";
    EXPECT_GE(waitsForDisk, 2) << "the log and the file";
    Reopen();
    EXPECT_EQ(Preferences::GetInt("gems"), 2);
}

TEST_F(PreferencesTest, StaysWholeWhenKilledAtAnyMoment) {
    // Shared memory, because after the fork ordinary memory would be a separate copy and the
    // parent would never see the writer's progress.
    auto* memory =
        mmap(nullptr, sizeof(std::atomic<int>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    auto& stored = *new (memory) std::atomic<int>(0);
    std::minstd_rand random(7);
    for (int round = 0; round < 200; ++round) {
        pid_t writer = fork();
        ASSERT_GE(writer, 0);
        if (writer == 0) WriteUntilKilled(file, stored);
        // Wait for a number of batches instead of a time, so that the writer is also killed in the middle of
        // writing on a slow machine.
        for (int last = stored + random() % 6, tries = 0; stored < last && tries < 100000; ++tries)
            usleep(50);
        usleep(random() % 3000);
        kill(writer, SIGKILL);
        int status = 0;
        waitpid(writer, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status)) << "the writer ended by itself";

        Reopen();
        int batch = Preferences::GetInt("value0");
        ASSERT_GE(batch, stored) << "what was flushed is lost";
        // One more than was reported is fine: the writer was killed after its flush and before it
        // could tell.
        ASSERT_LE(batch, stored + 1);
        for (int i = 0; i < Values; ++i) ASSERT_EQ(Preferences::GetInt("value" + std::to_string(i)), batch);
        // Batch 0 means that no writer got as far as its first flush, so there is no ballast yet.
        auto ballast = batch ? std::string(50000, char('a' + batch % 26)) : "";
        ASSERT_TRUE(Preferences::GetString("ballast") == ballast);
        Preferences::Close();
        // The file may be one batch ahead of the shared number, and the next round must count from
        // what is really stored.
        stored = batch;
    }
    // The wait asks for 2.5 batches on average, which makes about 500 in 200 rounds.
    EXPECT_GT(stored, 400) << "hardly anything was written, so nothing was shown";
    EXPECT_FALSE(std::filesystem::exists(file.string() + ".damaged-1"));
    munmap(memory, sizeof(std::atomic<int>));
}

}  // namespace
