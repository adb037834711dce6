/*
 * Registers scenes that start a whole match against the computer with one of three beginnings, for
 * two or four players and for both board views. _build() writes the choice into the shared
 * services, creates the match and then sets up its intro before the scene is handed over.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/camera.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_setup.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "tools/gallery/table/board/open.h"

namespace {

/// Begins with the view of another camera, as when the match follows the board behind the menus.
class Arrival : public Node {
private:
    void ready() override
    {
        Camera former;
        former.set_fov(32);
        former.set_position(LudoBoardLayout::CENTER + Vec3(1.2f, 2.28f, 2.2f));
        former.look_at(LudoBoardLayout::CENTER);
        // Arrival must be a direct child of a MatchScene, because the cast is not checked.
        static_cast<MatchScene*>(parent())->camera().begin_handoff(former, 0.9);
    }
};

}

static std::unique_ptr<Node> _build(int player_count, bool is_from_above, std::string_view kind)
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::VS_COMPUTER;
    setup.player_count = player_count;
    setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    service<SettingsManager>().board_view_mode = is_from_above ? SettingsManager::TOP_DOWN : SettingsManager::IMMERSIVE;
    auto match = std::make_unique<MatchScene>();
    // "yards" shares the HERO_FLEX style with "hero" but has the intro disabled. "emerge" is
    // disabled as well and gets its camera movement from Arrival.
    match->intro().intro_style = kind == "emerge" ? MatchIntroDirector::EMERGE : MatchIntroDirector::HERO_FLEX;
    match->intro().enabled = kind == "hero";
    if (kind == "emerge")
        match->add<Arrival>();
    return match;
}

void add_intro_gallery()
{
    // Gives 3 × 2 × 2 = 12 scenes, such as "scenes/test/intro_emerge_2_top". The views in `kind`
    // refer to string literals, so the copies in the builders stay valid.
    for (const std::string_view kind : {"emerge", "yards", "hero"})
        for (const int player_count : {2, 4})
            for (const bool is_from_above : {false, true})
                scenes::add(fmt::format("scenes/test/intro_{}_{}{}", kind, player_count, is_from_above ? "_top" : ""),
                    [=] { return _build(player_count, is_from_above, kind); });
}
