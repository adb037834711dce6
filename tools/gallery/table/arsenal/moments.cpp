/*
 * Registers scenes that open an arsenal match; all but one also set up a prepared position and,
 * where the entry asks for it, use an item or make a forced roll. A builder writes the match
 * options into shared services, creates the match and hangs a node under it. That node skips the
 * intro, replaces pawns and items with the entry's own, and then acts. The options must precede
 * the match, and the placement must precede the item and the roll.
 */
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/match/dice_system.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/board_manager.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "tools/gallery/table/arsenal/open.h"

using enum PawnState;

namespace {

/// An effect of an item.
struct Moment {
    const char* name;
    std::vector<Pawn> pawns; ///< id, -, state, progress
    std::function<void(ArsenalSession&)> lay; ///< places items before the moment begins
    int die = 0; ///< moves the first pawn of seat 0; 0 for no move
    ItemId item = ItemId::NONE; ///< used by seat 0 before the roll
    // The meaning depends on the item: use_mine passes ring cell 9, use_gel passes pawn id 5, and
    // use_portails passes its two cells, 9 and 17.
    int target = -1, second_target = -1;
};

/// Plays the moment as soon as the match has begun.
class ArsenalMoment : public Node {
public:
    explicit ArsenalMoment(const Moment& moment) : _moment(moment) { }

private:
    void ready() override { _play(); }
    Task<> _play();
    void _set_up();

    const Moment& _moment;
};

}

static constexpr int LONG = 8; ///< in turns

/// Places something of every kind, with different remaining times.
static void _lay_everything(ArsenalSession& session)
{
    auto& objects = session.objects;
    objects.add_device(ItemId::RESSORT, 0, {9}, LONG);
    objects.add_device(ItemId::TREMPLIN, 1, {16}, 5);
    objects.add_device(ItemId::GLACE, 2, {29}, 3);
    objects.add_device(ItemId::PORTAILS, 3, {4, 42}, 7);
    objects.add_device(ItemId::PORTAILS, 1, {21, 31}, 2);
    objects.add_device(ItemId::TREMPLIN, 0, {48}, 1);
    objects.add_device(ItemId::RESSORT, 2, {35}, 4);
    objects.add_device(ItemId::GLACE, 3, {22}, 6);
    objects.add_mine(0, 2, 5);
    objects.take_box(19, 3);
    // The first two arguments are the pawn's id and its seat, with four ids to a seat: pawn 5 has
    // seat 5 / 4 = 1, pawn 13 has seat 3.
    auto& effects = session.pawn_effects;
    effects.add_shield(0, 0, 0);
    effects.add_reverse(1, 0, 0);
    effects.freeze(5, 1, 0);
    effects.freeze(10, 2, 0);
    effects.add_shield(13, 3, 0);
}

// Where a die is given, it fits the start and the placed object: in "mine", pawn 0 goes from 4 by
// 5 to cell 9, where the mine lies. The use_ entries leave the die at 0, so they end once the item
// is used, and an empty `lay` places nothing.
static const std::vector<Moment> MOMENTS{
    {"board",
        {{0, -1, RING, 7}, {1, -1, RING, 40}, {5, -1, RING, 5}, {6, -1, RING, 25}, {9, -1, RING, 1}, {10, -1, RING, 20},
            {13, -1, RING, 8}, {14, -1, RING, 30}},
        _lay_everything},
    {"crowd",
        {{0, -1, RING, 8}, {1, -1, RING, 8}, {5, -1, RING, 2}, {6, -1, RING, 2}, {7, -1, RING, 2}, {9, -1, RING, 19},
            {13, -1, RING, 23}},
        [](auto& session) {
            for (const int pawn : {0, 1, 6})
                session.pawn_effects.add_shield(pawn, pawn / 4, 0);
            for (const int pawn : {5, 9})
                session.pawn_effects.freeze(pawn, pawn / 4, 0);
            session.pawn_effects.add_reverse(1, 0, 0);
            session.objects.add_device(ItemId::GLACE, 1, {10}, LONG);
        }},
    {"reverse", {{0, -1, RING, 9}}, [](auto& session) { session.pawn_effects.add_reverse(0, 0, session.turn_serial); },
        5},
    {"mine", {{0, -1, RING, 4}, {5, -1, RING, 40}}, [](auto& session) { session.objects.add_mine(1, 9, LONG); }, 5},
    {"mine_blocked", {{0, -1, RING, 4}, {5, -1, RING, 40}},
        [](auto& session) {
            session.objects.add_mine(1, 9, LONG);
            session.pawn_effects.add_shield(0, 0, 0);
        },
        5},
    {"box", {{0, -1, RING, 2}}, [](auto& session) { session.inventory.remove(0, 0); }, 4},
    {"ressort", {{0, -1, RING, 4}}, [](auto& session) { session.objects.add_device(ItemId::RESSORT, 1, {9}, LONG); },
        5},
    {"tremplin", {{0, -1, RING, 4}}, [](auto& session) { session.objects.add_device(ItemId::TREMPLIN, 1, {9}, LONG); },
        5},
    {"glace", {{0, -1, RING, 4}}, [](auto& session) { session.objects.add_device(ItemId::GLACE, 1, {9}, LONG); }, 5},
    {"portails", {{0, -1, RING, 4}},
        [](auto& session) { session.objects.add_device(ItemId::PORTAILS, 1, {9, 17}, LONG); }, 5},
    {"use_mine", {{0, -1, RING, 4}}, {}, 0, ItemId::MINE, 9},
    {"use_ressort", {{0, -1, RING, 4}}, {}, 0, ItemId::RESSORT, 9},
    {"use_portails", {{0, -1, RING, 4}}, {}, 0, ItemId::PORTAILS, 9, 17},
    {"use_shield", {{0, -1, RING, 4}}, {}, 0, ItemId::SHIELD, 0},
    {"use_gel", {{0, -1, RING, 4}, {5, -1, RING, 48}}, {}, 0, ItemId::GEL, 5},
};

void ArsenalMoment::_set_up()
{
    auto& match = *static_cast<MatchScene*>(parent());
    // The cast to a reference throws std::bad_cast if the match runs other rules; _open_match
    // picks the ARSENAL variant for this.
    auto& session = dynamic_cast<ArsenalSession&>(*service<TurnManager>().arsenal());
    match.board_manager().apply_scenario(_moment.pawns);
    // The figures are set up again from the pawns that apply_scenario has just changed, so this
    // has to follow it.
    match.pawns().setup(match.board_manager().all_pawns);
    if (_moment.lay)
        _moment.lay(session);
    // Seat 0 gets the item in place 0, and _play later activates 0; the two must agree.
    if (_moment.item != ItemId::NONE)
        session.inventory.replace(0, 0, _moment.item);
    service<GameEvents>().freestyle_state_changed.emit();
}

Task<> ArsenalMoment::_play()
{
    co_await frames(2);
    auto& match = *static_cast<MatchScene*>(parent());
    match.intro().skip();
    co_await seconds(0.1);
    _set_up();
    co_await seconds(1);
    auto& turns = service<TurnManager>();
    if (_moment.item != ItemId::NONE)
        turns.freestyle_activate(0, _moment.target, false, _moment.second_target);
    if (!_moment.die)
        co_return;
    // The other die is fixed at 1, so the roll is fully known; it has to be set before the roll is
    // requested.
    match.dice().set_forced_pair(_moment.die, 1);
    turns.request_roll();
    co_await turns.all_shown();
    turns.set_active_pawn(0);
    // The loop runs over its own DicePool, so the tap cannot change what is being iterated, and
    // `break` spends a single die even if both show the same value.
    for (const Die& die : DicePool(turns.dice_pool()))
        if (die.value == _moment.die) {
            turns.tap_die(die.id);
            break;
        }
    co_await turns.all_shown();
    if (turns.arsenal()->pending_portal(match.board_manager().all_pawns))
        turns.freestyle_resolve_portal(true);
}

static std::unique_ptr<MatchScene> _open_match(bool is_from_above, bool reduces_motion, int people = 1)
{
    auto& setup = service<GameSetup>();
    setup.mode = GameSetup::VS_COMPUTER;
    setup.player_types.fill(GameSetup::AI);
    // Seats before `people` are human and the rest stay AI: with 1, seat 0 is a person; with 0,
    // the match plays itself.
    std::fill_n(setup.player_types.begin(), people, GameSetup::HUMAN);
    setup.rules = MatchRules::tamo();
    setup.freestyle_variant = FreestyleVariant::ARSENAL;
    auto& settings = service<SettingsManager>();
    settings.reduce_motion_enabled = reduces_motion;
    settings.board_view_mode = is_from_above ? SettingsManager::TOP_DOWN : SettingsManager::IMMERSIVE;
    return std::make_unique<MatchScene>();
}

static std::unique_ptr<Node> _build(const Moment& moment, bool is_from_above, bool reduces_motion)
{
    auto match = _open_match(is_from_above, reduces_motion);
    match->add<ArsenalMoment>(moment);
    return match;
}

void add_arsenal_moments()
{
    scenes::add("scenes/test/arsenal_match", [] { return _open_match(false, false, 0); });
    for (const Moment& moment : MOMENTS) {
        const std::string path = std::string("scenes/test/arsenal_") + moment.name;
        // `moment` refers to an element of the static table, so the reference captured here stays
        // valid after the loop; a table local to this function would leave the builders dangling.
        scenes::add(path, [&] { return _build(moment, false, false); });
        scenes::add(path + "_top", [&] { return _build(moment, true, false); });
        scenes::add(path + "_quiet", [&] { return _build(moment, false, true); });
    }
}
