/*
 * Checks how settings text becomes JSON values and back, and how such values fill typed records.
 * The first tests write a file into a fresh user folder, load it as a ConfigFile and compare what
 * is saved or parsed. The record tests pass parsed fields to a `read` method, which names each
 * field with its limits, and then compare both the resulting object and the exact log.
 */
#include "engine/base/log.h"
#include "engine/files/assets.h"
#include "engine/files/config_file.h"
#include "engine/files/record.h"
#include <gtest/gtest.h>

TEST(ConfigFile, KeepsEveryTypeOfValueAndUnknownKeys)
{
    const FreshUserFolder fresh;
    // The hand-written comment is lost on saving, but the unknown section and its key stay.
    // Sections from the file keep their places, and new ones follow in the order in which they
    // were set.
    user_folder().write("settings.cfg", "; by hand\n[later]\nnew_thing = \"x\"\n\n[audio]\nmusic_volume=1\n");
    ConfigFile file("settings.cfg");
    file.set("audio", "music_volume", 1.0);
    file.set("audio", "muted", true);
    // A structured value is saved as JSON on a single line, so the line break inside the string
    // has to be escaped. Otherwise, "[x]" would start a line of its own.
    file.set("rules", "custom", {{"dice", 2}, {"name", "a=b\n\"[x]\""}});
    // This key contains the characters that end keys and sections, so it is saved in quotes and
    // must be found again without them.
    file.set("firsts", "odd = name]", -3);
    ASSERT_TRUE(file.save());
    EXPECT_EQ(user_folder().read("settings.cfg"), R"([later]
new_thing="x"

[audio]
music_volume=1.0
muted=true

[rules]
custom={"dice":2,"name":"a=b\n\"[x]\""}

[firsts]
"odd = name]"=-3
)");
    const ConfigFile again("settings.cfg");
    EXPECT_EQ(again.section("rules"), file.section("rules"));
    EXPECT_EQ(int_in(again.section("firsts"), "odd = name]"), -3);
    EXPECT_EQ(again.section_names(), (std::vector<std::string>{"later", "audio", "rules", "firsts"}));
}

TEST(ConfigFile, ReadsFilesWrittenByHand)
{
    // Spaces around names and Windows line ends are dropped, and a list may span lines. The lone
    // quote after `open=` is text and must not swallow the line below it.
    const auto sections = parse_config("[ video ]\r\n language = fr\r\n size = [\n  1280,\n  720 ]\r\nopen=\"\nlast=2");
    ASSERT_TRUE(sections);
    EXPECT_EQ((*sections)["video"], (Json{{"language", "fr"}, {"size", {1280, 720}}, {"open", "\""}, {"last", 2}}));

    // Brackets that are never closed are text. Values below them can still span several lines.
    EXPECT_EQ((*parse_config("a=[x\nb=\"C:\\\nc={\n\"d\":\n1}"))[""],
        (Json{{"a", "[x"}, {"b", "\"C:\\"}, {"c", {{"d", 1}}}}));
    // Each of these lines opens a bracket that is never closed. Searching the rest of the text for
    // the end of each one would take about 100,000 × 100,000 / 2 steps.
    std::string hostile;
    for (int i = 0; i < 100'000; i++)
        hostile += "a" + std::to_string(i) + "=[\n";
    EXPECT_EQ((*parse_config(hostile))[""].size(), 100'000u) << "this must not take quadratic time";
}

TEST(ConfigFile, SetsADamagedFileAside)
{
    const FreshUserFolder fresh;
    const LogCapture quiet([](LogLevel, const std::string&) { });
    // The length must be given, since a plain literal would end at the first zero byte. 23 is 19
    // characters of text, the three zeros and the literal's own terminator.
    user_folder().write("settings.cfg", std::string("[audio]\nmuted=true\n\0\0\0", 23));
    ConfigFile file("settings.cfg");
    EXPECT_TRUE(file.section_names().empty());
    EXPECT_TRUE(file.save());
    EXPECT_TRUE(user_folder().exists("settings.cfg.damaged"));
}

namespace {

enum class Mood { CALM, WILD };

struct Bounce {
    double height = 1;
    void read(Record& from) { from.field("height", height, 0, 10); }
};

struct Tuning {
    int count = 3;
    std::string title = "Saut";
    Mood mood = Mood::CALM;
    Color tint;
    Vec3 scale{1};
    std::vector<Bounce> bounces;
    void read(Record& from)
    {
        from.field("count", count, 1, 5);
        from.field("title", title);
        from.field("mood", mood, {"CALM", "WILD"});
        from.field("tint", tint);
        from.field("scale", scale);
        from.field("bounces", bounces);
    }
};

}

TEST(Record, LogsInvalidValuesAndKeepsTheirDefaults)
{
    std::string output;
    const LogCapture log([&](LogLevel, const std::string& line) { output += line + "\n"; });
    const Json fields = (*parse_config(R"(count = 9
title = 12
mood = "WILD"
tint = "#ff0000"
scale = [1, 2]
bounces = [{"height": 2}, {"height": "x"}, {"hieght": 3}]
colour = 1
)"))[""];
    Tuning tuning;
    Record record("board/hop", fields);
    record.read_into(tuning);
    EXPECT_EQ(tuning.count, 3);
    EXPECT_EQ(tuning.title, "Saut");
    EXPECT_EQ(tuning.mood, Mood::WILD);
    EXPECT_EQ(tuning.tint, (Color{1, 0, 0, 1}));
    EXPECT_EQ(tuning.scale, Vec3(1));
    // List entries with a faulty or unknown field are kept, so the positions of the others don't
    // shift.
    EXPECT_EQ(tuning.bounces.size(), 3u);
    EXPECT_EQ(tuning.bounces[0].height, 2);
    // Known fields are reported in the order in which `read` asks for them, and unknown keys come
    // after them. Entries of a list add their index, counted from 0.
    EXPECT_EQ(output, R"(Record: board/hop : « count » doit être un nombre entier de 1 à 5, pas 9
Record: board/hop : « title » doit être un texte, pas 12
Record: board/hop : « scale » doit être une liste de 3 nombres, pas [1,2]
Record: board/hop : bounces[1] : « height » doit être un nombre de 0 à 10, pas "x"
Record: board/hop : bounces[2] : champ inconnu « hieght »
Record: board/hop : champ inconnu « colour »
)");
    EXPECT_EQ(record.faults().size(), 6u);
}

TEST(Assets, MissingFilesAreLoggedOnce)
{
    std::vector<std::string> lines;
    const LogCapture log([&](LogLevel, const std::string& line) { lines.push_back(line); });
    EXPECT_FALSE(assets::exists("nowhere/x.png"));
    EXPECT_FALSE(assets::read("../CMakeLists.txt"));
    EXPECT_TRUE(assets::list("nowhere").empty());
    // Drops whatever the calls above logged, so that the next comparison sees the lines of
    // `load_record` alone.
    lines.clear();
    EXPECT_EQ(load_record<Bounce>("board/nothing").height, 1);
    EXPECT_EQ(lines, std::vector<std::string>{"assets: \"board/nothing.cfg\" is missing"});
    EXPECT_TRUE(assets::read("fonts.cfg"));
}
