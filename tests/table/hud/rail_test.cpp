/*
 * Tests the column of buttons at the side of the table: which of them appear, where they fit
 * between the seats and the history, and how they slide away when unused. Chat and missions are
 * fakes, provided before open() so that the new table finds them. Time is counted in frames, 60 to
 * a second. Several tests tap while the rail moves, because a tap meant for a button could reach
 * the board and roll the dice. If can_local_player_roll() is still true afterwards, that didn't
 * happen.
 */
#include "game/table/hud/rail/context_rail.h"
#include "game/table/hud/rail/match_chat.h"
#include "tests/table/hud/table.h"

namespace {

// Always has messages, two of them unread. Tests can take the chat away through is_there and read
// from is_open what the rail did with it.
struct FakeChat : MatchChat {
    bool is_available() const override { return is_there; }
    bool is_panel_open() const override { return is_open; }
    void set_panel_open(bool open) override
    {
        // The new value is stored before the signal goes out, so a listener that asks
        // is_panel_open() gets the current answer. Setting the same value again emits nothing.
        if (std::exchange(is_open, open) != open)
            panel_visibility_changed.emit(open);
    }
    int get_unread_count() const override { return 2; }
    bool has_messages() const override { return true; }
    bool is_there = true, is_open = false;
};

// Returns a copy of the list. A test that changes it has to emit missions_updated itself.
struct FakeMissions : MatchMissions {
    std::vector<Mission> active_missions() const override { return missions; }
    std::vector<Mission> missions;
};

}

using Rail = HudTable;

TEST_F(Rail, ShowsOnlyButtonsOfThisMatch)
{
    open();
    EXPECT_FALSE(part<Button>("ChatButton").is_shown());
    // Without a chat there is nothing to hide, so no handle may turn up even after ten seconds.
    step(60 * 10);
    EXPECT_FALSE(part<Button>("RailHandle").is_shown());
}

TEST_F(Rail, IsBelowTheSeatsOnTheSmallestPhone)
{
    FakeChat chat;
    FakeMissions missions;
    tree.provide_service<MatchChat>(chat);
    tree.provide_service<MatchMissions>(missions);
    hold({568, 320});
    open();
    const Rect rail = part<Control>("ContextColumn").interface_rect();
    // An empty rectangle intersects nothing, so without this check a missing rail would pass the
    // loop below.
    EXPECT_FALSE(rail.is_empty());
    for (int seat = 0; seat < 4; seat++)
        EXPECT_TRUE(rail.intersection(hud->chip_global_rect(seat)).is_empty()) << seat;
    EXPECT_LE(rail.end().y, 320);
}

TEST_F(Rail, IsBelowTheItemsOfTheSeats)
{
    FakeChat chat;
    tree.provide_service<MatchChat>(chat);
    seat(2);
    for (const Vec2 window : {Vec2{320, 640}, {390, 844}}) {
        hold(window);
        open();
        auto items = std::make_unique<Control>();
        items->set_minimum_size({53, 25});
        // Taken before the pointer is moved, since the HUD owns the control from then on.
        const Control& hung = *items;
        hud->hang_below_chip(0, std::move(items));
        step(10);
        const Rect button = part<Button>("ChatButton").interface_rect();
        EXPECT_GE(button.position.y, hung.interface_rect().end().y) << window.x;
    }
}

TEST_F(Rail, IsAboveTheOpenHistoryOfATablet)
{
    FakeChat chat;
    tree.provide_service<MatchChat>(chat);
    hold({768, 1024});
    open();
    part<Button>("HistoryToggleButton").press();
    step(60);
    EXPECT_LE(
        part<Button>("ChatButton").interface_rect().end().y, part<Control>("HistoryPanel").interface_rect().position.y);
}

TEST_F(Rail, HidesWhenUnused)
{
    FakeChat chat;
    tree.provide_service<MatchChat>(chat);
    open();
    auto& button = part<Button>("ChatButton");
    auto& handle = part<Button>("RailHandle");
    auto& rail = part<ContextRailAutoHide>("RailAutoHide");
    // Noted while the rail is out, to compare with its place after it was hidden and brought back.
    const Rect place = button.interface_rect();
    EXPECT_GE(place.position.x, 0);
    step(60 * 4);
    tap(place.center()); // opens the chat, which keeps the rail visible
    EXPECT_TRUE(chat.is_open);
    step(60 * 10);
    EXPECT_FALSE(rail.is_retracted());
    // Opening the history closes the chat, and the second press closes the history again. Now
    // neither of them keeps the rail visible, and it retracts within six seconds.
    part<Button>("HistoryToggleButton").press();
    EXPECT_FALSE(chat.is_open);
    part<Button>("HistoryToggleButton").press();
    step(60 * 6);
    EXPECT_TRUE(rail.is_retracted());
    EXPECT_LT(button.interface_rect().end().x, 0);
    // A positive idle time means that the hidden rail doesn't ask for frames.
    EXPECT_GT(tree.idle_time(), 0);
    tap(handle.center());
    step(30);
    EXPECT_EQ(button.interface_rect(), place);

    chat.is_there = false;
    // Changing the flag tells nobody. The event is what makes the rail ask again whether there is
    // a chat.
    service<GameEvents>().net_connection_lost.emit();
    EXPECT_FALSE(button.is_shown());
}

TEST_F(Rail, IgnoresTapsThatComeTooLateForAButton)
{
    FakeChat chat;
    FakeMissions missions;
    tree.provide_service<MatchChat>(chat);
    tree.provide_service<MatchMissions>(missions);
    for (const Vec2 window : {Vec2{390, 844}, {844, 390}})
        for (const char* name : {"MissionsButton", "ChatButton"}) {
            SCOPED_TRACE(fmt::format("{}, {} wide", name, window.x));
            hold(window);
            open();
            const auto& rail = part<ContextRailAutoHide>("RailAutoHide");
            const Rect button = part<Button>(name).interface_rect();
            const Vec2 place{button.end().x - 4, button.center().y}; // beside the handle
            // Ends in the frame in which the rail counts as retracted, so the first tap comes when
            // the button has only just started to leave.
            for (int frame = 0; frame < 60 * 6 && !rail.is_retracted(); frame++)
                step();
            tap(place);
            // The waits are 0.35 s and about 0.17 s. After the first, a tap still counts as meant
            // for the departed button and must not roll. After the second, the same place belongs
            // to the board again, and the tap rolls the dice.
            tree.run_for(0.4 - 3.0 / 60);
            tap(place);
            EXPECT_TRUE(turns().can_local_player_roll());
            tree.run_for(0.2 - 2.0 / 60);
            tap(place);
            EXPECT_FALSE(turns().can_local_player_roll());
        }
}

TEST_F(Rail, ComesBackAtOnce)
{
    FakeChat chat;
    tree.provide_service<MatchChat>(chat);
    open();
    const Vec2 place = part<Button>("ChatButton").center();
    auto& rail = part<ContextRailAutoHide>("RailAutoHide");
    rail.retract();
    step();
    tap(part<Button>("RailHandle").center()); // where a button was a moment ago
    EXPECT_FALSE(rail.is_retracted());
    // A fifth of a second after the tap on the handle, the button must work again at its old
    // place, and the tap may not reach the board as well.
    step(12);
    tap(place);
    EXPECT_TRUE(chat.is_open);
    EXPECT_TRUE(turns().can_local_player_roll());
}

TEST_F(Rail, IgnoresTapsThatComeTooEarlyForAButton)
{
    FakeChat chat;
    tree.provide_service<MatchChat>(chat);
    for (const Vec2 window : {Vec2{390, 844}, {844, 390}}) {
        SCOPED_TRACE(window.x);
        hold(window);
        open();
        // Measured before the rail is retracted, so it tells where the button will be once it has
        // returned.
        const Rect button = part<Button>("ChatButton").interface_rect();
        auto& rail = part<ContextRailAutoHide>("RailAutoHide");
        for (const bool is_double_tap : {false, true}) {
            rail.retract();
            step(40);
            const Vec2 handle = part<Button>("RailHandle").center();
            tap(handle);
            // The second tap follows at once, while the buttons are still on their way. It is
            // either a double tap at the height of the handle, 2 from the edge, or a tap where the
            // button is about to arrive. Neither may hide the rail again or roll the dice.
            tap(is_double_tap ? Vec2(2, handle.y) : Vec2(button.end().x - 4, button.center().y));
            EXPECT_FALSE(rail.is_retracted());
            EXPECT_TRUE(turns().can_local_player_roll()) << is_double_tap;
            step(40);
        }
    }
}

TEST_F(Rail, StaysHiddenAfterARotation)
{
    FakeChat chat;
    FakeMissions missions;
    tree.provide_service<MatchChat>(chat);
    tree.provide_service<MatchMissions>(missions);
    open();
    step(60 * 6);
    for (const Vec2 window : {Vec2{844, 390}, {390, 844}}) {
        // A new window size lays out the column again. It must end up beyond the left edge, not at
        // the place of a visible rail.
        hold(window);
        EXPECT_LT(part<Control>("ContextColumn").interface_rect().end().x, 0) << window.x;
    }
}

TEST_F(Rail, ListsTodaysMissionsFirst)
{
    FakeMissions missions;
    tree.provide_service<MatchMissions>(missions);
    using enum MatchMissions::Period;
    // The numbers are progress and goal. The daily C comes first, although it is at 0 of 3. Then
    // B, at 1 of 2, precedes A, at 3 of 10, even though A's count is higher. D has reached 3 of 3
    // and isn't listed.
    missions.missions = {{"week_a", "A", WEEKLY, 3, 10}, {"week_b", "B", WEEKLY, 1, 2},
        {"day", "C", DAILY, 0, 3, false, "En ligne"}, {"done", "D", DAILY, 3, 3, true}};
    open();
    part<Button>("MissionsButton").press();
    step();
    const auto names = [this] {
        std::string text;
        for (const auto* line : part<Column>("MissionList").all<MissionLine>())
            text += line->all<Label>()[0]->text();
        return text;
    };
    EXPECT_EQ(names(), "CBA");
    const auto texts = part<Column>("MissionList").all<MissionLine>()[0]->all<Label>();
    EXPECT_TRUE(std::ranges::any_of(texts, [](const Label* text) { return text->text() == "En ligne"; }))
        << "in other matches, its progress stays at 0";
    // Removes D and C, the last two of the list. The signal alone must rebuild the lines, as no
    // frame runs before they are read.
    missions.missions.pop_back();
    missions.missions.pop_back();
    missions.missions_updated.emit();
    EXPECT_EQ(names(), "BA");
}
