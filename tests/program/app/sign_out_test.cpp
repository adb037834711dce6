/*
 * Plays two matches in a complete program, signs out before the second one is saved, and looks at
 * the player's folder once the program is gone. The inner scope ends the program, so whatever it
 * writes while being destroyed is part of the check. The folder and the device are declared
 * outside it because they must outlive the program.
 */
#include "engine/ui/widgets/button.h"
#include "game/home/menus/online/player_account.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/dialogs/modal_base.h"
#include "game/prizes/missions/mission_event_tracker.h"
#include "tests/program/app/whole_game.h"

TEST(SignOut, DataOfThePlayerIsNotSavedAgainAtTheEnd)
{
    const FreshUserFolder folder;
    ScriptedDevice device;
    gpu::start_off_screen();
    {
        Program program(device, Options{.picture = "none.png"});
        program.open("");
        const auto run = [&](double seconds) {
            for (double passed = 0; passed < seconds; passed += 0.05)
                program.tree().step(0.05);
        };
        run(1);
        const auto signup = service<NetworkManager>().signup_email_async("zoe@example.com", "12345678");
        run(3);
        auto& setup = service<GameSetup>();
        setup.mode = GameSetup::VS_COMPUTER;
        auto& events = service<GameEvents>();
        events.match_context_started.emit(setup.mode, setup.win_mode(), 2, Seats{0}, Seats{1});
        events.match_context_ended.emit(Seats{0, 1}, 1, 0, 0, 30);
        run(11); // the figures are saved after 10 seconds
        EXPECT_TRUE(user_folder().exists("stats.json") && user_folder().exists("missions.json"));
        // Only 2.5 seconds follow, fewer than the 10 before a save, so this match is still unsaved
        // when the program ends.
        events.match_context_ended.emit(Seats{0, 1}, 1, 0, 0, 30);
        const auto leaving = service<PlayerAccount>().sign_out();
        // Two dialogs follow each other, and each gets a second to appear.
        for (int answer = 0; answer < 2; answer++) {
            run(1);
            const Node& modal = *service<NavStack>().topmost_popup();
            modal.find<Button>(ModalBase::PRIMARY_NODE)->press();
        }
        run(0.5);
        EXPECT_TRUE(device.wants_quit());
    }
    for (const auto& entry : user_folder().list())
        EXPECT_TRUE(entry.name.starts_with(".") || entry.name == "settings.cfg") << entry.name;
}
