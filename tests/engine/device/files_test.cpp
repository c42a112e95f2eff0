/*
 * Puts files, preferences, protected values, folders and the device id through trouble: a full
 * disk, damaged or unreadable files, processes that start together, and a keyring that is refused,
 * closed or wrong. Most tests make a TemporaryFolder first and then work on real files through the
 * public calls. The trouble is made with means of the system, such as a file size limit, links to
 * themselves, forked children and a scripted secret-tool that comes first in PATH. What a child
 * did is judged from its exit status or from the files it left. The environment is shared by the
 * whole process, so its changes have to come before the calls that depend on them.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/support/checksum.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/folder_lock.h"
#include "engine/device/preferences.h"
#include "engine/scene/world.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

// Writing beyond this many bytes of a file fails, as on a full disk.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes) {
        // By default this signal ends a process that writes past the limit. Once it is ignored,
        // the write fails with an error instead, which is what the tests need.
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &_before);
        // Only the soft limit is lowered. The hard one stays, since a process without privileges
        // could not raise it again in the destructor.
        const rlimit limit{bytes, _before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &_before); }

private:
    rlimit _before{};
};

TEST(Files, AreWrittenWholeOrNotAtAll) {
    const TemporaryFolder folder;
    // Neither "new" nor "folders" exists yet, so the first WriteFile has to make both.
    const std::string path = folder / "new/folders/file", large(100'000, 'x');
    std::string content;
    EXPECT_FALSE(ReadFile(path, content));
    ASSERT_TRUE(WriteFile(path, "first"));
    {
        const LogLines log;
        // Half of the 100,000 bytes fit, so the write fails in the middle and not at its start.
        // The limit is lifted at the end of this block, before the larger write below.
        const FullDisk full(50'000);
        EXPECT_FALSE(WriteFile(path, large));
        EXPECT_TRUE(log.Contain("Cannot write " + path));
    }
    ASSERT_TRUE(ReadFile(path, content));
    EXPECT_EQ(content, "first");
    ASSERT_TRUE(WriteFile(path, large, Keep::AfterPowerCut));
    ASSERT_TRUE(ReadFile(path, content));
    EXPECT_EQ(content, large);
    // After a success no file with the ending ".new" may be left beside the real one.
    EXPECT_FALSE(std::filesystem::exists(path + ".new"));
}

TEST(Files, APipeIsWrittenIntoAndNotReplaced) {
    const TemporaryFolder folder;
    const std::string path = folder / "pipe";
    ASSERT_EQ(mkfifo(path.c_str(), 0600), 0);
    // The reader has to be open first, as opening a pipe for writing would otherwise wait or fail.
    // O_NONBLOCK lets this open return although nobody writes yet.
    const int reader = open(path.c_str(), O_RDONLY | O_NONBLOCK);
    EXPECT_TRUE(WriteFile(path, "picture"));
    // Filled with zeros, so the 7 bytes read into it are followed by a terminator and can be
    // compared as text.
    char got[16] = {};
    EXPECT_EQ(read(reader, got, sizeof got), 7);
    EXPECT_STREQ(got, "picture");
    EXPECT_TRUE(std::filesystem::is_fifo(path));
    close(reader);
}

TEST(Preferences, OutliveAFullDisk) {
    const TemporaryFolder folder;
    const std::string path = folder / "preferences";
    const auto preferences = Preferences::InFile(path);
    preferences->SetString("name", "Ada");
    {
        const LogLines log;
        // "Ada" fits into 1,000 bytes and the story of 5,000 does not. The object must go on with
        // the new value in memory, while the file keeps its last whole state, which a second
        // object reads.
        const FullDisk full(1'000);
        preferences->SetString("story", std::string(5'000, 's'));
        EXPECT_TRUE(log.Contain("Cannot write " + path));
        EXPECT_EQ(preferences->GetString("story", "").size(), 5'000u);
        EXPECT_EQ(Preferences::InFile(path)->GetString("name"), "Ada");
    }
    // Saving any later change has to bring the story to disk too, although its own write failed.
    preferences->SetInt("level", 7);
    EXPECT_EQ(Preferences::InFile(path)->GetString("story", "").size(), 5'000u);
}

TEST(ProtectedStorage, IsForTheOwnAccountOnly) {
    const TemporaryFolder folder;
    // With an empty mask, a new file gets exactly the permissions its creator asks for. The 0600
    // found below is then the doing of the storage and not of the account's settings.
    const mode_t before = umask(0);
    ProtectedStorage::Set("token", "secret");
    ProtectedStorage::Set("id", "42");
    ProtectedStorage::Delete("id");
    umask(before);
    EXPECT_EQ(ProtectedStorage::Get("token"), "secret");
    EXPECT_EQ(ProtectedStorage::Get("id"), std::nullopt);
    struct stat about {};
    ASSERT_EQ(stat((Folders::Private() + "/protected").c_str(), &about), 0);
    EXPECT_EQ(about.st_mode & 0777, 0600u);
}

TEST(ProtectedStorage, GamesThatBeginAtOnceShareTheFirstKey) {
    const TemporaryFolder folder;
    for (int round = 0; round < 4; round++) {
        // Each round is a new machine: eight games with a data folder each, but one key file for
        // them all. If two games made different keys and one key replaced the other, some value
        // could not be read back below.
        const std::string machine = folder / std::to_string(round), key = machine + "/state/morvik/key";
        setenv("XDG_STATE_HOME", (machine + "/state").c_str(), 1);
        // Rounds 1 and 3 begin with an empty key file, rounds 0 and 2 with none.
        if (round % 2) WriteFile(key, "");                           // left by a power cut
        // It is held until the round ends, so the games have to get their key while the folder is
        // locked under this name.
        const FolderLock player(machine + "/state/morvik", "game");  // of one that keeps its player there too
        const auto use = [&](int game) { Folders::Use("", machine + "/game" + std::to_string(game)); };
        std::vector<pid_t> games;
        for (int i = 0; i < 8; i++) {
            games.push_back(fork());
            // The parent goes on to the next fork. Only the child, which got 0, runs the lines
            // below.
            if (games.back() != 0) continue;
            use(i);
            // Ends a child that hangs, so that waitpid in the parent returns.
            alarm(60);
            ProtectedStorage::Set("game", std::to_string(i));
            // The child must stop here, or it would fork games of its own and run the rest of the
            // test.
            _exit(0);
        }
        for (const pid_t game : games) waitpid(game, nullptr, 0);
        for (int i = 0; i < 8; i++) {
            use(i);
            EXPECT_EQ(ProtectedStorage::Get("game"), std::to_string(i)) << round;
        }
    }
    unsetenv("XDG_STATE_HOME");
}

TEST(ProtectedStorage, StandsInNoFileInTheClearAndOutlivesADamagedOne) {
    const TemporaryFolder folder;
    const std::string path = Folders::Private() + "/protected";
    // As earlier builds wrote it, with a value that was replaced.
    const std::string earlier =
        "token\tsfirst\ntoken\tss7d4b0\ntoken.checksum\ts" + morvik::ChecksumOf("s7d4b0") + "\n";
    for (const char* ending : {"", ".copy"}) ASSERT_TRUE(WriteFile(path + ending, earlier));
    EXPECT_EQ(ProtectedStorage::Get("token"), "s7d4b0");
    // Saving another value has to rewrite both files, so the old token may stand readable in
    // neither.
    ProtectedStorage::Set("id", "42");
    std::string content;
    for (const char* ending : {"", ".copy"}) {
        ASSERT_TRUE(ReadFile(path + ending, content));
        EXPECT_EQ(content.find("s7d4b0"), content.npos);
    }

    // After the loop, content is that of the copy. One flipped bit in its last byte makes a
    // damaged main file, while the copy stays whole and has to supply both values.
    content.back() ^= 1;
    ASSERT_TRUE(WriteFile(path, content));
    const LogLines log;
    EXPECT_EQ(ProtectedStorage::Get("token"), "s7d4b0");
    EXPECT_TRUE(log.Contain("Damaged credentials"));
    EXPECT_EQ(ProtectedStorage::Get("id"), "42");
}

TEST(ProtectedStorage, NeverTakesWhatItCannotReadForANewPlayer) {
    const TemporaryFolder folder;
    setenv("XDG_STATE_HOME", (folder / "state").c_str(), 1);
    const std::string first = Folders::Private() + "/protected", copy = first + ".copy",
                      key = folder / "state/morvik/key";
    ProtectedStorage::Set("id", "42");
    // A link to itself cannot be read, not even by root, but can be replaced.
    const auto bar = [](const std::string& path) {
        // The real file waits under ".away" until free renames it back over the link.
        std::filesystem::rename(path, path + ".away");
        std::filesystem::create_symlink(path, path);
    };
    const auto free = [](const std::string& path) { std::filesystem::rename(path + ".away", path); };
    // First both files with the values are barred, then the key alone. Set has to throw as well,
    // because writing "43" without knowing the old values would lose them.
    for (const std::vector<std::string>& barred : {std::vector{first, copy}, {key}}) {
        std::for_each(barred.begin(), barred.end(), bar);
        EXPECT_THROW(ProtectedStorage::Get("id"), InputOutputException) << barred[0];
        EXPECT_THROW(ProtectedStorage::Set("id", "43"), InputOutputException) << barred[0];
        // A link that is still there shows that nothing was written in its place.
        for (const std::string& path : barred) EXPECT_TRUE(std::filesystem::is_symlink(path)) << path;
        std::for_each(barred.begin(), barred.end(), free);
        EXPECT_EQ(ProtectedStorage::Get("id"), "42") << barred[0];
    }
    // With only the first file barred the copy answers, and the link is moved out of the way.
    bar(first);
    EXPECT_EQ(ProtectedStorage::Get("id"), "42");  // of the copy
    EXPECT_TRUE(std::filesystem::is_symlink(first + ".damaged"));
    unsetenv("XDG_STATE_HOME");
}

TEST(ProtectedStorage, OutlivesAStayOnAnotherComputer) {
    const TemporaryFolder folder;
    // The data folder stays and only the place of the key changes, as when a player's files are
    // opened on another computer.
    const auto goTo = [&](const std::string& home) { setenv("XDG_STATE_HOME", (folder / home).c_str(), 1); };
    goTo("home");
    ProtectedStorage::Set("id", "42");
    std::filesystem::remove(Folders::Private() + "/protected.copy");  // as after a kill in the middle
    goTo("abroad");
    EXPECT_THROW(ProtectedStorage::Get("id"), KeyOutOfReachException);
    // The failed read abroad must have left the file as it was, so the old key still opens it.
    goTo("home");
    EXPECT_EQ(ProtectedStorage::Get("id"), "42");

    // Whoever can do without goes on, and may still be asked for a keyring.
    goTo("abroad");
    // From here on new values may be stored under the key of this computer, without the old ones.
    ProtectedStorage::SetAside();
    ProtectedStorage::Set("id", "43");
    EXPECT_EQ(ProtectedStorage::Get("id"), "43");
    EXPECT_FALSE(std::filesystem::exists(folder / "abroad/morvik/key.refused"));
    unsetenv("XDG_STATE_HOME");
}

// A player's own folder on a desktop whose keyring has yet to be made. The desktop's question stays open until the
// player answers it.
class Desktop {
public:
    Desktop() {
        // Stands in for the desktop's tool and keeps its state in files beside itself. Each lookup
        // and each question adds one empty line to a file. A store waits for the answer, and keeps
        // the key from its input only if that says yes.
        WriteFile(_folder / "bin/secret-tool", R"sh(#!/bin/sh
cd "$(dirname "$0")"
case $1 in
    lookup) echo >> lookups; cat key;;
    store)
        echo >> questions
        until [ -e answer ]; do sleep 0.01; done
        grep -q yes answer && cat > key;;
esac
)sh");
        std::filesystem::permissions(_folder / "bin/secret-tool", std::filesystem::perms::owner_all);
        // The script's folder comes first, so it is found before an installed tool. The rest of
        // PATH stays for the commands that the script calls.
        setenv("PATH", (_folder / "bin:" + std::getenv("PATH")).c_str(), 1);
        setenv("XDG_DATA_HOME", (_folder / "data").c_str(), 1);
        setenv("XDG_STATE_HOME", (_folder / "state").c_str(), 1);
        Folders::Use("", _folder / "data/morvik");
    }
    void Answer(const std::string& answer) const { WriteFile(_folder / "bin/answer", answer); }
    // Every line is a single newline, so the size in bytes is the number of questions, and a
    // missing file means 0.
    size_t Questions() const { return morvik::ReadFile(_folder / "bin/questions").value_or("").size(); }
    size_t Lookups() const { return morvik::ReadFile(_folder / "bin/lookups").value_or("").size(); }
    std::string KeyringKey() const { return _folder / "bin/key"; }
    std::string FileKey() const { return _folder / "state/morvik/key"; }

private:
    TemporaryFolder _folder;
};

void WaitUntil(const std::function<bool()>& isSo) {
    // Waits up to 2000 times 10 milliseconds, about 20 seconds. The condition is called once more
    // afterwards, so it must bear being repeated. A failure leaves only this function, and the
    // calling test runs on.
    for (int i = 0; i < 2000 && !isSo(); i++) usleep(10'000);
    ASSERT_TRUE(isSo());
}

TEST(ProtectedStorage, AsksNobodyAgainWhoHasRefusedAKeyring) {
    const Desktop desktop;
    std::vector<pid_t> firstStarts;
    for (const std::string player : {"", "/veteran"}) {  // the second one while the desktop asks
        // The first start finds 0 questions and 0 starts and goes on at once. The second waits for
        // 1 question, so it begins while that one is still open.
        WaitUntil([&] { return desktop.Questions() == firstStarts.size(); });
        firstStarts.push_back(fork());
        if (firstStarts.back() != 0) continue;
        alarm(60);
        World world;
        Folders::Use("", Folders::Private() + player);
        ProtectedStorage::Set("id", "42");
        world.RunFrame();
        while (!std::filesystem::exists(desktop.FileKey() + ".refused")) usleep(10'000);
        usleep(1'000'000);  // for another question
        _exit(0);
    }
    // Gives the second start time to run its frame before the answer comes.
    usleep(300'000);
    desktop.Answer("no");
    for (const pid_t start : firstStarts) waitpid(start, nullptr, 0);
    EXPECT_EQ(ProtectedStorage::Get("id"), "42");
    ProtectedStorage::Set("id", "43");
    usleep(300'000);
    EXPECT_EQ(ProtectedStorage::Get("id"), "43");
    // Two starts and the calls of this process have together led to a single question.
    EXPECT_EQ(desktop.Questions(), 1u);
}

bool InAnotherRun(const std::function<bool()>& play) {
    // A child takes along what this process has in memory, but what it learns itself ends with it.
    // Each run therefore has to look up the key anew.
    const pid_t game = fork();
    if (game == 0) {
        alarm(60);
        _exit(play() ? 0 : 1);
    }
    // A child ended by the alarm leaves a status other than 0 and counts as a failure.
    int status = 0;
    waitpid(game, &status, 0);
    return status == 0;
}

// It may be closed, or another desktop's.
TEST(ProtectedStorage, AKeyringWithoutTheRightKeyIsAskedOnceAndCostsNoLogin) {
    const Desktop desktop;
    desktop.Answer("yes");
    ASSERT_TRUE(InAnotherRun([] {
        World world;
        ProtectedStorage::Set("id", "42");
        // Frames have to run for the move into the keyring. The beginning of the file tells when
        // the values are encrypted with the keyring's key.
        WaitUntil([&] {
            world.RunFrame();
            return morvik::ReadFile(Folders::Private() + "/protected.copy")->starts_with("Encrypted with the key in");
        });
        return true;
    }));
    const std::string key = morvik::ReadFile(desktop.KeyringKey()).value();
    const auto isOutOfReach = [] {
        try {
            // No test stores "never", so any value that can be read gives false, and only the
            // exception gives true.
            return ProtectedStorage::Get("id") == "never";
        } catch (const KeyOutOfReachException&) {
            return true;
        }
    };
    // An empty key is what a closed keyring tells, "another" is that of a different desktop.
    for (const std::string other : {"", "another"}) {
        WriteFile(desktop.KeyringKey(), other);
        const size_t before = desktop.Lookups();
        EXPECT_TRUE(InAnotherRun([&] { return isOutOfReach() && isOutOfReach(); })) << other;
        EXPECT_EQ(desktop.Lookups(), before + 1) << other;
        WriteFile(desktop.KeyringKey(), key);
        EXPECT_TRUE(InAnotherRun([] { return ProtectedStorage::Get("id") == "42"; })) << other;

        // Whoever can do without goes on, and is left in peace.
        WriteFile(desktop.KeyringKey(), other);
        EXPECT_TRUE(InAnotherRun([&] {
            const std::string folder = Folders::Private();
            // Without the recursive option only the files directly in the folder are copied, so
            // the new folder inside it is not copied into itself.
            std::filesystem::copy(folder, folder + "/veteran");
            Folders::Use("", folder + "/veteran");
            if (!isOutOfReach()) return false;
            ProtectedStorage::SetAside();
            ProtectedStorage::Set("id", "43");
            usleep(300'000);
            return ProtectedStorage::Get("id") == "43";
        })) << other;
        // One lookup each came from the run with two failed reads, the run with the right key and
        // the veteran's run, which makes 3.
        EXPECT_EQ(desktop.Lookups(), before + 3) << other;
        EXPECT_EQ(desktop.Questions(), 1u) << other;
        // Of a desktop that tells another key, he goes on with that.
        EXPECT_EQ(std::filesystem::remove(desktop.FileKey() + ".refused"), other.empty());
        // The next round has to find no such folder, as it copies into it again.
        std::filesystem::remove_all(Folders::Private() + "/veteran");
    }
}

TEST(ProtectedStorage, MovesIntoTheKeyringOnceThePlayerHasMadeOne) {
    const Desktop desktop;
    World world;
    ProtectedStorage::Set("token", "secret");
    ProtectedStorage::Set("id", "42");
    world.RunFrame();  // nobody is asked before the first picture
    WaitUntil([&] { return desktop.Questions() == 1; });
    EXPECT_EQ(ProtectedStorage::Get("id"), "42");  // meanwhile
    desktop.Answer("yes");
    const auto content = [] { return morvik::ReadFile(Folders::Private() + "/protected.copy"); };
    // The content is noted once, when the lambda is made. Each call then runs a frame and
    // compares, until the file has been rewritten.
    WaitUntil([&, before = content()] { return world.RunFrame(), content() != before; });
    // Without the key file, the values can be read only if their key is in the keyring.
    std::filesystem::remove(desktop.FileKey());
    EXPECT_EQ(ProtectedStorage::Get("token"), "secret");
    EXPECT_EQ(ProtectedStorage::Get("id"), "42");
    EXPECT_EQ(desktop.Questions(), 1u);
}

TEST(Folders, WhereThePlayerStandsARelativeDataFolderBegins) {
    for (const std::string named : {"here", "here/", "./here"}) {
        Folders::Use("", named);
        // A slash at the end is dropped, while a leading "./" stays in the path.
        EXPECT_EQ(Folders::Private(), std::filesystem::current_path() / (named[0] == '.' ? named : "here"));
    }
    Folders::Use("", "");
}

TEST(Folders, WhatCannotBeReadIsNotReplaced) {
    const TemporaryFolder folder;
    for (const std::string name : {"device_id", "preferences", "progress"}) {
        const std::string path = Folders::Private() + "/" + name;
        std::filesystem::create_directories(Folders::Private());
        std::filesystem::create_symlink(path, path);  // not even root can read it
        EXPECT_THROW(Folders::RequireReadable(), InputOutputException) << name;
        // The id is read through Device and the other two through Preferences. The casts to void
        // give both branches one type.
        EXPECT_THROW(name == "device_id" ? void(Device::OfThisMachine()) : void(Preferences::InFile(path)),
                     InputOutputException);
        EXPECT_TRUE(std::filesystem::is_symlink(path));
        // Leaves only the next name unreadable in the next round, and none for the last call,
        // which must not throw.
        std::filesystem::remove(path);
    }
    Folders::RequireReadable();
}

TEST(Device, KeepsItsIdAndOpensOnlyAddresses) {
    const TemporaryFolder folder;
    const std::string id = Device::OfThisMachine().UniqueId;
    EXPECT_EQ(id.size(), 16u);
    EXPECT_EQ(Device::OfThisMachine().UniqueId, id);
    // The colon in "games/page:2" comes after a slash and so ends no scheme. "File:" has one, but
    // is refused whatever its capitals.
    for (const std::string url : {"", "-v", "/bin/true", "games/page:2", "File:///etc/hostname"}) {
        // A new log for each text, so that an earlier message cannot pass for this one.
        const LogLines log;
        Device::Current().OpenUrl(url);
        EXPECT_TRUE(log.Contain("Not an address")) << url;
    }
}

}  // namespace
}  // namespace morvik::engine
