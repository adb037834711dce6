/*
 * Registers scenes in which the connection breaks, and one that offers a seat back after a
 * restart. Each of the first kind builds another gallery scene and adds a Tunnel, which waits and
 * then sends the events that the network would send.
 */
#include "tools/gallery/connections/lost_line/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/ludo/match/game_events.h"

namespace {

/// Interrupts the connections of three players after a few seconds.
class Tunnel final : public Node {
private:
    void ready() override { _enter(); }
    Task<> _enter()
    {
        co_await seconds(3);
        auto& events = service<GameEvents>();
        auto& network = service<NetworkManager>();
        // Only a room has a lobby state. The ids on seats 1 and 2 are added to its "away" list
        // before the signal is emitted, so that listeners read the changed state.
        if (Json& room = network.last_lobby_state; !room.empty()) {
            for (const char* place : {"1", "2"})
                room["away"].push_back(room["seats"].value(place, ""));
            events.net_lobby_state.emit(4, -1, 4, "");
        }
        // The same two seats are reported away to a running match; after them comes the player's
        // own line.
        for (const int seat : {1, 2})
            events.net_player_away.emit(seat, true);
        events.net_line_waiting.emit(true);
    }
};

}

/// Shows what players are asked when they restart the game after closing it in the middle of a match.
static std::unique_ptr<Node> _seat_that_waits()
{
    auto home = scenes::build("scenes/ui/main_menu");
    home->add<Layer>(NavStack::LAYER + 1)
        .add<ConfirmModal>()
        .ask("Ta partie t'attend !", "Ta place est gardée.", "Reprendre ma place", "Quitter la partie");
    return home;
}

void open_gallery_lost_line(Tree& tree)
{
    scenes::add("scenes/test/lost_line/seat", _seat_that_waits);
    // Pairs the last part of the new name with the scene it reuses: "room" registers
    // "scenes/test/lost_line/room", which builds "scenes/test/lobby_4".
    for (const auto& [name, scene] :
        {std::pair("match", "hud_online"), {"arsenal", "arsenal_match"}, {"race", "race_middle"},
            {"watch", "hud_watch"}, {"chat", "match_chat"}, {"room", "lobby_4"}, {"letters", "conversation_live"}})
        scenes::add(std::string("scenes/test/lost_line/") + name, [&tree, scene] {
            // Added to the root because the scene is only built on the next line. The Tunnel is
            // therefore no child of that scene.
            tree.root().add<Tunnel>();
            return scenes::build(std::string("scenes/test/") + scene);
        });
}
