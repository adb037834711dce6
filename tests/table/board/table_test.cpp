/*
 * Checks the geometry and the fixed parts of the board: the layout of cells, the places of pawns,
 * the prisons and the markers on protected cells. Places are calculated from the pawns' data, so
 * the tests can change a pawn on the board and ask for its place at once, without showing a move.
 */
#include "game/table/board/table/board_safe_markers.h"
#include "game/table/board/table/prison.h"
#include "tests/table/board/table.h"

using Layout = LudoBoardLayout;
using enum PawnState;

TEST(LudoBoardLayout, IsOneRingWithALaneForEachSeat)
{
    EXPECT_EQ(Layout::validate(), std::vector<std::string>());
    // Progress beyond the finish counts as the finish.
    EXPECT_EQ(Layout::cell_of(0, 1000), Layout::cell_of(0, BoardConfig::FINISH_PROGRESS));
}

TEST(BoardManager, KnowsThePositionOfEveryPawn)
{
    BoardTable table;
    table.open({{9, -1, CAPTURED, -1, 0}, {0, -1, FINI, 56}, {1, -1, RING, 0}});
    auto& board = table.board();
    const auto place = [&](int id, const Ids& siblings = {}) {
        return board.cell_world_position(*board.get_pawn_by_id(id), siblings);
    };
    // One move captures two more pawns. Each gets a place beside those that are already shown.
    *board.get_pawn_by_id(4) = {4, 1, CAPTURED, -1, 0};
    *board.get_pawn_by_id(6) = {6, 1, CAPTURED, -1, 0};
    // Hostages are ordered by id, and the siblings passed here are left out as not yet shown.
    // Without 6, the prison holds 4 and 9, so 4 gets slot 0 of 2. With all three, 4, 6 and 9 have
    // the slots 0, 1 and 2 of 3.
    EXPECT_EQ(place(4, {6}), board.capture_position(0, 0, 2));
    EXPECT_EQ(place(6), board.capture_position(0, 1, 3));
    EXPECT_EQ(place(9), board.capture_position(0, 2, 3));

    EXPECT_LT(glm::distance(place(0), Layout::CENTER), 0.4f);
    EXPECT_EQ(board.facing_direction_for_progress(*board.get_pawn_by_id(2)), Vec3(0));
    // A pawn on its first cell has no cell behind it, so it faces the way it came from its place
    // in the yard.
    const Vec3 from_yard = Layout::center_of(Layout::cell_of(0, 0)) - board.cell_world_position({1, 0});
    EXPECT_LT(
        glm::distance(board.facing_direction_for_progress(*board.get_pawn_by_id(1)), glm::normalize(from_yard)), 1e-5f);
    // Invalid pawns have a place, too.
    EXPECT_EQ(board.cell_world_position({77, 9, CAPTURED, -5, 12}), Layout::CENTER);

    board.set_yard_overlay(0, std::make_unique<Node3D>());
    // The second overlay replaces the first, which is why the anchor has two children and not
    // three.
    board.set_yard_overlay(0, std::make_unique<Node3D>());
    Node3D& anchor = static_cast<Node3D&>(board.board().yard_anchors_root.child(0));
    EXPECT_EQ(anchor.child_count(), 2) << "the yard and one overlay";
    board.set_yard_overlay(0, nullptr);
    EXPECT_EQ(anchor.at("YardOverlay"), nullptr);
}

TEST(Prison, HasSpaceForAllPossibleHostages)
{
    constexpr float PAWN_WIDTH = 0.146f;
    // Twelve is the most that one seat can hold: four pawns from each of the three others.
    for (int count = 1; count <= 12; count++)
        for (int slot = 0; slot < count; slot++) {
            const Vec3 place = prison::place_of(slot, count);
            const float room = PAWN_WIDTH * prison::pawn_size(count);
            // Half a pawn's width is added to its center, so the whole pawn must fit between the
            // walls. Below, centers must be more than one width apart, so that no two pawns touch.
            EXPECT_LT(std::max(std::abs(place.x), std::abs(place.z)) + room / 2, prison::SIZE / 2);
            for (int other = 0; other < slot; other++)
                EXPECT_GT(glm::distance(place, prison::place_of(other, count)), room) << slot << " of " << count;
        }
}

TEST(BoardSafeMarkers, MarkTheCellsThatTheRulesProtect)
{
    BoardTable table;
    table.open();
    auto& markers = *table.match->find<BoardSafeMarkers>("BoardSafeMarkers");
    EXPECT_EQ(markers.get_marker_count(), 0);
    table.setup->rules = MatchRules::classic();
    table.open();
    // Opening again has replaced the match, so the markers must be looked up anew.
    auto& classic = *table.match->find<BoardSafeMarkers>("BoardSafeMarkers");
    EXPECT_EQ(classic.get_marker_count(), 8);
    // Refreshing with the same rules must replace the markers and not add eight more.
    classic.refresh(MatchRules::classic());
    EXPECT_EQ(classic.get_marker_count(), 8);
    EXPECT_TRUE(classic.at("SafeStar21"));
    EXPECT_TRUE(classic.at("StartGuard39"));
}
