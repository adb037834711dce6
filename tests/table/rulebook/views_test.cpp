/*
 * Drives the rulebook's views inside a simulated scene tree and checks what a reader would see.
 * The fixture opens a scene and show() adds one view to it. Each case then presses, touches or
 * lets simulated time pass before it reads the view's state again. The layout case needs no scene,
 * because it only calculates cell sizes and pawn positions.
 */
#include "engine/ui/widgets/button.h"
#include "game/ludo/rules/rule_facts.h"
#include "game/table/rulebook/content/rulebook_catalog.h"
#include "game/table/rulebook/views/board_map.h"
#include "game/table/rulebook/views/board_overview_view.h"
#include "game/table/rulebook/views/rule_example_view.h"
#include "game/table/rulebook/views/turn_cycle_view.h"
#include "tests/interface/widgets/stage.h"

namespace {

struct Views : Stage {
    Views() { open("a"); }
    // The view gets a frame 360 wide and 100 high, and two frames pass before it is returned, so
    // that callers can read sizes and positions at once. A view that needs more height can still
    // take it: the map ends up 360 high.
    template <class T> T& show(auto&&... arguments)
    {
        T& view = tree.current_scene()->add<T>(std::forward<decltype(arguments)>(arguments)...);
        view.place(anchors::TOP_LEFT, {0, 0, 360, 100});
        step(2);
        return view;
    }
    // The result of the lookup is dereferenced, so the id has to exist in the classic catalog.
    static const RulebookExample& example(const char* id) { return *RulebookCatalog::classic().example(id); }
};

}

TEST(RuleBoardLayout, FitsTheStripIntoThePage)
{
    RulebookExample example;
    // The first two pawns share one cell, which makes the layout spread them; the third belongs to
    // seat 2 and stands outside the strip.
    example.pawns = {{0, 0, PawnState::RING, 3}, {1, 0, PawnState::RING, 3}, {8, 2, PawnState::RING, 25}};
    RuleBoardLayout layout(example, {});
    layout.fit(360);
    // The numbers fit seven cells: 7 * 48 = 336, and half of the remaining 24 is the margin of 12
    // checked next.
    EXPECT_EQ(layout.cell, 48);
    EXPECT_EQ(layout.cell_rect(0).position.x, 12);
    const auto place = [&](int pawn) { return layout.place_of(example.pawns[pawn], example.pawns); };
    EXPECT_FLOAT_EQ(place(1)->x - place(0)->x, 0.34f * 48) << "the pawns stand side by side";
    EXPECT_FALSE(place(2)) << "the cell behind the start is not shown";
    layout.strip_to = 14;
    layout.fit(100);
    EXPECT_EQ(layout.cell, RuleBoardLayout::MIN_CELL) << "the board is cut off rather than drawn too small";
}

TEST_F(Views, AnExampleIsSlowEnoughToRead)
{
    auto& view = show<RuleExampleView>(example("capture_simple"));
    view.press_play();
    EXPECT_TRUE(view.is_playing());
    // The waiting time is calculated from the example's own situation text, so rewording the
    // example doesn't break this. The extra 0.1 s carries the playback just past the change to the
    // next frame.
    tree.run_for(RuleExampleView::reading_seconds(RuleFacts::format(example("capture_simple").situation)) + 0.1);
    EXPECT_EQ(view.current_index(), 1);
    EXPECT_FALSE(view.all<Button>()[0]->is_disabled()) << "the example can be played again immediately";

    view.press_play(); // plays it again from the start
    EXPECT_EQ(view.current_index(), 0);
    // Hiding the view has to stop the playback for good: ten seconds later the index is still 0.
    view.hide();
    EXPECT_FALSE(view.is_playing());
    tree.run_for(10);
    EXPECT_EQ(view.current_index(), 0);
}

TEST_F(Views, ARepeatedExampleIsSlower)
{
    auto& view = show<RuleExampleView>(example("deux_des_meme_pion"));
    // Measures one playback in steps of 0.1 s. The limit of 300 steps is 30 s; a playback that
    // never ended would give 30 both times and fail the comparison below instead of hanging.
    const auto seconds_to_play = [&] {
        int tenths = 0;
        for (view.press_play(); view.is_playing() && tenths < 300; tenths++)
            tree.run_for(0.1);
        return tenths * 0.1;
    };
    const double first = seconds_to_play();
    EXPECT_GT(seconds_to_play(), first + 0.5);
    view.press_reset();
    // The times are counted in tenths, so one step of difference is allowed.
    EXPECT_NEAR(seconds_to_play(), first, 0.11) << "it takes as long as the first time";
}

TEST_F(Views, ContentBelowAnExampleDoesNotMove)
{
    auto& view = show<RuleExampleView>(example("barriere_couloir"));
    // The height of the first frame is the reference. Each later frame must report the same one,
    // even if its text is shorter or longer.
    const float height = view.height_for(360);
    while (view.current_index() + 1 < view.frame_count()) {
        view.press_next();
        step();
        EXPECT_EQ(view.height_for(360), height) << view.current_index();
    }
}

TEST_F(Views, SteppingThroughAnExampleStopsItsPlayback)
{
    auto& view = show<RuleExampleView>(example("tour_complet"));
    view.press_play();
    const auto buttons = view.all<Button>();
    // The buttons are picked by their position, so the number is asserted before indexing.
    ASSERT_EQ(buttons.size(), 3u);
    Button &again = *buttons[1], &next = *buttons[2];
    next.press();
    next.press();
    // Twenty seconds would be enough for a running playback to move on from frame 2.
    tree.run_for(20);
    EXPECT_EQ(view.current_index(), 2);
    again.press();
    EXPECT_EQ(view.current_index(), 0);
    EXPECT_TRUE(again.is_disabled());
}

TEST_F(Views, TheMapExplainsTheTouchedCell)
{
    auto& map = show<BoardOverviewView>();
    EXPECT_EQ(map.size().y, 360);
    // Goes from a cell to its point on the screen and back to a zone, so both conversions of the
    // map must agree. The number is the seat that owns the zone.
    const auto zone = [&](int column, int row) {
        const auto [place, seat] = map.zone_at(map.point_of({column, row}));
        return place + " " + std::to_string(seat);
    };
    EXPECT_EQ(zone(6, 13), "depart 0");
    EXPECT_EQ(zone(7, 14), "entree 0");
    EXPECT_EQ(zone(7, 10), "couloir 0");
    EXPECT_EQ(zone(7, 7), "centre 0");
    EXPECT_EQ(zone(8, 8), "sanctuaire 3");
    EXPECT_EQ(zone(0, 0), "capture 1") << "the prison in the corner";
    EXPECT_EQ(zone(5, 0), "maison 1");
    EXPECT_EQ(zone(11, 3), "maison 2");
    EXPECT_EQ(zone(6, 12), "parcours 0");

    std::vector<std::string> places;
    map.zone_selected.connect([&](const std::string& place, int) { places.push_back(place); });
    press(map.point_of({11, 3}));
    // A finger that slips 13 units still counts as a tap, while 15 units select nothing. That is
    // why the earlier selection survives the second touch.
    release(map.point_of({11, 3}) + Vec2(13, 0));
    press(map.point_of({0, 0}));
    release(map.point_of({0, 0}) + Vec2(15, 0)); // this is a drag
    EXPECT_EQ(places, std::vector<std::string>{"maison"});
    EXPECT_EQ(map.selected(), (BoardOverviewView::Zone{"maison", 2}));
}

TEST_F(Views, TheExplanationOfACellIsVisibleWithTheMap)
{
    const RulebookEntry entry{.place = "maison"};
    auto& map = show<BoardMap>(std::vector{&entry});
    // Read anew on each call, because turning the window moves the label.
    const auto top_of_words = [&] { return map.all<Label>()[0]->interface_rect().position.y; };
    const Control& board = *map.all<BoardOverviewView>()[0];
    EXPECT_LT(top_of_words(), board.interface_rect().end().y) << "the text is beside the board";
    turn_to({390, 844});
    EXPECT_GE(top_of_words(), board.interface_rect().end().y) << "the text is below the board";
}

TEST_F(Views, APawnTravelsThroughEachZoneOnce)
{
    auto& map = show<BoardOverviewView>();
    std::vector<std::string> places;
    // Connected before the journey starts, so that the first place is recorded too.
    map.journey_place_changed.connect([&](const std::string& place) { places.push_back(place); });
    map.play_journey();
    tree.run_for(6);
    EXPECT_FALSE(map.is_journey_running());
    const std::vector<std::string> all{"maison", "depart", "parcours", "entree", "couloir", "centre", "sanctuaire"};
    EXPECT_EQ(places, all);

    // With reduced motion the journey jumps from its first place to its last within two frames.
    settings->reduce_motion_enabled = true;
    places.clear();
    map.play_journey();
    step(2);
    EXPECT_EQ(places, (std::vector<std::string>{"maison", "sanctuaire"}));
    EXPECT_FALSE(map.is_journey_running());
}

TEST_F(Views, TheStepsOfATurnAreHighlightedInOrder)
{
    // The name hides the fixture's step() in this case, so time passes only through run_for(). The
    // same entry serves as both steps of the turn.
    const RulebookEntry step{.title = "Lance les dés"};
    auto& turn = show<TurnCycleView>(std::vector{&step, &step});
    turn.play();
    EXPECT_EQ(turn.active_step(), 0);
    tree.run_for(1.4);
    EXPECT_EQ(turn.active_step(), 1);
    // Playing again halfway restarts at the first step. Both steps are over within 2.7 s, after
    // which no step is active (-1).
    turn.play();
    EXPECT_EQ(turn.active_step(), 0);
    tree.run_for(2.7);
    EXPECT_EQ(turn.active_step(), -1);
    EXPECT_EQ(turn.all<Button>()[0]->text(), "Revoir le déroulé");
}
