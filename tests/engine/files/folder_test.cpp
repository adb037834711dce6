/*
 * Checks that the user folder never loses or mixes up the player's data: when the disk is full,
 * when threads write at once, when a file is damaged or can't be read, and when a path points
 * outside. Each test gets its own fresh folder and a captured log from the fixture. The helpers
 * from disk_trouble.h cause trouble for the length of a scope, so the braces and lambdas around
 * them decide when the disk works again.
 */
#include "engine/base/log.h"
#include "engine/files/folder.h"
#include "tests/engine/files/disk_trouble.h"
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <thread>

namespace {

class FolderTest : public testing::Test {
protected:
    const FreshUserFolder fresh;
    std::string output;
    // Declared after `output`, so it is destroyed first and can't append to a string that is
    // already gone.
    const LogCapture log{[this](LogLevel, const std::string& line) { output += line + "\n"; }};

    // Returns the names in the order in which the folder lists them. The tests compare that order
    // too.
    std::vector<std::string> names(std::string_view path = "", std::string_view suffix = "")
    {
        std::vector<std::string> all;
        for (const auto& entry : user_folder().list(path, suffix))
            all.push_back(entry.name);
        return all;
    }
};

}

TEST_F(FolderTest, KeepsTheOldFileWhenTheDiskIsFull)
{
    ASSERT_TRUE(user_folder().write("saves/match.json", "old"));
    {
        // The limit of 1000 bytes lets a write of 5000 begin but not finish. The scope ends before
        // the checks, so they run without the limit.
        const FullDisk disk(1000);
        EXPECT_FALSE(user_folder().write("saves/match.json", std::string(5000, 'x')));
    }
    EXPECT_EQ(user_folder().read("saves/match.json"), "old");
    // The unfinished attempt must not leave a second file behind either.
    EXPECT_EQ(names("saves"), std::vector<std::string>{"match.json"});
    EXPECT_NE(output.find("saves/match.json"), output.npos);
}

TEST_F(FolderTest, ConcurrentWritesLeaveACompleteFile)
{
    const auto write = [](char letter) {
        for (int i = 0; i < 30; i++)
            EXPECT_TRUE(user_folder().write("photo", std::string(300'000, letter)));
    };
    // The file has to exist before the threads start, because the loop below dereferences what it
    // reads without a check.
    user_folder().write("photo", "");
    std::thread first(write, 'a');
    std::thread second(write, 'b');
    for (int i = 0; i < 300; i++) {
        const std::string content = *user_folder().read("photo");
        // A mixture of both letters or a shortened text would show that a reader can see a write
        // in progress. Empty content is the file from before the first write.
        EXPECT_TRUE(content.empty() || content == std::string(300'000, content[0]));
    }
    first.join();
    second.join();
    EXPECT_EQ(names(), std::vector<std::string>{"photo"});
}

TEST_F(FolderTest, DeletesLeftoverTemporaryFilesButNotThoseInUse)
{
    const auto root = user_folder().path_of("");
    for (const char* path : {"saves/0.unfinished", "saves/1.unfinished"})
        user_folder().write(path, "{\"pa");
    // Makes one leftover two hours old, while the other keeps the present time, as if another
    // process were still writing it.
    std::filesystem::last_write_time(
        root / "saves/0.unfinished", std::filesystem::file_time_type::clock::now() - std::chrono::hours(2));
    // Choosing the folder again is what triggers the cleaning.
    EXPECT_TRUE(set_user_folder(root));
    EXPECT_EQ(names("saves"), std::vector<std::string>{"1.unfinished"});
    EXPECT_TRUE(user_folder().write("saves/match.json", "{}"));
    EXPECT_EQ(names("saves"), (std::vector<std::string>{"1.unfinished", "match.json"}));
}

TEST_F(FolderTest, ATemporarilyUnreadableFileIsKept)
{
    // The file is unreadable only until the lambda returns. After that, the real content is back
    // in its place.
    const auto fail_to_read = [] {
        const UnreadableFile file("economy.json");
        EXPECT_FALSE(user_folder().read_json("economy.json"));
        EXPECT_FALSE(user_folder().write("economy.json", "{}"));
        EXPECT_TRUE(file.is_untouched()) << "neither set aside nor replaced";
    };
    user_folder().write("economy.json", "{\"coins\": 12}");
    fail_to_read();
    EXPECT_TRUE(user_folder().is_unread("economy.json"));
    // The file is readable again here, but the folder remembers the failed read. Writing now would
    // replace 12 coins that the game has never seen. A successful read or a removal lifts the ban.
    EXPECT_FALSE(user_folder().write("economy.json", "{}")) << "a file that could not be read must not be replaced";
    EXPECT_TRUE(user_folder().read_json("economy.json"));
    EXPECT_TRUE(user_folder().write("economy.json", "{}"));

    fail_to_read();
    user_folder().remove("economy.json");
    EXPECT_TRUE(user_folder().write("economy.json", "{}")) << "but it can be deleted";
}

TEST_F(FolderTest, SetsADamagedFileAside)
{
    // JSON that was cut off, an empty file and a file of zeros all count as damaged. Each is
    // renamed, and a number keeps it from replacing an earlier one.
    for (const std::string& content : {std::string("{\"coins\": 12"), std::string(), std::string(3, '\0')}) {
        user_folder().write("economy.json", content);
        EXPECT_FALSE(user_folder().read_json("economy.json"));
        EXPECT_FALSE(user_folder().exists("economy.json"));
    }
    EXPECT_EQ(names(),
        (std::vector<std::string>{"economy.json.2.damaged", "economy.json.3.damaged", "economy.json.damaged"}));
    EXPECT_EQ(user_folder().read("economy.json.damaged"), "{\"coins\": 12");
    output.clear();
    EXPECT_FALSE(user_folder().read_json("economy.json"));
    EXPECT_EQ(output, "") << "a file that was never written is no error";
}

TEST_F(FolderTest, WritesReadableJson)
{
    // The id is 2^53 + 1, which a double can't hold, so it must stay an integer. The byte 0xFF is
    // not valid UTF-8 and must not make the whole document fail.
    const Json document{{"id", 9007199254740993}, {"rate", 1.0}, {"names", {"Zoé"}}, {"broken", "\xFF"}};
    ASSERT_TRUE(user_folder().write_json("a.json", document));
    EXPECT_TRUE(user_folder().read("a.json")->starts_with("{\n\t\"id\": 9007199254740993,\n\t\"rate\": 1.0,\n"));
    EXPECT_EQ((*user_folder().read_json("a.json"))["names"], document["names"]);
}

TEST_F(FolderTest, FilesAreReadableOnlyByTheirOwner)
{
    struct stat facts{};
    user_folder().write("account.cfg", "token");
    ASSERT_EQ(stat(user_folder().path_of("account.cfg").c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode & 0777, 0600u);
    const std::string root = user_folder().path_of("");
    // Neither `deeper` nor `home` exists yet, so both have to be created.
    EXPECT_TRUE(set_user_folder(root + "/deeper/home/"));
    ASSERT_EQ(stat(user_folder().path_of("").c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode & 0777, 0700u);

    // An existing folder keeps its permissions.
    chmod((root + "/deeper").c_str(), 0755);
    EXPECT_TRUE(set_user_folder(root + "/deeper"));
    ASSERT_EQ(stat(user_folder().path_of("").c_str(), &facts), 0);
    EXPECT_EQ(facts.st_mode & 0777, 0755u);
    EXPECT_FALSE(set_user_folder("/dev/null"));
}

TEST_F(FolderTest, PathsCannotLeaveTheFolder)
{
    // One path starts by going up, one hides it behind a folder name, and one is absolute.
    for (const char* path : {"../x", "a/../../x", "/etc/x"}) {
        EXPECT_FALSE(user_folder().write(path, "x"));
        EXPECT_FALSE(user_folder().read(path));
        EXPECT_FALSE(user_folder().remove(path));
    }
    user_folder().write("a", "x");
    EXPECT_FALSE(user_folder().remove(".")) << "the folder itself can't be removed";
    EXPECT_TRUE(user_folder().exists("a"));
}

TEST_F(FolderTest, ListsAndDeletes)
{
    for (const char* path : {"b.json", "a.json", "c.txt", "logs/1", "logs/deep/2"})
        user_folder().write(path, "12345");
    EXPECT_EQ(names(), (std::vector<std::string>{"a.json", "b.json", "c.txt", "logs"}));
    // The suffix filters files only, so the folder `logs` is listed as well.
    EXPECT_EQ(names("", ".json"), (std::vector<std::string>{"a.json", "b.json", "logs"}));
    EXPECT_EQ(names("nowhere"), std::vector<std::string>{});
    EXPECT_EQ(user_folder().list()[0].size, 5);
    EXPECT_TRUE(user_folder().list()[3].is_folder);
    EXPECT_TRUE(user_folder().remove("logs"));
    EXPECT_TRUE(user_folder().remove("logs")) << "removing a missing file succeeds";
    // The folder `old` doesn't exist yet. Renaming creates it.
    EXPECT_TRUE(user_folder().rename("a.json", "old/a.json"));
    EXPECT_EQ(names(), (std::vector<std::string>{"b.json", "c.txt", "old"}));
}
