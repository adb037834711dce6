/*
 * These tests start the built program as a separate process and judge it from outside, by its exit
 * code, its output and the files it writes. run() puts the program's path before the arguments and
 * passes them to run_line(), which has a shell execute them and collects the result. Tests that
 * write files do so in a fresh user folder.
 */
#include "engine/files/folder.h"
#include "engine/images/codec.h"
#include <gtest/gtest.h>
#include <sys/wait.h>

namespace {

struct Outcome {
    int code;
    std::string log;
};

}

/// Runs a shell command without a display.
static Outcome run_line(const std::string& line)
{
    // The braces make the redirection cover all the commands in the line, so error messages land
    // in the log too. Since the variables are unset first, a line can still choose a video driver
    // for itself.
    const std::string command = "unset DISPLAY WAYLAND_DISPLAY SDL_VIDEODRIVER; { " + line + "; } 2>&1";
    FILE* output = popen(command.c_str(), "r");
    Outcome run;
    char block[4096];
    // The output is read to its end before pclose(), as a program writing into a full pipe would
    // otherwise wait. Blocks are added by size, so they need no terminating zero.
    while (const std::size_t size = fread(block, 1, sizeof block, output))
        run.log.append(block, size);
    // pclose() returns a wait status, not the exit code: a program that exits with 1 gives 256 on
    // Linux.
    run.code = WEXITSTATUS(pclose(output));
    return run;
}

static Outcome run(const std::string& arguments)
{
    // LUDO_PROGRAM has to be a string literal, as it is joined with the space at compile time. The
    // shell splits the arguments, so callers quote paths that may contain spaces.
    return run_line(LUDO_PROGRAM " " + arguments);
}

TEST(Program, SavesAPictureOfTheGame)
{
    const FreshUserFolder folder;
    // The folder doesn't exist yet and has a space in its name: the program must create it.
    const std::string file = user_folder().path_of("new folder/a.png").string();
    const std::string scene = " --scene scenes/test/gallery --size 390x844 --at 0.1";
    const Outcome first = run("--picture '" + file + "'" + scene);
    ASSERT_EQ(first.code, 0) << first.log;
    const Image picture = decode_image(*user_folder().read("new folder/a.png"));
    EXPECT_EQ(picture.width, 390);
    EXPECT_EQ(picture.height, 844);

    // Only the last touched of the three tabs is selected.
    const std::string other = user_folder().path_of("b.png").string();
    ASSERT_EQ(run("--picture '" + other + "'" + scene + " --tap 88,615@0").code, 0);
    const Image touched = decode_image(*user_folder().read("b.png"));
    // Four bytes are one pixel. The one in the row of tabs must change with the tap, while the one
    // in the corner must stay the same.
    EXPECT_NE(std::memcmp(picture.at(50, 615), touched.at(50, 615), 4), 0);
    EXPECT_EQ(std::memcmp(picture.at(5, 5), touched.at(5, 5), 4), 0);
}

TEST(Program, SaysWhyAPictureIsBlack)
{
    const FreshUserFolder folder;
    const std::string line =
        "--picture '" + user_folder().path_of("a.png").string() + "' --scene scenes/test/friends_1";
    const Outcome early = run(line + " --at 0.5"), late = run(line + " --at 5"); // this scene first goes online
    EXPECT_NE(early.log.find("ludo: the picture is black"), std::string::npos) << early.log;
    EXPECT_EQ(late.log.find("ludo:"), std::string::npos) << late.log;
    // A black picture is reported but isn't an error. Exit codes are never negative, so a sum of 0
    // means that both are 0.
    EXPECT_EQ(early.code + late.code, 0);
}

TEST(Program, SavesNumberedPictures)
{
    const FreshUserFolder folder;
    const std::string place = user_folder().path_of("film").string();
    ASSERT_EQ(run("--video " + place + " --scene scenes/test/gallery --size=64x64 --until 0.3 --rate 10").code, 0);
    const auto files = user_folder().list("film", ".png");
    // 0.3 seconds at 10 pictures a second make three files, numbered from 1.
    ASSERT_EQ(files.size(), 3u);
    EXPECT_EQ(files[0].name, "00001.png");
}

TEST(Program, ShutsDownCleanlyOnASignal)
{
    const FreshUserFolder folder;
    const std::string place = user_folder().path_of("").string();
    const Outcome ended =
        run_line("export SDL_VIDEODRIVER=offscreen; " LUDO_PROGRAM " --scene scenes/test/setup --locale en --data "
            + place + " & for i in $(seq 200); do grep -q '\"en\"' " + place + "/settings.cfg && break; sleep 0.1; done"
            + "; kill $!; wait $!");
    EXPECT_EQ(ended.code, 0) << ended.log;
}

TEST(Program, ExplainsErrorsInOneSentence)
{
    // Each case must exit with 1 and print its sentence. Without arguments, it is enough that the
    // output mentions --picture.
    for (const auto& [arguments, sentence] : {
             std::pair("--picture a.png --scene scenes/nowhere", "ludo: there is no scene scenes/nowhere"),
             {"--picture /proc/a.png --scene scenes/test/gallery --at 0", "ludo: /proc/a.png cannot be written"},
             {"--picture", "ludo: --picture wants FILE.png"},
             {"--picture home", "ludo: --picture wants FILE.png"},
             {"--server https://example.org", "ludo: --server wants HOST"},
             {"--size 1280", "ludo: --size wants WxH"},
             {"--size 99999x1", "ludo: --size wants WxH"},
             {"--picture a.png --video a", "ludo: --picture and --video can't be combined"},
             {"--picture a.png --at inf", "ludo: --at wants SECONDS"},
             {"--picture a.png --data /dev/null", "ludo: nothing can be written in /dev/null"},
             {"--tap 1,2", "ludo: --tap wants X,Y@SECONDS"},
             {"--colour red", "ludo: there is no option --colour"},
             {"", "--picture"},
         }) {
        const Outcome failed = run(arguments);
        EXPECT_EQ(failed.code, 1) << arguments;
        EXPECT_NE(failed.log.find(sentence), std::string::npos) << failed.log;
    }
    EXPECT_EQ(run("--help").code, 0);

    const FreshUserFolder folder;
    const std::string copy = "'" + user_folder().path_of("ludo").string() + "'";
    // The copy stands alone in an empty folder, without the assets beside it. Even --help, which
    // succeeds above, must then fail with this explanation.
    const Outcome lonely = run_line("cp " LUDO_PROGRAM " " + copy + " && " + copy + " --help");
    EXPECT_NE(lonely.log.find("ludo: the game's folder \"assets\" must be next to"), std::string::npos) << lonely.log;
    EXPECT_EQ(lonely.code, 1);
}
