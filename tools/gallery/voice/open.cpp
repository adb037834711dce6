/*
 * Registers two scenes with a pretended voice chat, one over a lobby and one over the online HUD.
 * Opening either puts a Chatter on the tree's root and returns the scene to show. Two seconds
 * after it is ready, Chatter sets the game mode to online, hands four made-up players to
 * VoiceChatManager and is done.
 */
#include "tools/gallery/voice/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/match/game_setup.h"
#include "game/voice/voice_chat_manager.h"

namespace {

/// Says who speaks once all are there.
class Chatter final : public Node {
    void ready() override { _talk(); }
    Task<> _talk()
    {
        using enum VoiceTransport::PeerState;
        co_await seconds(2);
        service<GameSetup>().mode = GameSetup::ONLINE;
        // Only "a" is marked as local. Fields that aren't named keep their defaults, so "c" has
        // nothing but a seat and a failed connection.
        service<VoiceChatManager>().pretend_for_tests({{.user_id = "a",
                                                           .seat = 0,
                                                           .is_local = true,
                                                           .state = CONNECTED,
                                                           .mic = true,
                                                           .speaking = true,
                                                           .level = 0.6},
            {.user_id = "b", .seat = 1, .state = CONNECTED, .mic = true, .speaking = true, .level = 0.8},
            {.user_id = "c", .seat = 2, .state = FAILED},
            {.user_id = "d", .seat = 3, .state = CONNECTED, .mic = true, .muted = true}});
    }
};

}

void open_gallery_voice(Tree& tree)
{
    // Both parts of a pair point to string literals, so the path copied into the function below
    // stays valid after the loop.
    for (const auto& [name, path] : {std::pair("lobby", "scenes/test/lobby_4"), {"match", "scenes/test/hud_online"}})
        scenes::add(std::string("scenes/test/voice/") + name, [&tree, path] {
            tree.root().add<Chatter>();
            return scenes::build(path);
        });
}
