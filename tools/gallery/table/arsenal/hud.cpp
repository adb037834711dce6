/*
 * Registers scenes that bring the item interface of a match into one state each, plus a sheet of
 * item cards. Opening a scene sets up the game from a Moment and adds a Staging node ahead of the
 * match scene. Once the match has settled, Staging skips the intro, fills the bag, places the
 * pawns, rolls if asked, and then runs the moment's function on a Stage. These functions use
 * targeting calls, imitated touches, or direct moves and game events.
 */
#include "engine/base/task.h"
#include "engine/scene/scenes.h"
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/arsenal_rules/arsenal_events.h"
#include "game/ludo/match/dice_system.h"
#include "game/table/arsenal/hud/arsenal_hud.h"
#include "game/table/board/hand/finger_aim.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/match_opening.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/hud/player_hud.h"
#include "tools/gallery/table/arsenal/open.h"

using enum PawnState;

namespace {

/// A running match, on which a moment acts.
struct Stage {
    MatchScene& match;
    ArsenalHud& hud;
    ArsenalSession& session;
    TurnManager& turns;

    // Pawns and cells share this one number; which of them is meant depends on the item that is
    // being aimed.
    Vec2 place_of(int pawn_or_cell) const { return hud.overlay().target_center(pawn_or_cell); }
    Control& card(int slot) const { return *hud.bag().card(slot); }
};

struct Moment {
    const char* name;
    // For seat 0, from the first slot on; the remaining slots are emptied.
    std::vector<ItemId> bag;
    bool has_rolled = false;
    // A plain function pointer can't carry values, which is why the functions below take their
    // cell, slot or seat as template arguments.
    Task<> (*play)(Stage stage) = nullptr;
    // Seats from 0 on that people play; computers take the rest. With 4 it is a local match, with
    // 0 computers play alone.
    int people = 1;
    bool is_in_yards = false; ///< all pawns are in their yards
    bool confirms = false; ///< the player confirms the end of each turn
};

/// Prepares the moment and plays it once the match has begun.
class Staging : public Node {
public:
    // Keeps a reference, so the moment has to outlive the node; the table of moments is static for
    // that.
    explicit Staging(const Moment& moment) : _moment(moment) { }

private:
    void ready() override { service<MatchOpening>().settled.connect(this, &Staging::_set); }
    void _set(MatchScene& match)
    {
        match.intro().skip();
        PawnList& pawns = match.board_manager().all_pawns;
        _match = match;
        // Runs up to its first pause before the pawns are placed. So the bag is filled first, and
        // the roll and the moment's action find the pawns in their places.
        _play();
        // Keeps the pawn's owner and replaces its state and progress.
        const auto put = [&](int id, int progress) { pawns[id] = {id, pawns[id].player, RING, progress}; };
        // The pawns stay in their yards, which the "stuck" moments need for a roll without a move.
        if (_moment.is_in_yards)
            return;
        put(0, 20);
        // One step along the ring, so that the forced dice 3 and 5 take this pawn to 4 or 6, where
        // the portal and the box are.
        put(1, 1);
        put(4, 11);
        put(8, 44);
        put(9, 30);
        put(12, 6);
        // The list was changed in place; this makes the drawn pawns follow it.
        match.pawns().setup(pawns);
    }
    Task<> _play()
    {
        auto& turns = service<TurnManager>();
        // The cast isn't checked; it relies on _build having chosen the ARSENAL variant.
        auto& session = static_cast<ArsenalSession&>(*turns.arsenal());
        for (int slot = 0; slot < session.inventory.slot_count(); slot++)
            session.inventory.replace(
                0, slot, slot < int(_moment.bag.size()) ? _moment.bag[std::size_t(slot)] : ItemId::NONE);
        service<GameEvents>().freestyle_state_changed.emit();
        co_await seconds(1);
        if (_moment.has_rolled) {
            turns.request_roll();
            // Waits until the roll has been shown, so that the action doesn't fall into the middle
            // of it.
            co_await turns.all_shown();
            co_await seconds(0.3);
        }
        auto* hud = _match->interface_layer().find<ArsenalHud>("ArsenalHud");
        // Moments without a function end here and just show the prepared match.
        if (_moment.play && hud)
            co_await _moment.play({*_match, *hud, session, turns});
    }

    const Moment& _moment;
    Weak<MatchScene> _match;
};

}

// Moments -------------------------------------------------------------------------------------------------------------

static Task<> _drag(Stage stage, int slot, Vec2 to, bool lets_go)
{
    Input& input = stage.hud.tree().input();
    const Vec2 from = stage.card(slot).center();
    const auto finger = [&](InputEvent::Kind kind, Vec2 place) {
        input.push({.kind = kind, .position = place, .finger = 0, .is_held = true});
    };
    finger(InputEvent::Kind::PRESS, from);
    // One move per frame, so that the drag passes through places in between; the last step, 40/40,
    // ends exactly at the goal.
    for (int step = 1; step <= 40; step++) {
        co_await next_frame();
        finger(InputEvent::Kind::MOVE, glm::mix(from, to, float(step) / 40));
    }
    co_await seconds(1.2);
    // Without the release the card stays in the air, for the "carry" scenes.
    if (lets_go)
        finger(InputEvent::Kind::RELEASE, to);
}

template <int SLOT> static Task<> _aim(Stage stage)
{
    stage.hud.targeting().begin_targeting(SLOT, ItemTargeting::TAP);
    co_return;
}

template <int TARGET> static Task<> _choose(Stage stage)
{
    stage.hud.targeting().begin_targeting(0, ItemTargeting::TAP);
    co_await seconds(0.8);
    stage.hud.targeting().touch(stage.place_of(TARGET));
}

template <int CELL, bool LETS_GO> static Task<> _carry(Stage stage)
{
    stage.hud.overlay().cell_at({}); // finds out where the cells are on the screen
    // The aim is shifted against the finger by TOUCH_LIFT, so the finger goes that much beside the
    // cell for the aim to hit it.
    const Vec2 finger = stage.place_of(CELL) + TOUCH_LIFT;
    co_await _drag(stage, 0, finger, LETS_GO);
}

template <bool LETS_GO> static Task<> _boost(Stage stage)
{
    auto* hud = stage.match.interface_layer().find<PlayerHUD>("PlayerHUD");
    co_await _drag(stage, 0, hud->dice_tray_global_rect().center() + TOUCH_LIFT, LETS_GO);
}

static Task<> _join_portals(Stage stage)
{
    // The item needs two ends: the first touch picks cell 30, the second cell 36.
    co_await _choose<30>(stage);
    co_await seconds(0.8);
    stage.hud.targeting().touch(stage.place_of(36));
}

template <int SEAT> static Task<> _explain(Stage stage)
{
    stage.hud.open_sheet(SEAT, 0);
    co_return;
}

/// Moves pawn 1 to the box on cell 6.
static Task<> _open_box(Stage stage)
{
    stage.turns.set_active_pawn(1);
    // Pawn 1 stands at 1, so this is the move with the 5 of the forced pair. The "box" moments
    // roll first for that reason.
    stage.turns.play_pawn_to_landing(1, RING, 6);
    co_return;
}

static Task<> _reach_portal(Stage stage)
{
    // Puts the pair on cells 4 and 16 straight into the session, without an item being played; the
    // signal then makes the interface notice it.
    stage.session.objects.add_device(ItemId::PORTAILS, 2, {4, 16}, 8);
    service<GameEvents>().freestyle_state_changed.emit();
    stage.turns.set_active_pawn(1);
    // From 1 to 4, the move with the 3 of the forced pair.
    stage.turns.play_pawn_to_landing(1, RING, 4);
    co_return;
}

static Task<> _fill_feed(Stage stage)
{
    using namespace arsenal_event;
    auto& events = service<GameEvents>();
    // The freezing changes the session, while the events below are what is announced. No mine is
    // really laid or set off.
    stage.session.pawn_effects.freeze(0, 0, 1);
    stage.session.pawn_effects.freeze(9, 2, 1);
    events.freestyle_event.emit({{"type", PAWN_FROZEN}, {"pawn_id", 0}, {"player", 0}, {"source", "gel"}});
    // The pauses let the messages arrive one by one.
    co_await seconds(0.4);
    events.freestyle_event.emit({{"type", MINE_PLACED}, {"seat", 2}});
    co_await seconds(0.4);
    events.freestyle_event.emit(
        {{"type", MINE_TRIGGERED}, {"owner", 2}, {"ring_index", 20}, {"victim_player", 1}, {"blocked", false}});
}

static std::unique_ptr<Node> _build(const Moment& moment)
{
    auto& setup = service<GameSetup>();
    setup.player_count = 4;
    setup.mode = moment.people == 4 ? GameSetup::LOCAL : GameSetup::VS_COMPUTER;
    setup.player_types.fill(GameSetup::AI);
    // Overwrites the first seats after all were given to computers: with 1, seat 0 alone is a
    // person.
    std::fill_n(setup.player_types.begin(), moment.people, GameSetup::HUMAN);
    setup.rules = MatchRules::tamo();
    // Written for each moment, also when false, so that the setting from an earlier scene doesn't
    // carry over.
    service<SettingsManager>().validate_moves_enabled = moment.confirms;
    setup.freestyle_variant = FreestyleVariant::ARSENAL;
    auto scene = std::make_unique<Node>();
    // Added before the match scene, so that it is already connected when the match reports that it
    // has settled.
    scene->add<Staging>(moment);
    // Set before any roll, so that each scene gets the same dice.
    scene->add<MatchScene>().find<DiceSystem>("DiceSystem")->set_forced_pair(3, 5);
    return scene;
}

/// Shows all items as the bag does, in two sizes, and their icons.
static std::unique_ptr<Node> _build_cards()
{
    auto panel = std::make_unique<PanelBox>();
    panel->place(anchors::TOP_LEFT, {8, 70, 8, 70});
    StyleBox box = StyleBox::flat({0.102f, 0.149f, 0.408f, 0.96f}, 16);
    box.margin = Sides::all(10);
    panel->override_theme("panel", box);
    auto& column = panel->add<Column>(10.f);
    for (const Vec2 size : {Vec2(52, 64), Vec2(66, 80)}) {
        auto& row = column.add<Flow>(Vec2(8));
        // Five small cards fit into this width, 5 × 52 + 4 × 8 = 292, and four large ones, 4 × 66
        // + 3 × 8 = 288.
        row.set_minimum_size({324, 0});
        // Relies on the order of the enum: items between MINE and UNKNOWN appear by themselves,
        // others don't.
        for (int item = int(ItemId::MINE); item < int(ItemId::UNKNOWN); item++) {
            auto& card = row.add<ItemCard>();
            card.set_minimum_size(size);
            // One item is locked, so that this look can be compared with the ready cards.
            card.show_item(0, 0, ItemId(item), ItemId(item) == ItemId::GLACE ? ItemCard::LOCKED : ItemCard::READY);
        }
    }
    auto& signs = column.add<Row>(6);
    for (int item = int(ItemId::MINE); item < int(ItemId::UNKNOWN); item++)
        signs.add<ItemGlyph>(ItemId(item), 22.f);
    return panel;
}

void add_arsenal_hud()
{
    using enum ItemId;
    // Static, because the registered functions keep references to its rows long after this
    // function has returned.
    static const Moment MOMENTS[] = {
        {"one", {MINE, TURBO}},
        {"rolled", {GEL, REVERSER}, true},
        {"table", {GLACE, PORTAILS}, false, nullptr, 4},
        {"aim_mine", {MINE, TURBO}, false, _aim<0>},
        {"aim_portals", {PORTAILS, TURBO}, false, _aim<0>},
        {"choose_spring", {RESSORT, GLACE}, false, _choose<17>},
        {"choose_mine", {MINE, TURBO}, false, _choose<17>},
        {"carry_mine", {MINE, TURBO}, false, _carry<17, false>},
        {"drop_mine", {MINE, TURBO}, false, _carry<17, true>},
        {"choose_shield", {SHIELD}, false, _choose<0>},
        {"choose_freeze", {GEL}, false, _choose<4>},
        {"choose_reverse", {REVERSER}, true, _choose<0>},
        {"choose_portals", {PORTAILS}, false, _join_portals},
        {"explain", {GLACE, TURBO}, false, _explain<0>},
        {"explain_other", {GLACE, TURBO}, false, _explain<2>},
        {"full_bag", {MINE, SHIELD}, true, _open_box},
        {"box", {MINE}, true, _open_box},
        {"portal", {MINE}, true, _reach_portal},
        {"feed", {MINE}, false, _fill_feed},
        {"turbo", {TURBO}, true, _boost<true>},
        {"carry_turbo", {TURBO}, true, _boost<false>},
        {"confirm", {MINE, GEL}, true, nullptr, 1, false, true},
        {"computers", {MINE, GEL}, false, nullptr, 0},
        {"table_stuck", {MINE, TURBO}, true, nullptr, 4, true},
        {"stuck", {TURBO, MINE}, true, nullptr, 1, true},
    };
    scenes::add("scenes/test/arsenal_hud_cards", _build_cards);
    for (const Moment& moment : MOMENTS)
        scenes::add(std::string("scenes/test/arsenal_hud_") + moment.name, [&moment] { return _build(moment); });
}
