/*
 * Builds one still scene for looking at the things of the board close up: item boxes, a mine, four
 * devices and four pawns with marks, set out on cells of the ring under the surroundings of a real
 * match. add_arsenal_things only registers the builder under its name. The builder hands the whole
 * tree to its caller, and the board owns what is laid on it.
 */
#include "engine/scene/scenes.h"
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "game/arsenal/board/device_prop.h"
#include "game/arsenal/board/item_box.h"
#include "game/arsenal/board/pawn_marks.h"
#include "game/board/match_scene.h"
#include "game/board/pawns/pawn_figure.h"
#include "game/board/pawns/pawn_looks.h"
#include "game/board/table/board_root.h"
#include "game/world_marks/mine_figure.h"
#include "tools/gallery/arsenal/open.h"

// The board takes ownership of the pawn; the reference lets the caller hang a mark on its socket.
static PawnFigure& _add_pawn(Node& board, int seat, int ring_index)
{
    auto look = scenes::build(PawnLooks::SCENES[std::size_t(seat)]);
    // Pawns are numbered four to a seat, so seat 2 gets pawn 8, its first. The cast is not
    // checked: the root of each look's scene must be a Node3D.
    auto pawn = std::make_unique<PawnFigure>(seat * 4, std::unique_ptr<Node3D>(static_cast<Node3D*>(look.release())));
    pawn->set_position(marks::place_on_ring(ring_index));
    return static_cast<PawnFigure&>(board.add_child(std::move(pawn)));
}

/// One of each along a side of the ring.
static std::unique_ptr<Node> _build_things()
{
    auto scene = std::make_unique<Node>();
    auto& board = scene->add<BoardRoot>();
    scene->add<Environment>().set_settings(MatchScene::surroundings());
    const auto lay = [&](int ring_index, std::unique_ptr<Node3D> thing) {
        thing->set_position(marks::place_on_ring(ring_index) + UP * marks::HEIGHT_OFFSET);
        return static_cast<Node3D*>(&board.add_child(std::move(thing)));
    };
    board.add<ItemBox>(1);
    board.add<ItemBox>(2).hide_gift();
    // Reaches the box of the line above as the last child, so nothing may be added to the board in
    // between.
    static_cast<ItemBox&>(board.child(board.child_count() - 1)).set_countdown(4, 2);
    lay(3, std::make_unique<MineFigure>());
    // Runs from 4 to 7, so that cell % 4 gives each device another number from 0 to 3.
    int cell = 4;
    for (const ItemId kind : {ItemId::RESSORT, ItemId::TREMPLIN, ItemId::GLACE, ItemId::PORTAILS}) {
        auto prop = DeviceProp::make(kind, cell % 4, cell);
        prop->set_gauge({8, 5});
        prop->move(1, 0, false);
        board.add_child(std::move(prop));
        cell++;
    }
    _add_pawn(board, 0, 9).socket.add<ShieldMark>(1.1f);
    _add_pawn(board, 1, 10).socket.add<ReverseMark>(1.1f);
    _add_pawn(board, 2, 11).socket.add<FrostMark>(1.1f);
    _add_pawn(board, 3, 50).socket.add<ShieldMark>(1.1f, true);
    auto& eye = scene->add<Camera>();
    // The camera looks steeply down: 1.64 lower over 1.2 forward, about 54 degrees.
    eye.set_fov(30);
    eye.set_position({0.75f, 1.7f, 3.3f});
    eye.look_at({0.75f, 0.06f, 2.1f});
    return scene;
}

void add_arsenal_things()
{
    scenes::add("scenes/test/arsenal_things", _build_things);
}
