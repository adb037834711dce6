/*
 * Registers two scenes for each drawn good, showing it in a staged match from the normal view and
 * from above. Each scene builds a fixed position and adds a Dresser to it, which waits for the
 * match to start up, skips the intro and then puts the look on all seats. The kind of look is
 * found from its id.
 */
#include "engine/scene/scenes.h"
#include "game/board/board_manager.h"
#include "game/board/dice/board_dice_3d.h"
#include "game/board/gestures/seat_gestures.h"
#include "game/board/intro/match_intro_director.h"
#include "game/board/pawns/pawn_controller.h"
#include "game/goods/shop_item_definition.h"
#include "game/looks/pawn_skins.h"
#include "game/looks/yard_toy.h"
#include "tools/gallery/looks/sheets.h"
#include "tools/gallery/match/stage.h"

using enum PawnState;

namespace {

/// Puts a look on all seats of the match that it stands in.
class Dresser final : public Node {
public:
    explicit Dresser(std::string id) : _id(std::move(id)) { }

private:
    void ready() override { _dress(); }
    Task<> _dress();

    const std::string _id;
};

}

Task<> Dresser::_dress()
{
    // The pauses give the match time to set itself up before its parts are used, and again after
    // the intro is skipped.
    co_await frames(2);
    // The cast is unchecked, so a Dresser may only be added directly to a MatchScene.
    auto& match = static_cast<MatchScene&>(*parent());
    match.intro().skip();
    co_await frames(2);
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        // Only ids that begin with "yard_" ask for a yard, and a null result leaves that seat's
        // yard as it is.
        if (auto yard = _id.starts_with("yard_") ? drawn_yard(_id, seat) : nullptr)
            match.board_manager().set_yard_overlay(seat, std::move(yard));
        match.pawns().get_gestures().set_player_skin_mesh(seat, drawn_pawn_skin(_id, seat));
    }
    // Dice are shared by all seats, so this runs once, and only if the catalogue knows the id.
    if (const DiceSkinDefinition* skin = DiceCatalog::shared().find(_id))
        match.find<BoardDice3D>("BoardDice3D")->apply_skin(*skin);
}

static void _add(const std::string& id)
{
    // The id "skin_x" would give "scenes/looks/skin_x" and "scenes/looks/skin_x_top". The builder
    // copies both values, as it runs after this loop has ended.
    for (const bool is_from_above : {false, true})
        scenes::add(fmt::format("scenes/looks/{}{}", id, is_from_above ? "_top" : ""), [=] {
            auto match = staged_match({{0, -1, RING, 2}, {1, -1, RING, 30}, {4, -1, RING, 20}, {5, -1, HOME_LANE, 53},
                                          {8, -1, RING, 33}, {9, -1, CAPTURED, -1, 0}, {12, -1, RING, 5}},
                is_from_above);
            match->add<Dresser>(id);
            return match;
        });
}

void add_looks_in_play()
{
    for (const Good* good : all_goods())
        if (good->is_drawn)
            _add(good->id);
}
