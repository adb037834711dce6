#include <cstdio>
#include <gtest/gtest.h>
#include <map>
#include <string>

namespace {

struct Sound {
    double loudness, on_phone, peak, silence, seconds;
};

}

/// Measures all sounds in a folder of the assets. The keys are their names.
static std::map<std::string, Sound> listen_to(const std::string& folder)
{
    std::map<std::string, Sound> sounds;
    FILE* lines = popen(
        ("printf '%s\\0' '" LUDO_ASSETS "/" + folder + "'/*.ogg | xargs -0 -n 1 -P 8 '" LUDO_LOUDNESS "'").c_str(),
        "r");
    Sound sound;
    char path[4096];
    while (fscanf(lines, "%lf %lf %lf %lf %lf %4095[^\n]", &sound.loudness, &sound.on_phone, &sound.peak,
               &sound.silence, &sound.seconds, path)
        == 6) {
        const std::string file = path;
        const std::size_t name = file.rfind('/') + 1;
        sounds[file.substr(name, file.size() - name - 4)] = sound;
    }
    EXPECT_EQ(pclose(lines), 0);
    return sounds;
}

static constexpr double MUSIC_LOUDNESS = -20;
// Between the samples, the wave can rise half a decibel higher.
static constexpr double HIGHEST_PEAK = -1.5;

TEST(Music, HasTheSameLoudnessEverywhereAndNoSilence)
{
    const auto pieces = listen_to("music");
    EXPECT_GE(pieces.size(), 16u);
    for (const auto& [name, piece] : pieces) {
        EXPECT_NEAR(piece.loudness, MUSIC_LOUDNESS, 0.5) << name;
        EXPECT_LT(piece.peak, HIGHEST_PEAK) << name;
        EXPECT_LT(piece.silence, 2) << name;
        EXPECT_GE(piece.seconds, 60) << name;
        EXPECT_LE(piece.seconds, 120) << name;
    }
}

TEST(Sounds, AreAudibleOverTheMusicWithoutDrowningIt)
{
    const auto sounds = listen_to("sounds");
    EXPECT_FALSE(sounds.empty());
    for (const auto& [name, sound] : sounds) {
        EXPECT_GT(sound.loudness, MUSIC_LOUDNESS - 12) << name;
        EXPECT_LT(sound.loudness, MUSIC_LOUDNESS + 6) << name;
        EXPECT_GT(sound.on_phone, sound.loudness - 8) << name << " can't be heard on a phone";
        EXPECT_LT(sound.peak, HIGHEST_PEAK) << name;
        // One of several variants is chosen at random, so "sfx_roll_3" must be as loud as "sfx_roll".
        if (const std::size_t end = name.size() - 2; name[end] == '_' && std::isdigit(name.back()))
            EXPECT_NEAR(sound.loudness, sounds.at(name.substr(0, end)).loudness, 1) << name;
    }
}
