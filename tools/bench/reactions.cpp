/*
 * Draws a low-tier match in which players 0 and 2 throw tomatoes at each other, and reports the
 * frame rate. The throws are emitted straight on GameEvents, so no player has to press anything.
 */
#include "game/belongings/economy/open.h"
#include "game/belongings/looks/open.h"
#include "game/belongings/shop/open.h"
#include "game/connections/countries/open.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/open.h"
#include "game/connections/online/session/inside_network.h"
#include "game/ludo/match/game_events.h"
#include "game/table/nameplate/open.h"
#include "game/talk/chat/game_chat_manager.h"
#include "game/talk/reactions/open.h"
#include "tools/bench/bench.h"
#include "tools/bench/seen_match.h"

/// Throws more often than any two players are allowed to.
MEASURE(reactions_fps_low, "frames a second of a match whose players throw tomatoes at each other, low tier")
{
    constexpr int FRAMES_BETWEEN = 30;
    // With 0 people, the computer plays each seat. SeenMatch calls this function before it changes
    // to the match scene, so the modules are open when the scene starts.
    SeenMatch match(SettingsManager::LOW, 0, [](Tree& tree) {
        tree.provide_service<Network>(tree.start_service<InsideNetwork>());
        tree.provide_service<HomeServer>(tree.start_service<InsideServer>());
        open_online(tree);
        tree.start_service<SocialManager>();
        open_nameplate(tree);
        open_countries(tree);
        open_economy(tree);
        open_looks(tree);
        open_shop(tree);
        tree.start_service<GameChatManager>();
        open_reactions(tree);
    });
    int frames = 0, thrower = 0;
    return frames_per_second([&] {
        // The first frame throws at once, then frames 30, 60 and so on: twice per second of game
        // time.
        if (frames++ % FRAMES_BETWEEN == 0) {
            // Switches between 2 and 0. The first throw goes from 2 to 0, the next from 0 to 2.
            thrower = 2 - thrower;
            service<GameEvents>().net_reaction_played.emit(thrower, "throw_tomato", "throwable", 2 - thrower);
        }
        match.frame();
    });
}
