/*
 * Registers two scenes for each drawn good and arena, one of them from above, which show the look
 * in a staged match. A Dresser added to the match waits until it stands, then tries the id on each
 * kind of look in turn. For an emote it also plays a turn with forced dice, which only works with
 * the pawns that _position_for sets up.
 */
#include "engine/scene/scenes.h"
#include "game/belongings/emotes/emote_manager.h"
#include "game/belongings/looks/arena_skin_manager.h"
#include "game/belongings/looks/pawn_skins.h"
#include "game/belongings/looks/yard_toy.h"
#include "game/shared/goods/shop_item_definition.h"
#include "game/table/board/board_manager.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "game/table/board/gestures/seat_gestures.h"
#include "game/table/board/intro/match_intro_director.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "tools/gallery/belongings/looks/sheets.h"
#include "tools/gallery/table/board/stage.h"

using enum PawnState;

static bool _is_emote(std::string_view id)
{
    return EmoteCatalog::shared().find(id) != nullptr;
}

namespace {

/// Puts a look on all seats of the match above it. If the look is an emote, plays it in a capture or for the winner.
class Dresser final : public Node {
public:
    explicit Dresser(std::string id) : _id(std::move(id)) { }

private:
    void ready() override { _dress(); }
    Task<> _dress();
    Task<> _play_turn();

    const std::string _id;
};

}

Task<> Dresser::_dress()
{
    // Gives the match above two frames before its parts are used. The parent must be a MatchScene,
    // since the cast is not checked.
    co_await frames(2);
    auto& match = static_cast<MatchScene&>(*parent());
    if (auto arena = ArenaSkinManager::get_overlay_for_id(_id))
        match.board_manager().set_arena_overlay(std::move(arena));
    match.intro().skip();
    co_await frames(2);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        // An id that is no yard gives null here, and the seats keep the yards they have.
        if (auto yard = _id.starts_with("yard_") ? drawn_yard(_id, seat) : nullptr)
            match.board_manager().set_yard_overlay(seat, std::move(yard));
        match.pawns().get_gestures().set_player_skin_mesh(seat, drawn_pawn_skin(_id, seat));
    }
    service<EmoteManager>().try_on(_id);
    if (const DiceSkinDefinition* skin = DiceCatalog::shared().find(_id))
        match.find<BoardDice3D>("BoardDice3D")->apply_skin(*skin);
    BoardTuning& tuning = match.pawns().board_tuning;
    tuning.capture_cinematic_skip_min = tuning.capture_cinematic_skip_max = 0; // always shows the close-up
    // Not awaited, as nothing here depends on the end of the turn.
    if (_is_emote(_id))
        _play_turn();
}

Task<> Dresser::_play_turn()
{
    constexpr int STEPS = 5;
    auto& turns = service<TurnManager>();
    // The five is the die that _position_for counts on; the three is not played.
    parent()->find<DiceSystem>("DiceSystem")->set_forced_pair(STEPS, 3);
    turns.request_roll();
    co_await seconds(0.1);
    while (turns.is_presenting())
        co_await next_frame();
    // Pawn 0 is the one that both positions place for a move of five.
    turns.set_active_pawn(0);
    // Walks over a copy of the pool, since playing a die may change the original, and stops after
    // the first five so that only one die is played.
    for (const Die& die : DicePool(turns.dice_pool()))
        if (die.value == STEPS) {
            turns.tap_die(die.id);
            co_return;
        }
}

/// Returns a position in which the first seat can capture with a five, or bring its last pawn home.
static std::vector<Pawn> _position_for(std::string_view id)
{
    // Pawn 0 needs exactly five steps: 51 + 5 = 56, where the seat's other three pawns already
    // are.
    if (id.starts_with("victory_"))
        return {{0, -1, HOME_LANE, 51}, {1, -1, FINI, 56}, {2, -1, FINI, 56}, {3, -1, FINI, 56}, {4, -1, FINI, 56},
            {9, -1, RING, 30}};
    // Pawn 0 goes from 2 to 7 here. Its place, the pawn it meets and STEPS belong together;
    // changing one alone loses the capture.
    return {{0, -1, RING, 2}, {1, -1, RING, 30}, {4, -1, RING, 20}, {5, -1, HOME_LANE, 53}, {8, -1, RING, 33},
        {9, -1, CAPTURED, -1, 0}, {12, -1, RING, 5}};
}

static void _add(const Good& good)
{
    for (const bool is_from_above : {false, true})
        if (good.is_drawn)
            scenes::add(fmt::format("scenes/looks/{}{}", good.id, is_from_above ? "_top" : ""), [=, id = good.id] {
                // The lambda runs long after this call, so it holds its own copy of the id.
                auto match = staged_match(_position_for(id), is_from_above);
                match->add<Dresser>(id);
                return match;
            });
}

void add_looks_in_play()
{
    for (const Good* good : all_goods())
        _add(*good);
    for (const Good& arena : ArenaSkinCatalog::shared().all())
        _add(arena);
}
