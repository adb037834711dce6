/*
 * Registers three scenes with a pretended voice chat and sets up what helps to follow the real
 * one. The options for tracing and for the test tone are read once, when the gallery is opened,
 * and go to VoiceChatManager and its transport. The scenes are built later, on request: each puts
 * a Chatter on the tree's root, which waits two seconds, hands four made-up players to
 * VoiceChatManager and then keeps reporting a microphone level.
 */
#include "tools/gallery/talk/voice/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/community/people/player_card_modal.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/ludo/match/game_setup.h"
#include "game/talk/voice/seen/voice_debug_overlay.h"
#include "game/talk/voice/voice_chat_manager.h"
#include "game/talk/voice_transport/voice_transport_webrtc.h"
#include "tools/gallery/workshop/errands/errand.h"

namespace {

/// Pretends that the players talk once all have joined.
class Chatter final : public Node {
public:
    explicit Chatter(bool shows_card) : _shows_card(shows_card) { }

private:
    void ready() override { _talk(); }
    Task<> _talk()
    {
        using enum VoiceTransport::PeerState;
        co_await seconds(2);
        service<GameSetup>().mode = GameSetup::ONLINE;
        // Designated initialisers must follow the order in which the struct declares its fields.
        // Those left out, such as the level of "c" and "d", keep their defaults.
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
        if (_shows_card) {
            // The card is opened by seat, so the match start must first say who sits there: "d" on
            // seat 3, the same as in the list above, with the name stored under the seat's number
            // as text.
            service<NetworkManager>().set_match_start({{"seatOfUser", {{"d", 3}}}, {"displayNames", {{"3", "Tom"}}}});
            add<Layer>(NavStack::LAYER).add<PlayerCardModal>().open_for_seat(3);
        }
        // The wait is the loop's step, so the first level is sent at once and the next ones follow
        // every tenth of a second. The value equals the level of the local player "a".
        for (;; co_await seconds(0.1))
            service<VoiceChatManager>().input_level_changed.emit(0.6);
    }

    const bool _shows_card;
};

}

void open_gallery_voice(Tree& tree)
{
    auto& voices = service<VoiceChatManager>();
    voices.is_traced = errand::has("--voice-debug");
    // The transport is looked up by its name, so VoiceChatManager must already have it when the
    // gallery is opened.
    voices.find<VoiceTransportWebRTC>("Transport")->set_test_tone(errand::number("--voice-test-tone="));
    tree.start_service<VoiceDebugOverlay>();
    errand::add("--voice-debug --voice-test-tone=440",
        "logs what happens in the voice chat, which F8 also shows; sends a tone instead of the microphone's sound");
    // The name is copied into the scene's function, as the loop variable is gone when the scene is
    // built. "match" and "card" share the HUD scene and differ only in the flag for Chatter.
    for (const std::string name : {"lobby", "match", "card"})
        scenes::add("scenes/test/voice/" + name, [&tree, name] {
            tree.root().add<Chatter>(name == "card");
            return scenes::build(name == "lobby" ? "scenes/test/lobby_4" : "scenes/test/hud_online");
        });
}
