/*
 * Checks that stored preferences outlive killed processes, damaged files, full disks and other
 * programs, and that writing waits for the disk only where it must. Each test works in a folder of
 * its own and reads back through Preferences, which opens its files again after Close, or through
 * a second database connection that sees only what was committed. Crashes are played in forked
 * children that kill themselves, and shortages by lowering limits of the process.
 */
#include "engine/storage/preferences.h"
#include "engine/storage/user_folder.h"
#include "engine/time/loop.h"

#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>

namespace fs = std::filesystem;

// The store's library waits for the disk through this.
static int syncs = 0;
// Takes the place of the C library's function of this name to count the calls. It goes to the
// kernel directly, since calling the function by name would end up here again.
extern "C" int fdatasync(int file)
{
    ++syncs;
    return static_cast<int>(syscall(SYS_fdatasync, file));
}

namespace {

class PreferencesTest : public testing::Test
{
protected:
    PreferencesTest()
    {
        fs::remove_all(folder);
        // Closes what an earlier test may have left open before the folder changes.
        Preferences::Close();
        SetUserFolder(folder);
    }
    ~PreferencesTest() override
    {
        // The store must let go of its files before the folder is deleted.
        Preferences::Close();
        fs::remove_all(folder);
        Loop::Reset();
    }
    // What others see in the file.
    int StoredRows() const
    {
        sqlite3* database = nullptr;
        // Stays -1 if the query fails, for instance when there is no table yet, so that can't pass
        // for an empty one.
        int rows = -1;
        sqlite3_open((folder / "preferences.db").c_str(), &database);
        sqlite3_exec(
            database, "SELECT count(*) FROM preferences",
            [](void* result, int, char** columns, char**) {
                *static_cast<int*>(result) = std::atoi(columns[0]);
                return 0;
            },
            &rows, nullptr);
        sqlite3_close(database);
        return rows;
    }

    // The process id keeps test programs that run at the same time out of each other's files.
    const fs::path folder = fs::temp_directory_path() / ("preferences-test-" + std::to_string(getpid()));
};

// Lets the process have none of it.
class Limit
{
public:
    explicit Limit(__rlimit_resource newResource) : resource(newResource)
    {
        getrlimit(resource, &usual);
        // Only the soft limit drops to 0. The hard one stays, as a process without privileges
        // could not raise it again in End.
        const rlimit none{.rlim_cur = 0, .rlim_max = usual.rlim_max};
        setrlimit(resource, &none);
    }
    void End() { setrlimit(resource, &usual); }

private:
    __rlimit_resource resource;
    rlimit usual{};
};

TEST_F(PreferencesTest, FlushedValuesSurviveAKilledProcess)
{
    // Used as key and as value: quotes and SQL must be stored as plain text, and the zero byte in
    // the middle must not cut it short.
    const std::string text = "O'Neil \"); DROP TABLE preferences; -- " + std::string(100000, 'x') + '\0' + "한국어";
    // The child opens the store itself, after the fork, because a SQLite connection must not be
    // carried over into another process.
    if (const pid_t child = fork(); child == 0) {
        Preferences::Set("gone", 1);
        Preferences::Set(text, -5);
        Preferences::Set("result", text);
        Preferences::Flush();
        Preferences::Delete("gone");
        Preferences::Flush();
        Preferences::Set("too late", 1);
        // Can't be caught, so no destructor or exit handler gets to write the last value.
        raise(SIGKILL);
    } else
        waitpid(child, nullptr, 0);
    EXPECT_EQ(Preferences::GetInt(text), -5);
    EXPECT_EQ(Preferences::GetText("result"), text);
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_FALSE(Preferences::Has("too late"));
    EXPECT_EQ(Preferences::GetInt("result", 7), 7); // a text is no number

    Preferences::DeleteAll();
    Preferences::Set("after", 1);
    // Close writes what is pending, so no Flush is needed before it.
    Preferences::Close();
    EXPECT_FALSE(Preferences::Has("result"));
    EXPECT_TRUE(Preferences::Has("after"));
}

TEST_F(PreferencesTest, MarkersOfOneFrameAreWrittenTogetherAtItsEnd)
{
    for (int i = 0; i < 300; ++i) {
        Preferences::Set("marker " + std::to_string(i), i);
        Preferences::FlushSoon();
    }
    // The 300 requests have written nothing so far, which the second connection confirms. The end
    // of the frame then stores them in one go.
    EXPECT_EQ(StoredRows(), 0);
    Loop::Step();
    EXPECT_EQ(StoredRows(), 300);
}

TEST_F(PreferencesTest, DamagedFileIsSetAside)
{
    const std::string damage = "this is no database, but it is somebody's file; " + std::string(2000, '?');
    std::ofstream(folder / "preferences.db") << damage;
    EXPECT_FALSE(Preferences::Has("anything"));
    Preferences::Set("new", 3);
    EXPECT_TRUE(Preferences::Flush());
    EXPECT_EQ(StoredRows(), 1);

    std::string kept;
    // The new name of the old file is only known to contain this word. Its text has no line break,
    // so one getline reads all of it.
    for (const auto& entry : fs::directory_iterator(folder))
        if (entry.path().string().find("damaged") != std::string::npos)
            std::getline(std::ifstream(entry.path()), kept);
    EXPECT_EQ(kept, damage);
}

// Whatever befalls one of its two files, and then the other one, no value is lost or changed.
TEST_F(PreferencesTest, OneFileIsEnough)
{
    const std::string key(64, 'k');
    Preferences::Set("guest", key);
    Preferences::Set("launches", 7);
    Preferences::Close();
    const auto flip = [](const fs::path& file, size_t place) {
        std::fstream bytes(file, std::ios::in | std::ios::out | std::ios::binary);
        bytes.seekg(static_cast<std::streamoff>(place));
        const char changed = static_cast<char>(bytes.get() ^ 2);
        // Reading moved the position on by one, and a file stream needs a seek between reading and
        // writing.
        bytes.seekp(static_cast<std::streamoff>(place));
        bytes.put(changed);
    };
    std::vector<std::function<void(const fs::path&)>> damages = {
        [](const fs::path& file) { fs::remove(file); },
        [](const fs::path& file) { fs::resize_file(file, 0); },
        [](const fs::path& file) { fs::resize_file(file, 5000); },
        [](const fs::path& file) { std::ofstream(file) << "something else"; },
        [](const fs::path& file) { fs::remove(file), fs::create_directory(file); },
        [flip](const fs::path& file) {
            std::ifstream bytes(file, std::ios::binary);
            const std::string content{std::istreambuf_iterator<char>(bytes), {}};
            // Hits the stored value itself, turning a k into an i. The database stays well formed,
            // so only a check of the contents can notice it.
            flip(file, content.find("kkkk"));
        },
    };
    // Tries 17 places from 0 to 15952. The remainder keeps each of them inside a shorter file.
    for (size_t place = 0; place < 16000; place += 997)
        damages.push_back([=](const fs::path& file) { flip(file, place % fs::file_size(file)); });
    for (size_t i = 0; i < damages.size(); ++i)
        for (const char* file : {"preferences.db", "preferences.db.copy"}) {
            // The store is closed whenever a file is damaged. The second file is hit only after
            // the first has been read around and closed again, so by then the pair must be whole,
            // or both would be bad at once.
            damages[i](folder / file);
            ASSERT_EQ(Preferences::GetText("guest"), key) << i << file;
            ASSERT_EQ(Preferences::GetInt("launches"), 7) << i << file;
            Preferences::Close();
        }
}

TEST_F(PreferencesTest, AFolderBelongsToOneProgramAtATime)
{
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t other = fork();
    if (other == 0) {
        const char taken = TakeUserFolder() ? 'y' : 'n';
        // Tells the parent that the folder is taken, then sleeps with it until killed. Without
        // this message the parent might ask first and get the folder.
        if (write(ready[1], &taken, 1) == 1)
            pause();
        _exit(1);
    }
    char taken = 0;
    EXPECT_EQ(read(ready[0], &taken, 1), 1);
    EXPECT_EQ(taken, 'y');
    EXPECT_FALSE(TakeUserFolder());
    Preferences::Set("mine", 1);
    EXPECT_FALSE(Preferences::Flush());
    Preferences::Close();
    EXPECT_FALSE(fs::exists(folder / "preferences.db"));
    kill(other, SIGKILL);
    // Only when the child is gone for certain has the system released what it held.
    waitpid(other, nullptr, 0);
    EXPECT_TRUE(TakeUserFolder());
    Preferences::Set("mine", 1);
    EXPECT_TRUE(Preferences::Flush());
    for (const int end : ready)
        close(end);
}

TEST_F(PreferencesTest, ChangesThatCannotBeWrittenAreKeptForLater)
{
    Preferences::Set("first", 1);
    EXPECT_TRUE(Preferences::Flush());
    sqlite3* other = nullptr;
    sqlite3_open((folder / "preferences.db").c_str(), &other);
    // Takes the write lock at once, so the store can still read but not commit.
    sqlite3_exec(other, "BEGIN IMMEDIATE", nullptr, nullptr, nullptr);
    Preferences::Set("second", 2);
    EXPECT_FALSE(Preferences::Flush());
    sqlite3_exec(other, "ROLLBACK", nullptr, nullptr, nullptr);
    sqlite3_close(other);
    // Nothing is set again in between: the failed flush must have kept the change.
    EXPECT_TRUE(Preferences::Flush());
    EXPECT_EQ(StoredRows(), 2);
}

// After a power cut, too: then all that the first session stored is in the log, whose index is gone.
TEST_F(PreferencesTest, OnAFullDiskThePlayerIsStillKnown)
{
    // By default this signal would end the process at the first write beyond the limit. Ignored,
    // it leaves a plain write error.
    signal(SIGXFSZ, SIG_IGN);
    for (const bool isCut : {true, false}) {
        if (const pid_t child = fork(); child == 0) {
            // Stores 2 in the first round and 1 in the second, so a value left from the round
            // before would be noticed.
            Preferences::Set("player", 1 + isCut);
            Preferences::Flush();
            if (!isCut)
                Preferences::Close();
            raise(SIGKILL);
        } else
            waitpid(child, nullptr, 0);
        for (const char* index : {"preferences.db-shm", "preferences.db.copy-shm"})
            fs::remove(folder / index);
        Limit room(RLIMIT_FSIZE);
        EXPECT_EQ(Preferences::GetInt("player"), 1 + isCut);
        Preferences::Set("volume", 1 + isCut);
        EXPECT_FALSE(Preferences::Flush());
        room.End();
        EXPECT_TRUE(Preferences::Flush());
        EXPECT_EQ(StoredRows(), 2);
        Preferences::Close();
    }

    // Of a file that was lost before, the next start would take one change for all there is.
    fs::remove(folder / "preferences.db");
    // The main file is gone and can't be made again yet, so the value has to come from the copy.
    // Once there is room, the flush must write the player too, not just the volume.
    Limit room(RLIMIT_FSIZE);
    EXPECT_EQ(Preferences::GetInt("player"), 1);
    room.End();
    Preferences::Set("volume", 3);
    EXPECT_TRUE(Preferences::Flush());
    Preferences::Close();
    EXPECT_EQ(Preferences::GetInt("player"), 1);
}

TEST_F(PreferencesTest, WhatCannotBeReadIsNeverReplaced)
{
    Preferences::Set("guest", "old");
    Preferences::Close();
    // With no descriptor to be had, the files are there but can't be opened. That must not be
    // taken for an empty store, or the new value would replace the old one.
    Limit files(RLIMIT_NOFILE);
    EXPECT_FALSE(Preferences::Has("guest"));
    files.End();
    Preferences::Set("guest", "new");
    EXPECT_FALSE(Preferences::FlushToDisk());
    Preferences::Close();
    EXPECT_EQ(Preferences::GetText("guest"), "old");
}

TEST_F(PreferencesTest, OnlyWhatMustSurviveAPowerCutWaitsForTheDisk)
{
    Preferences::Set("opened", 1);
    Preferences::Flush();
    // Opening the store may wait for the disk by itself, so counting starts after the first flush.
    syncs = 0;
    Preferences::Set("volume", 1);
    EXPECT_TRUE(Preferences::Flush());
    EXPECT_EQ(syncs, 0);
    Preferences::Set("purchase", 1);
    EXPECT_TRUE(Preferences::FlushToDisk());
    EXPECT_EQ(syncs, 1);
    Preferences::Set("result", 1);
    Preferences::Flush();
    EXPECT_TRUE(Preferences::FlushToDisk()); // written before, but not yet safe
    EXPECT_GT(syncs, 1);
    EXPECT_EQ(StoredRows(), 4);
}

} // namespace
