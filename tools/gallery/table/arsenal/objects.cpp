/*
 * Registers scenes that show the arsenal's board objects and pawn marks without a match. One
 * builder puts the specimens along the ring itself; the others fill a Display, which owns the
 * scene while objects are added and gives it up, with a camera, when asked for the picture. Ring
 * indices are turned into positions by marks::place_on_ring, and a Display counts its camera
 * offsets in cells.
 */
#include "engine/scene/scenes.h"
#include "engine/world/camera.h"
#include "engine/world/environment.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/arsenal/board/device_prop.h"
#include "game/table/arsenal/board/item_box.h"
#include "game/table/arsenal/board/pawn_marks.h"
#include "game/table/board/dice/die.h"
#include "game/table/board/match_scene.h"
#include "game/table/board/pawns/pawn_figure.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/table/board_root.h"
#include "game/table/variant_marks/mine_figure.h"
#include "tools/gallery/table/arsenal/open.h"

static constexpr float PAWN_HEIGHT = 1.1f; // in cells

static PawnFigure& _add_pawn(Node& board, int seat, int ring_index)
{
    auto look = scenes::build(PawnLooks::SCENES[std::size_t(seat)]);
    // seat * 4 is the id of the seat's first pawn, so seat 2 gives pawn 8. The look's root is cast
    // to Node3D without a check, so the scenes in PawnLooks::SCENES need such a root; ownership
    // passes to the figure, and then to the board.
    auto pawn = std::make_unique<PawnFigure>(seat * 4, std::unique_ptr<Node3D>(static_cast<Node3D*>(look.release())));
    pawn->set_position(marks::place_on_ring(ring_index));
    return static_cast<PawnFigure&>(board.add_child(std::move(pawn)));
}

/// Places every kind of object, and pawns with every mark, along the ring.
static std::unique_ptr<Node> _build_objects()
{
    auto scene = std::make_unique<Node>();
    auto& board = scene->add<BoardRoot>();
    scene->add<Environment>().set_settings(MatchScene::surroundings());
    // For objects that are not told their cell; an ItemBox or a DeviceProp is given its cell when
    // made, so it is added directly.
    const auto lay = [&](int ring_index, std::unique_ptr<Node3D> object) {
        object->set_position(marks::place_on_ring(ring_index) + UP * marks::HEIGHT_OFFSET);
        return static_cast<Node3D*>(&board.add_child(std::move(object)));
    };
    board.add<ItemBox>(1);
    auto& opened = board.add<ItemBox>(2);
    opened.hide_gift();
    opened.set_countdown(4, 2);
    lay(3, std::make_unique<MineFigure>());
    // The four kinds take cells 4 to 7, and cell % 4 gives them the seats 0 to 3 in the same
    // order.
    int cell = 4;
    for (const ItemId kind : {ItemId::RESSORT, ItemId::TREMPLIN, ItemId::GLACE, ItemId::PORTAILS}) {
        auto prop = DeviceProp::make(kind, cell % 4, cell);
        prop->set_gauge({8, 5});
        prop->move(1, 0, false);
        board.add_child(std::move(prop));
        cell++;
    }
    _add_pawn(board, 0, 9).socket.add<ShieldMark>(PAWN_HEIGHT);
    _add_pawn(board, 1, 10).socket.add<ReverseMark>(PAWN_HEIGHT);
    _add_pawn(board, 2, 11).socket.add<FrostMark>(PAWN_HEIGHT);
    _add_pawn(board, 3, 50).socket.add<ShieldMark>(PAWN_HEIGHT, true);
    auto& eye = scene->add<Camera>();
    eye.set_fov(30);
    eye.set_position({0.75f, 1.7f, 3.3f});
    eye.look_at({0.75f, 0.06f, 2.1f});
    return scene;
}

namespace {

/// A side of the board with objects on it, for a picture.
class Display {
public:
    Display() { _scene->add<Environment>().set_settings(MatchScene::surroundings()); }
    void put(std::unique_ptr<Node3D> object) { _board->add_child(std::move(object)); }
    void put_device(ItemId kind, int seat, int cell, int turns_left, bool is_occupied = false)
    {
        constexpr int LIFETIME = 8;
        auto prop = DeviceProp::make(kind, seat, cell);
        prop->set_gauge({LIFETIME, turns_left});
        prop->move(1, 1, is_occupied);
        put(std::move(prop));
    }
    void put_mine(int seat, int cell)
    {
        auto mine = std::make_unique<MineFigure>(PlayerPalette::shared().light(seat));
        mine->set_position(marks::place_on_ring(cell) + UP * marks::HEIGHT_OFFSET);
        put(std::move(mine));
    }
    PawnFigure& put_pawn(int seat, int cell) { return _add_pawn(*_board, seat, cell); }

    /// Returns the scene with a camera `offset` cells away from `middle`.
    std::unique_ptr<Node> seen(Vec3 middle, Vec3 offset, float height = 0.3f)
    {
        auto& eye = _scene->add<Camera>();
        eye.set_fov(40);
        eye.set_position(middle + offset * marks::CELL_PITCH);
        eye.look_at(middle + UP * height * marks::CELL_PITCH);
        // The scene moves out to the caller and _board points into it, so `seen` has to be the
        // last call on a Display: afterwards _scene is null, and a second call would dereference
        // it.
        return std::move(_scene);
    }
    static Vec3 between(int first, int last)
    {
        // The middle of the straight line between the two cells, which can lie off the ring when
        // the cells are on either side of a corner.
        return (marks::place_on_ring(first) + marks::place_on_ring(last)) * 0.5f;
    }

private:
    // Has to stay declared before _board, whose initialiser adds the board to this scene; members
    // are initialised in the order of declaration.
    std::unique_ptr<Node> _scene = std::make_unique<Node>();
    BoardRoot* _board = &_scene->add<BoardRoot>();
};

}

static std::unique_ptr<Node> _build_crates()
{
    Display display;
    for (const int cell : {1, 3, 5, 8})
        display.put(std::make_unique<ItemBox>(cell));
    auto die = std::make_unique<Die3D>();
    die->set_position(marks::place_on_ring(2));
    die->set_shape(0.52f * marks::CELL_PITCH, 0.16f * marks::CELL_PITCH);
    die->set_turn(Die3D::resting_basis(6, 0.6f));
    display.put(std::move(die));
    return display.seen(Display::between(1, 8), {2, 6.5f, 7});
}

static std::unique_ptr<Node> _build_devices(bool is_far, bool is_from_above)
{
    Display display;
    display.put_device(ItemId::RESSORT, 0, 1, 8);
    display.put_device(ItemId::TREMPLIN, 1, 3, 5);
    display.put_device(ItemId::GLACE, 2, 5, 3);
    display.put_device(ItemId::PORTAILS, 3, 7, 6);
    display.put_device(ItemId::PORTAILS, 3, 11, 6);
    // Marked as occupied because the next line puts a pawn on the same cell 9; put_device does not
    // look for one itself.
    display.put_device(ItemId::RESSORT, 2, 9, 7, true);
    display.put_pawn(0, 9);
    display.put_pawn(1, 12).socket.add<FrostMark>(PAWN_HEIGHT);
    if (is_far)
        return display.seen(LudoBoardLayout::CENTER, is_from_above ? Vec3(0, 34, 0.01f) : Vec3(0, 22, 20), 0);
    // The 0.01 keeps the view from being exactly vertical, which would leave look_at no horizontal
    // direction to turn the picture by.
    return display.seen(Display::between(1, 12), is_from_above ? Vec3(0, 13, 0.01f) : Vec3(2, 6.5f, 8));
}

static std::unique_ptr<Node> _build_marks(bool is_from_above)
{
    Display display;
    display.put(std::make_unique<ItemBox>(1));
    auto opened = std::make_unique<ItemBox>(3);
    opened->hide_gift();
    opened->set_countdown(4, 2);
    display.put(std::move(opened));
    display.put_mine(0, 5);
    display.put_pawn(0, 9).socket.add<ShieldMark>(PAWN_HEIGHT);
    display.put_pawn(1, 10).socket.add<ReverseMark>(PAWN_HEIGHT);
    display.put_pawn(2, 11).socket.add<ShieldMark>(PAWN_HEIGHT, true);
    return display.seen(Display::between(1, 11), is_from_above ? Vec3(0, 13, 0.01f) : Vec3(2, 6.5f, 8));
}

void add_arsenal_objects()
{
    scenes::add("scenes/test/arsenal_objects", _build_objects);
    scenes::add("scenes/test/arsenal_crates", _build_crates);
    // The two loops give four device scenes, ending in nothing, _far, _top and _far_top. The
    // lambdas copy the flags, because the loop variables are gone when a scene is built.
    for (const bool is_from_above : {false, true}) {
        const std::string end = is_from_above ? "_top" : "";
        scenes::add("scenes/test/arsenal_marks" + end, [=] { return _build_marks(is_from_above); });
        for (const bool is_far : {false, true})
            scenes::add(std::string("scenes/test/arsenal_devices") + (is_far ? "_far" : "") + end,
                [=] { return _build_devices(is_far, is_from_above); });
    }
}
