/*
 * Registers the demo of collected rewards and a match against the computer in which Chatter makes
 * messages appear. Chatter emits events on the shared GameEvents service, so whatever listens
 * there reacts as it would in play.
 */
#include "tools/gallery/table/feedback/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"
#include "game/table/board/match_scene.h"
#include "tools/gallery/table/feedback/reward_collect_demo.h"

namespace {

/// Triggers several messages of the match.
class Chatter : public Node {
private:
    void ready() override { _talk(); }
    Task<> _talk()
    {
        auto& events = service<GameEvents>();
        // The events follow at 1, 1.5 and 2 seconds, which spaces them out enough to see one
        // message arrive after another.
        co_await seconds(1);
        events.player_finished_ranked.emit(2, 2);
        co_await seconds(0.5);
        events.game_saved.emit("Dimanche chez mamie");
        co_await seconds(0.5);
        events.ejected_from_match.emit();
    }
};

}

static std::unique_ptr<Node> _build_chatter()
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::VS_COMPUTER;
    setup.player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    auto match = std::make_unique<MatchScene>();
    match->add<Chatter>();
    return match;
}

void open_gallery_feedback(Tree&)
{
    scenes::add("scenes/test/toasts", _build_chatter);
    scenes::add<RewardCollectDemo>("scenes/demo/reward_collect_demo");
}
