#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/board/dice/board_dice_3d.h"
#include "tests/table/board/camera/stand.h"
#include "tests/table/board/hand/player.h"

namespace {

/// Two dice beside a board.
struct Throw : Stand {
    BoardDice3D* dice = nullptr;
    int landed = 0;

    explicit Throw(Vec2 size = {1280, 720}, bool is_from_above = false) : Stand(size, is_from_above, true)
    {
        tree.start_service<GameSetup>();
        tree.start_service<TurnManager>();
        dice = &tree.root().add<BoardDice3D>();
        dice->camera_rig = *rig;
        dice->set_position(board.arena_anchor.position());
        dice->roll_landed.connect([this] { landed++; });
    }
    Die3D& die(int index) const { return *dice->find<Die3D>(fmt::format("Die{}", index)); }
};

}

/// Returns the distance of a point from a die, which is negative inside.
static float _distance_from(const Die3D& die, Vec3 point)
{
    const auto* cube = die.all<MeshInstance>().front();
    const Vec3 inside = glm::abs(cube->to_local(point)) - 0.35f;
    return glm::length(glm::max(inside, Vec3(0))) - 0.15f;
}

static std::vector<Vec3> _skin(const Die3D& die)
{
    const auto* cube = die.all<MeshInstance>().front();
    std::vector<Vec3> points;
    for (const Vertex& vertex : cube->mesh()->surface(0).vertices)
        points.push_back(cube->to_global(vertex.position));
    return points;
}

TEST(Dice, ShowEachValueInAnyRotation)
{
    for (int value = 1; value <= 6; value++)
        for (float yaw = -3; yaw < 3; yaw += 0.37f)
            EXPECT_EQ(Die3D::top_value(Die3D::resting_basis(value, yaw)), value);
}

TEST(Dice, TumbleFreelyAndLandOnWhatWasRolled)
{
    Throw table;
    EXPECT_EQ(BoardDice3D::find_active(table.tree), nullptr);
    constexpr double FRAME = 1.0 / 120;
    for (int roll = 0; roll < 24; roll++) {
        SCOPED_TRACE(roll);
        const int first = roll % 6 + 1;
        const int second = roll / 4 + 1;
        // The view changes to another seat each time. The dice must fly across the board or around each other.
        table.rig->focus_on_player(roll * roll % 4, true);
        table.events.dice_rolled.emit(first, second, false);
        table.rig->focus_on_player((roll + 1) % 4, true);
        Vec3 before[] = {table.die(0).middle(), table.die(1).middle()};
        for (double time = 0; time < 0.75; time += FRAME) {
            table.tree.step(FRAME);
            for (int i = 0; i < 2; i++) {
                const Vec3 now = table.die(i).middle();
                ASSERT_LT(glm::distance(now, std::exchange(before[i], now)), 0.16f) << "a die jumps at " << time;
                for (const Vec3 point : _skin(table.die(i))) {
                    ASSERT_GT(point.y, -0.004f) << "a die is inside the table at " << time;
                    ASSERT_GT(_distance_from(table.die(1 - i), point), 0) << "the dice intersect at " << time;
                }
            }
        }
        EXPECT_EQ(table.landed, roll + 1);
        EXPECT_EQ(table.dice->shown_values(), (DieValues{first, second}));
        table.tree.run_for(0.5);
    }
    EXPECT_EQ(table.pictures(5), 0) << "the dice lie still afterwards";
}

static void _expect_dice_in_sight(const Throw& table)
{
    for (int i = 0; i < 2; i++)
        for (const Vec3 point : _skin(table.die(i))) {
            const Vec3 out = glm::abs(point - table.board.arena_anchor.global_position());
            ASSERT_GT(std::max(out.x, out.z), 1.64f) << "a die lies on the frame of the board";
            ASSERT_TRUE((Rect{{}, table.view.size()}.contains(table.rig->camera().project(point))));
        }
}

TEST(Dice, LieVisiblyBesideTheBoard)
{
    for (const Vec2 size : SCREENS)
        for (const bool is_from_above : {false, true})
            for (int seat = 0; seat < 4; seat++) {
                SCOPED_TRACE(fmt::format("{} x {}, from above {}, seat {}", size.x, size.y, is_from_above, seat));
                Throw table(size, is_from_above);
                table.rig->focus_on_player(seat, true);
                table.events.dice_rolled.emit(3, 4, false);
                table.tree.run_for(1);
                _expect_dice_in_sight(table);
                table.rig->focus_on_player((seat + 1) % 4, true);
                table.tree.run_for(0.5);
                _expect_dice_in_sight(table);
                // The phone is turned while the dice are flying.
                table.events.dice_rolled.emit(2, 5, false);
                table.tree.run_for(0.3);
                table.view.set_size({size.y, size.x});
                table.tree.run_for(0.5);
                _expect_dice_in_sight(table);
            }
}

TEST(Dice, FitIntoANearlySquarePicture)
{
    for (const Vec2 size : {Vec2(800, 900), {760, 900}, {770, 900}, {890, 900}, {900, 900}, {1000, 900}, {1100, 900}})
        for (const bool is_from_above : {false, true}) {
            SCOPED_TRACE(fmt::format("{} x {}, from above {}", size.x, size.y, is_from_above));
            Throw table(size, is_from_above);
            table.events.dice_rolled.emit(3, 4, false);
            table.tree.run_for(1);
            _expect_dice_in_sight(table);
        }
}

/// Returns the area that the dice of the current player may cover on a shared device: a share of that player's side of
/// the board.
static Rect _dock_of(const Player& player, const CameraRig& rig, int seat, float length)
{
    const Vec2 size = player.view.size();
    const Vec2 yard = rig.project_at_rest(player.board().seat_world_position(seat));
    const Rect board = rig.board_rect_at_rest();
    const auto along = [&](float yard, float end) { return std::clamp(yard - length / 2, 8.f, end - 8 - length); };
    if (size.x < size.y)
        return {{along(yard.x, size.x), yard.y < size.y / 2 ? 0 : board.end().y}, {length, board.position.y}};
    return {{yard.x < size.x / 2 ? 0 : board.end().x, along(yard.y, size.y)}, {board.position.x, length}};
}

TEST(Dice, DoNotOverlapTheDiceToPlay)
{
    for (const Vec2 size : {Vec2(390, 844), {360, 640}, {844, 390}, {1280, 720}, {1024, 768}})
        for (int seat = 0; seat < 4; seat++) {
            SCOPED_TRACE(fmt::format("{} x {}, seat {}", size.x, size.y, seat));
            Player player(size);
            player.setup->mode = GameSetup::LOCAL;
            player.setup->player_types.fill(GameSetup::HUMAN);
            player.open({on_ring(4 * seat, 20), on_ring(4 * seat + 1, 30)}, seat);
            auto& rig = *player.match->find<CameraRig>("CameraRig");
            rig.set_base_mode(CameraRig::MULTI_ORTHO);
            player.tree.run_for(1);
            const auto expect_clear_of = [&](const Rect& dock) {
                for (const char* name : {"Die0", "Die1"})
                    for (const Vec3 point : _skin(*player.match->find<Die3D>(name)))
                        ASSERT_FALSE(dock.contains(rig.camera().project(point))) << name;
            };
            // Before a roll, the dice lie in front of the player's own yard.
            const Vec2 place = player.match->find<BoardDice3D>("BoardDice3D")->resting_rect().center();
            for (int other = 0; other < 4; other++)
                EXPECT_GE(glm::distance(place, rig.project_at_rest(player.board().seat_world_position(other))),
                    glm::distance(place, rig.project_at_rest(player.board().seat_world_position(seat))));
            player.roll(2, 3);
            ASSERT_EQ(player.turns().active_player(), seat);
            expect_clear_of(_dock_of(player, rig, seat, shorter_side(size) - 16));
        }
}

TEST(Dice, OnlyTheLastRollLands)
{
    Throw table;
    table.events.dice_rolled.emit(1, 2, false);
    table.tree.run_for(0.5);
    table.events.dice_rolled.emit(5, 0, false);
    table.tree.run_for(0.5);
    EXPECT_EQ(table.landed, 0);
    table.tree.run_for(0.3);
    EXPECT_EQ(table.landed, 1);
    EXPECT_EQ(table.dice->shown_values(), DieValues{5});
    EXPECT_FALSE(table.die(1).is_shown());

    table.settings.reduce_motion_enabled = true;
    table.events.dice_rolled.emit(6, 6, true);
    EXPECT_EQ(table.dice->shown_values(), (DieValues{6, 6}));
    EXPECT_EQ(table.landed, 1) << "the dice land immediately, but listeners that wait from now on are still notified";
    table.tree.step(0.01);
    EXPECT_EQ(table.landed, 2);
}

TEST(Dice, ShowTheLastRollAfterAnInterruption)
{
    BoardTable table;
    table.open(3);
    table.match->find<AiController>("AiController")->queue_free();
    DieValues last;
    Object listener;
    service<GameEvents>().dice_outcome.connect(&listener, [&](int, const DieValues& values) { last = values; });
    TurnManager& turns = table.turns();
    Random random(1);
    const auto is_halfway = [&] {
        return turns.state() == TurnState::WAITING_FOR_SELECTION && turns.dice_pool().size() < turns.turn_dice().size();
    };
    for (int turn = 0; turn < 200 && (turn < 20 || !is_halfway()); turn++) {
        turns.request_roll();
        if (const auto choice = AiStrategy::choose_die_and_pawn(AiDifficulty::GREEDY, turns.active_player(),
                table.board().all_pawns, turns.dice_pool(), turns.locked_pawn_ids(),
                turns.double_six_active_this_turn(), turns.rules(), random))
            turns.play_ai_choice(choice->die_id, choice->pawn.id);
    }
    ASSERT_TRUE(is_halfway());
    turns.apply_server_caught_up(0, 0);
    table.tree.run_for(5);
    EXPECT_EQ(BoardDice3D::find_active(table.tree)->shown_values(), last);
}
