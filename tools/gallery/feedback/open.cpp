/*
 * Registers two scenes about feedback during play. In one, a Chatter inside a match against the
 * computer emits events that the match has to announce. In the other, rewards fly from a button to
 * their counters, once when the scene opens and again at each press.
 */
#include "tools/gallery/feedback/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/panel.h"
#include "game/board/match_scene.h"
#include "game/feedback/feedback_layer.h"
#include "game/match/game_events.h"
#include "game/widgets/kit/icon_label.h"

namespace {

/// Tells something every second.
class Chatter : public Node {
private:
    void ready() override { _talk(); }
    Task<> _talk()
    {
        // The events come 1, 1.5 and 2 seconds after the start, close enough to follow one another
        // quickly, and then stop.
        auto& events = service<GameEvents>();
        co_await seconds(1);
        events.player_finished_ranked.emit(2, 2);
        co_await seconds(0.5);
        events.game_saved.emit("Dimanche chez mamie");
        co_await seconds(0.5);
        events.ejected_from_match.emit();
    }
};

/// Two counters and a button that fills them.
class RewardSample : public Control {
public:
    RewardSample();

private:
    void ready() override { _reward(); }
    Task<> _reward();

    int _earned_coins = 0, _earned_xp = 0;
    // The order of these members matters, as they are initialized in the order of declaration:
    // `_counters` needs `_middle`, and both labels and `_again` need `_counters`. `_feedback` is
    // last, so it is added after everything that its rewards fly over.
    Center& _middle;
    Row& _counters;
    IconLabel& _coins = _counters.add<IconLabel>("coin", "0", "Numeric");
    IconLabel& _xp = _counters.add<IconLabel>("xp", "0", "Numeric");
    Button& _again;
    FeedbackLayer& _feedback = add<FeedbackLayer>();
};

}

// The comma expression adds the panel before the Center, which puts the background behind it. The
// button goes into the column that holds the row of counters, below that row.
RewardSample::RewardSample()
    : _middle((add<Panel>("Surface0").place(anchors::FULL), add<Center>())),
      _counters(_middle.add<Column>(260).add<Row>(40)),
      _again(_counters.parent()->add<Button>("Encore !", "CtaPrimary"))
{
    place(anchors::FULL);
    _middle.place(anchors::FULL);
    _again.pressed.connect(this, [this] { _reward(); });
}

Task<> RewardSample::_reward()
{
    // Lets the layout settle, since the flights start and end at positions read from the button
    // and the icons.
    co_await frames(2);
    // Each call adds its share to the total before showing it. The totals are members, so a press
    // while coins are still in flight adds to the same count.
    _feedback.spawn_coin_reward(_again.center(), _coins.icon_rect().center(), 100,
        [this](int share) { _coins.set_text(std::to_string(_earned_coins += share)); });
    co_await seconds(0.8);
    _feedback.spawn_xp_reward(_again.center(), _xp.icon_rect().center(), 30,
        [this](int share) { _xp.set_text(std::to_string(_earned_xp += share)); });
}

static std::unique_ptr<Node> _build_chatter()
{
    // The setup is written before the MatchScene is created, so that the scene finds one person
    // and three computer players.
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
    scenes::add<RewardSample>("scenes/test/rewards");
}
