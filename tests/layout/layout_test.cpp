/*
 * Runs the search for hidden things, first on a small screen with known faults and then on the
 * screens of the real program. The first test proves that the search reports what it should, as
 * the second passes whenever nothing is found. That one starts a new program for each window size,
 * opens the scene, lets it settle and looks, then looks again after a roll if the local player can
 * make one. Clock, chance and user folder are fixed beforehand, so that runs can be compared.
 */
#include "engine/base/repeatable.h"
#include "engine/files/folder.h"
#include "engine/gpu/device.h"
#include "engine/platform/scripted_device.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/home/menus/terms/terms_acceptance.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/program/app/options.h"
#include "game/program/app/program.h"
#include "tests/layout/hidden_things.h"
#include <gtest/gtest.h>

TEST(HiddenThings, AreReportedIfTheyCannotBeSeenOrPressed)
{
    Tree tree;
    auto& interface = tree.start_service<Interface>();
    interface.set_size({320, 640});
    auto& screen = tree.root().add<Control>();
    screen.place(anchors::FULL);
    screen.set_pointer_mode(PointerMode::IGNORE);
    const auto put = [&](Control& control, const Rect& rect) {
        // place() gets edges instead of a size: {{290, 8}, {48, 48}} becomes 290, 8, 338, 56.
        control.place(anchors::TOP_LEFT, {rect.position.x, rect.position.y, rect.end().x, rect.end().y});
    };
    // Only 30 of its 48 units lie on the screen of 320, which is 62.5 % and less than the 95 %
    // required.
    put(screen.add<Button>("Réglages"), {{290, 8}, {48, 48}});
    put(screen.add<Button>("Mon look"), {{8, 100}, {120, 48}});
    put(screen.add<Label>("Au tour de Jaune"), {{8, 200}, {200, 30}});
    put(screen.add<Label>("Lance les dés"), {{8, 300}, {200, 30}});
    // Added last, so it lies in front. It reaches from y = 90 to 230 and covers the button at 100
    // and the label at 200, but not the label at 300. It is far too small to be taken for a
    // dialog.
    auto& panel = screen.add<Panel>();
    panel.override_theme("panel", StyleBox::flat({0, 0, 0.5f}, 0));
    put(panel, {{0, 90}, {320, 140}});
    // No frame is stepped in this test, so the layout has to be requested before the search reads
    // any rectangles.
    interface.lay_out();
    const auto found = hidden_things(tree);
    ASSERT_EQ(found.size(), 3u) << testing::PrintToString(found);
    const auto tells = [&](const char* name, const char* fault) {
        return std::ranges::any_of(found,
            [&](const std::string& line) { return line.find(name) != line.npos && line.find(fault) != line.npos; });
    };
    EXPECT_TRUE(tells("Réglages", "beyond the screen"));
    EXPECT_TRUE(tells("Mon look", "not reached by a press"));
    EXPECT_TRUE(tells("Au tour de Jaune", "under"));

    // As part of a sheet, the panel may cover things. Only the button beyond the edge is left.
    panel.join_group(Sheet::GROUP);
    EXPECT_EQ(hidden_things(tree).size(), 1u) << "the player can close a sheet";
}

namespace {

struct Screen {
    const char* name;
    const char* scene;
    double seconds = 3.5; ///< until everything is shown and the notices have gone
    bool has_board = true;
    // GoogleTest finds this by its name and shows the screen's name for a parameter instead of its
    // bytes.
    friend void PrintTo(const Screen& screen, std::ostream* out) { *out << screen.name; }
};

struct Screens : testing::TestWithParam<Screen> { };

}

// The test refers to two of these by index: 3 gets a notch, and 5 is the only one that is not a
// phone. Keep the order or change both uses.
static constexpr Vec2 SIZES[] = {{320, 640}, {360, 640}, {640, 360}, {390, 844}, {844, 390}, {1280, 720}};

/// Some texts depend on the day and the hour. At this time, the badge of the next event shows its longest.
static constexpr std::int64_t NOW_MS = 1'798'912'830'000; // 2 January 2027, 18:00:30

TEST_P(Screens, HideNothingThatThePlayerNeeds)
{
    gpu::start_off_screen(); // otherwise, there is no board behind the home screen
    repeat_chance(1); // chance decides where pawns fly, for example
    for (const Vec2 size : SIZES) {
        // New for each size, so nothing that one program saved reaches the next. It has to exist
        // before the file is written and the program starts.
        const FreshUserFolder folder;
        (void)user_folder().write(
            "energy.json", R"({"version": 1, "current_energy": 2, "last_regen_unix": 4102444800})");
        ScriptedDevice device;
        device.script().is_phone = size != SIZES[5];
        device.script().dots_per_inch = 160;
        device.resize(size);
        if (size == SIZES[3]) // most phones with this shape have a notch
            device.script().safe_area = {{0, 47}, size - Vec2(0, 47)};
        Program program(device, {.picture = "none", .has_workshop = true});
        program.tree().clock().set_unix_milliseconds(NOW_MS);
        TermsAcceptance::accept();
        ASSERT_TRUE(program.open(GetParam().scene));
        const auto look = [&](const char* when) {
            // Adds a failure for each fault without stopping, so one run lists them for all sizes.
            for (const std::string& fault : hidden_things(program.tree(), GetParam().has_board))
                ADD_FAILURE() << GetParam().name << " at " << size.x << " x " << size.y << when << ": " << fault;
        };
        program.tree().run_for(GetParam().seconds);
        look("");
        // Screens where the local player has no roll to make are looked at only once.
        if (auto& turns = service<TurnManager>(); turns.can_local_player_roll()) {
            turns.request_roll();
            program.tree().run_for(1.5);
            look(", after a roll");
        }
    }
}

static constexpr Screen ALL[] = {
    {"home", "scenes/test/pass_home"},
    {"home of a newcomer", "scenes/ui/main_menu"},
    {"terms", "scenes/test/terms", 3.5, false},
    {"settings", "scenes/ui/settings/settings_menu", 3.5, false},
    {"set-up", "scenes/ui/mode_select/mode_select_local", 3.5, false},
    {"online set-up", "scenes/ui/mode_select/mode_select_online", 3.5, false},
    {"room", "scenes/test/lobby_4", 12, false},
    {"match", "scenes/test/hud_yellow"},
    {"online match with microphones", "scenes/test/voice/match", 6},
    {"match at one device", "scenes/test/hud_four"},
    {"match with items", "scenes/test/arsenal_hud_rolled"},
    {"race", "scenes/test/race_middle"},
    {"match of others", "scenes/debug/spectate_prototype"},
    {"chat in a match", "scenes/test/match_chat", 6},
    {"match without connection", "scenes/test/lost_line/match", 6},
    {"race without connection", "scenes/test/lost_line/race"},
    {"season pass", "scenes/test/pass", 3.5, false},
    {"result", "scenes/test/victory_online", 9},
};

// Makes one test per entry, and each of them goes through all sizes.
INSTANTIATE_TEST_SUITE_P(Layout, Screens, testing::ValuesIn(ALL));
