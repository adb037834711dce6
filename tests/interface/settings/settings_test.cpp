/*
 * Runs the settings manager on a fresh user folder with a scripted device and compares its values
 * with what reaches settings.cfg. Each start builds a new tree, so calling it again acts like
 * restarting the game. Changes are saved while the tree steps, when the device pauses and when the
 * tree is destroyed. The tests with disk trouble make the file unwritable or unreadable for a
 * while and then let time pass until the manager tries again.
 */
#include "engine/base/log.h"
#include "engine/files/config_file.h"
#include "engine/platform/scripted_device.h"
#include "engine/scene/tree.h"
#include "game/interface/display/notices.h"
#include "game/interface/settings/settings_manager.h"
#include "tests/engine/files/disk_trouble.h"
#include <gtest/gtest.h>

namespace {

// The tree is declared last and so destroyed first. The manager saves when its tree ends, and at
// that moment it still needs the folder and the device.
struct Settings : testing::Test {
    // Replaces the tree, which ends the previous manager, so a reference from an earlier call is
    // no longer valid. The device has to be provided before the manager starts, because the first
    // values depend on its locale and hardware.
    SettingsManager& start(const std::vector<std::string>& arguments = {})
    {
        tree.emplace();
        tree->provide_service<Device>(device);
        return tree->start_service<SettingsManager>(arguments);
    }
    /// Returns the content of the file, read independently of the settings.
    static ConfigFile file() { return ConfigFile("settings.cfg"); }

    FreshUserFolder folder;
    ScriptedDevice device;
    std::optional<Tree> tree;
};

}

TEST_F(Settings, AFirstStartWritesEveryKeyOnce)
{
    // The script must be filled before the start, since the manager derives the first language and
    // graphics quality from it.
    device.script().locale = "pt-BR";
    device.script().system = "Android";
    device.script().adapter = "Adreno (TM) 740";
    device.script().processors = 8;
    auto& settings = start();
    EXPECT_FALSE(settings.camera_auto_focus_enabled);
    EXPECT_EQ(settings.commentator_mode, SettingsManager::CHATTY);
    EXPECT_EQ(settings.language_code.get(), "en");
    EXPECT_EQ(settings.graphics_quality, SettingsManager::MEDIUM);
    // These counts include each stored key, so adding or removing a setting changes them.
    EXPECT_EQ(file().section("gameplay").size(), 14u);
    EXPECT_EQ(file().section("audio").size(), 13u);
    EXPECT_EQ(file().section("video").size(), 2u);
    EXPECT_TRUE(user_folder().read("settings.cfg")->starts_with("[gameplay]\ncamera_auto_focus=false\n"));
}

TEST_F(Settings, KeepsUnknownKeys)
{
    user_folder().write("settings.cfg",
        "[shop]\nlast_offer=\"gems\"\n[gameplay]\nfuture_key=3\n[video]\nlanguage_code=\"EN-gb\"\ngraphics_quality=7\n"
        "[network]\nserver_host=\"old\"\nproxy=true\n");
    // The last server argument wins and loses its blanks. The address comes from the command line
    // and not from the file, whose old server_host key is removed while the unknown proxy key
    // stays.
    auto& settings = start({"ludo", "--server=first:1", "--server= host:7350 "});
    EXPECT_TRUE(settings.camera_auto_focus_enabled) << "the file exists, but the key is missing";
    EXPECT_EQ(settings.language_code.get(), "en");
    EXPECT_EQ(settings.server_host(), "host:7350");
    EXPECT_EQ(int(settings.graphics_quality.get()), 7);

    settings.music_volume = 0.25;
    // One step is enough to write the change. The unknown keys must survive this rewriting of the
    // file.
    tree->step(0.016);
    EXPECT_EQ(text_in(file().section("shop"), "last_offer"), "gems");
    EXPECT_EQ(int_in(file().section("gameplay"), "future_key"), 3);
    EXPECT_EQ(real_in(file().section("audio"), "music_volume"), 0.25);
    EXPECT_FALSE(file().has("network", "server_host"));
    EXPECT_TRUE(file().has("network", "proxy"));
}

TEST_F(Settings, ASecondStartChangesNothingAndADamagedFileIsSetAside)
{
    start();
    const std::string complete = *user_folder().read("settings.cfg");
    start();
    EXPECT_EQ(user_folder().read("settings.cfg"), complete);

    // The manager starts with the values of a first start and writes a complete file again. The
    // damaged one remains beside it, hence two files.
    user_folder().write("settings.cfg", "\x01\x02 no settings");
    EXPECT_FALSE(start().camera_auto_focus_enabled);
    EXPECT_EQ(user_folder().read("settings.cfg"), complete);
    EXPECT_EQ(user_folder().list().size(), 2u) << "the damaged file is kept";
}

TEST_F(Settings, FailedWritesAreReportedOnceAndRetried)
{
    struct : Notices {
        void notify_local(const std::string&, const std::string&, const std::string&) override { count++; }
        int count = 0;
    } notices;
    const LogCapture quiet([](LogLevel, const std::string&) { });
    auto& settings = start();
    // The notices arrive after the manager has started and must still receive its reports.
    tree->provide_service<Notices>(notices);
    const auto volume = [] { return real_in(file().section("audio"), "music_volume"); };
    // The disk is full only until this function returns. The second that passes inside lets the
    // manager try to save and fail.
    const auto change_on_full_disk = [&](double wish) {
        const FullDisk disk;
        settings.music_volume = wish;
        tree->run_for(1);
        EXPECT_NE(volume(), wish);
    };
    change_on_full_disk(0.1);
    // A second failure without a successful save in between brings no further notice.
    change_on_full_disk(0.2);
    EXPECT_EQ(notices.count, 1);
    // Enough time for the manager to try again by itself, without a new change.
    tree->run_for(30);
    EXPECT_EQ(volume(), 0.2) << "there is space on the disk again";

    change_on_full_disk(0.3);
    // The successful save in between allows a new notice, so the count rises from 1 to 2.
    EXPECT_EQ(notices.count, 2);
    // No time passes between the signal and the check, so pausing has to save at once.
    device.paused.emit();
    EXPECT_EQ(volume(), 0.3) << "a phone may end a paused game";

    change_on_full_disk(0.4);
    tree.reset();
    EXPECT_EQ(volume(), 0.4) << "the settings are saved at the end";
}

TEST_F(Settings, ATemporarilyUnreadableFileIsAppliedLater)
{
    const LogCapture quiet([](LogLevel, const std::string&) { });
    user_folder().write("settings.cfg", "[audio]\nmusic_volume=0.1\nsfx_volume=0.1\n[later]\nkept=true\n");
    // Held in an optional so that the trouble can end in the middle of the test.
    std::optional<UnreadableFile> trouble("settings.cfg");
    auto& settings = start();
    // The default applies as long as the file can't be read.
    EXPECT_EQ(settings.music_volume, 0.8);
    settings.sfx_volume = 0.5;
    tree->run_for(1);
    // Writing now would replace content that the manager has not seen, such as the "later"
    // section.
    EXPECT_TRUE(trouble->is_untouched());
    trouble.reset();
    tree->run_for(30);
    // The late reading merges both sides: the untouched music volume changes from 0.8 to the
    // stored 0.1, while the effects keep the player's 0.5 and not the stored 0.1.
    EXPECT_EQ(settings.music_volume, 0.1);
    EXPECT_EQ(settings.sfx_volume, 0.5) << "values that the player has changed meanwhile are kept";
    EXPECT_EQ(real_in(file().section("audio"), "sfx_volume"), 0.5);
    EXPECT_TRUE(file().has("later", "kept"));
}

TEST_F(Settings, ChecksEachValueAndAnnouncesIt)
{
    auto& settings = start();
    std::vector<double> heard;
    settings.music_volume_changed.connect([&](double volume) { heard.push_back(volume); });
    settings.music_volume = 1.7;
    settings.music_volume = 1;
    // 1.7 is limited to 1. Assigning 1 again is announced too, although the value stays the same.
    EXPECT_EQ(heard, (std::vector<double>{1, 1}));
    settings.voice_mic_gain = 0.1;
    EXPECT_EQ(settings.voice_mic_gain, 0.25);
    settings.drag_magnet_level = 5;
    EXPECT_EQ(settings.drag_magnet_level, 2);
    EXPECT_EQ(settings.drag_magnet_level_label(), "Maximale");

    PawnMotionStyle style;
    settings.pawn_motion_changed.connect([&](PawnMotionStyle changed) { style = changed; });
    // A mode below the range becomes 0, which is why each style below is expected with mode 0.
    settings.pawn_motion_mode = -1;
    // 1.3 is nearer to 1.5 than to 1 and is raised, whereas 1.25 lies in the middle and falls to
    // 1.
    for (const auto& [wish, speed] : {std::pair(1.25, 1.0), {1.3, 1.5}, {2.5, 2.0}, {9.0, 3.0}}) {
        settings.pawn_motion_speed = wish;
        EXPECT_EQ(style, (PawnMotionStyle{0, speed})) << wish;
    }

    int languages = 0;
    settings.language_changed.connect([&] { languages++; });
    settings.language_code = "de";
    // "de" is reduced to French, which is already the language, so nothing is announced.
    EXPECT_EQ(languages, 0);
    settings.language_code = "en_US";
    EXPECT_EQ(languages, 1);
}

TEST_F(Settings, TheInitialGraphicsQualityDependsOnTheDevice)
{
    // Takes the system, the graphics adapter and the number of processors. On Android both must be
    // good enough: the Adreno 740 gets only LOW with 6 processors, and the Mali-G57 gets LOW even
    // with 8.
    const auto tier = SettingsManager::detect_default_graphics_quality;
    EXPECT_EQ(tier("Linux", "", 2), SettingsManager::HIGH);
    EXPECT_EQ(tier("Linux", "llvmpipe (LLVM 15.0.6, 256 bits)", 8), SettingsManager::LOW)
        << "there is no graphics card";
    EXPECT_EQ(tier("Android", "Adreno (TM) 740", 6), SettingsManager::LOW);
    EXPECT_EQ(tier("Android", "Mali-G57", 8), SettingsManager::LOW);
    EXPECT_EQ(tier("Android", "Mali-G710 MC10", 8), SettingsManager::MEDIUM);
}
