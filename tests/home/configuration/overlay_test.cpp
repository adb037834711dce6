/*
 * Feeds configurations straight into RemoteConfig and checks what the overlay then shows: the
 * update screen or the message of the day. The fixture starts the services and keeps pointers to
 * the configuration and the overlay. The tests alternate apply_config with questions to the
 * overlay, so an expectation depends on the steps before it.
 */
#include "engine/ui/widgets/button.h"
#include "game/connections/online/remote_config.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/home/configuration/remote_config_overlay.h"
#include "tests/interface/navigation/navigation_stage.h"

namespace {

struct OverlayTest : NavigationStage {
    OverlayTest()
    {
        tree.provide_service<Network>(tree.start_service<InsideNetwork>());
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        tree.provide_service<BackendTransport>(tree.start_service<NetworkManager>());
        config = &tree.start_service<RemoteConfig>();
        // The tests compare with version 1.3, so a recommended or minimum version of 1.4 makes
        // this game outdated.
        config->set_overrides_for_tests("pc", "1.3");
        overlay = &tree.start_service<RemoteConfigOverlay>();
    }
    // The first button with exactly this text decides. A hidden button counts as not offered, and
    // so does a missing one.
    bool offers(const char* text)
    {
        for (Button* button : overlay->all<Button>())
            if (button->text() == text)
                return button->is_shown();
        return false;
    }
    void press(const char* text)
    {
        for (Button* button : overlay->all<Button>())
            if (button->text() == text)
                button->press();
    }

    RemoteConfig* config;
    RemoteConfigOverlay* overlay;
};

}

TEST_F(OverlayTest, AnOutdatedGameAsksForAnUpdate)
{
    open("a");
    config->apply_config({{"platforms", {{"pc", {{"recommended_version", "1.4"}}}}}});
    EXPECT_TRUE(overlay->is_update_screen_visible());
    press("Plus tard");
    EXPECT_FALSE(overlay->is_update_screen_visible());
    config->apply_config({{"platforms", {{"pc", {{"recommended_version", "1.5"}}}}}});
    EXPECT_TRUE(overlay->is_update_screen_visible()) << "this version was not postponed";

    // A minimum version can't be postponed, and the update button additionally depends on
    // download_url.
    config->apply_config({{"platforms", {{"pc", {{"min_version", "1.4"}, {"download_url", "https://example.org/"}}}}}});
    EXPECT_TRUE(offers("Mettre à jour"));
    config->apply_config({{"platforms", {{"pc", {{"min_version", "1.4"}}}}}});
    EXPECT_TRUE(overlay->is_update_screen_visible());
    EXPECT_FALSE(offers("Plus tard"));
    EXPECT_FALSE(offers("Mettre à jour")) << "there is no address";
}

TEST_F(OverlayTest, TheMessageOfTheDayIsShownOnTheHomeScreen)
{
    // The end lies 60 s ahead, so running for 63 s at the bottom passes it by 3 s.
    const std::int64_t soon = tree.clock().unix_milliseconds() + 60'000;
    config->apply_config({{"motd", {{"enabled", true}, {"title", "Tournoi"}, {"ends_at_ms", soon}}}});
    open("a");
    EXPECT_FALSE(overlay->is_motd_banner_visible());
    open(std::string(NavStack::MAIN_MENU_SCENE));
    EXPECT_TRUE(overlay->is_motd_banner_visible());
    tree.run_for(63);
    EXPECT_FALSE(overlay->is_motd_banner_visible()) << "the message has expired";
}
