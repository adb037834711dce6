/*
 * Plays the life of one club through the screens of two homes, from its founding to its end.
 * Buttons are found by their visible French text, and a check often looks at the home that did not
 * act, to prove that news reaches it. The changes go through insist(), which makes the gesture
 * fail in two ways before the outcome is checked. The steps build on each other, since each needs
 * the roles and members that the previous ones left behind.
 */
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/clubhouse/club_chat_screen.h"
#include "game/clubhouse/club_editor_screen.h"
#include "game/clubhouse/club_leaderboard_screen.h"
#include "game/clubhouse/club_search_screen.h"
#include "game/clubhouse/open.h"
#include "game/clubs/club_manager.h"
#include "game/clubs/open.h"
#include "game/messages/open.h"
#include "game/navigation/doors.h"
#include "game/thread/open.h"
#include "game/widgets/kit/list_row.h"
#include "tests/lobby/gathering.h"

namespace {

/// People who look for each other's clubs.
struct Clubhouse : Gathering {
    Home& settle(const std::string& name)
    {
        Home& home = add(name);
        // service() takes no tree, so this home's tree has to be current before its services are
        // opened and configured.
        home.tree.make_current();
        open_messages(home.tree);
        open_thread(home.tree);
        open_clubs(home.tree);
        open_clubhouse(home.tree);
        // Each name gives a different device, so the homes never look like one shared phone.
        service<ClubManager>().device_id_provider = [name] { return "the device of " + name; };
        home.turn_to({390, 844});
        visit(home, ClubDoor::SCENE);
        return home;
    }
    void visit(Home& home, std::string_view scene)
    {
        home.tree.make_current();
        home.nav->push(std::string(scene));
        run(1);
    }
    static bool sees(Home& home, std::string_view text)
    {
        // A part of the text is enough here, while button() wants the whole text. Thus "Quitter"
        // does not find "Quitter le club".
        return std::ranges::any_of(home.tree.root().all<Label>(),
            [&](const Label* label) { return label->is_shown() && label->text().find(text) != std::string::npos; });
    }
    /// The last button or row that says so; nothing when there is none that can be pressed.
    static Button* button(Home& home, std::string_view text)
    {
        Button* found = nullptr;
        for (Button* button : home.tree.root().all<Button>()) {
            // A row carries its text in labels inside it, so these are compared too, but only for
            // rows.
            const auto labels = dynamic_cast<ListRow*>(button) ? button->all<Label>() : std::vector<Label*>();
            const bool says = button->text() == text
                || std::ranges::any_of(labels, [&](const Label* label) { return label->text() == text; });
            if (says && button->is_shown() && !button->is_disabled())
                found = button;
        }
        return found;
    }
    void tap(Home& home, std::string_view text)
    {
        Button* found = button(home, text);
        // A failed ASSERT leaves only this method: nothing is pressed, but the test goes on.
        ASSERT_TRUE(found) << text;
        press(home, *found);
        run(0.5);
    }
    static void write(Home& home, std::string_view placeholder_of, std::string_view text)
    {
        home.tree.make_current();
        auto& field = home.part<TextField>(placeholder_of);
        field.set_text(text);
        // Emitted by hand, so that the screen hears of the text as it would after typing.
        field.changed.emit(std::string(text));
    }
    /// Once without a network, once so that only the answer gets lost.
    void insist(Home& home, const std::function<void()>& gesture)
    {
        // One prepared answer serves one request, so the gesture has to send its request before
        // anything else in this home does.
        home.network->answers = {{503}};
        gesture();
        EXPECT_TRUE(sees(home, "Le serveur ne répond pas."));
        home.network->lost_answers = 1;
        gesture();
        // Leaves time to recover from the lost answer. Except for the founding, the test expects
        // the outcome without a third gesture.
        run(20);
    }
};

}

TEST_F(Clubhouse, LeavesNoDeadEndWhereverTheNetworkFails)
{
    Home &zoe = settle("Zoé"), &naim = settle("Naïm");
    tap(zoe, "Fonder mon club");
    write(zoe, "NameEdit", " Les Lions ");
    // The tag is put in capitals, and the hyphen, the space and the accented letter are dropped,
    // which leaves LION.
    write(zoe, "TagEdit", "li-on é");
    EXPECT_TRUE(sees(zoe, "[LION]"));
    insist(zoe, [&] { tap(zoe, "Fonder le club"); });
    tap(zoe, "Fonder le club");
    run(1);
    EXPECT_TRUE(sees(zoe, "Mon club"));

    // Has to be set before the tap, because opening the search screen already sends a search.
    // Typing then starts a new one.
    naim.network->answers = {{503}};
    tap(naim, "Trouver un club");
    EXPECT_TRUE(sees(naim, "Recherche impossible"));
    write(naim, "QueryEdit", "lion");
    run(1);
    tap(naim, "Les Lions");
    insist(naim, [&] { tap(naim, "Demander à rejoindre"); });
    EXPECT_TRUE(button(naim, "Annuler ma demande"));

    EXPECT_TRUE(sees(zoe, "DEMANDES (1)")) << "she has heard of him";
    insist(zoe, [&] {
        tap(zoe, "Naïm");
        tap(zoe, "Accepter");
    });
    EXPECT_TRUE(sees(zoe, "MEMBRES (2)"));
    EXPECT_TRUE(sees(naim, "MEMBRES (2)"));
    insist(zoe, [&] {
        tap(zoe, "Naïm");
        tap(zoe, "Nommer lieutenant");
    });
    EXPECT_TRUE(button(naim, "Modifier le club"));
    // A chief cannot leave while others remain, so this only brings up a notice, and Zoé has to
    // hand over the club first.
    tap(zoe, "Quitter le club");
    EXPECT_TRUE(sees(zoe, "Avant de partir, nomme un nouveau chef"));
    tap(zoe, "Compris");
    insist(zoe, [&] {
        tap(zoe, "Naïm");
        tap(zoe, "Nommer chef du club");
        tap(zoe, "Nommer chef");
    });
    insist(zoe, [&] {
        tap(zoe, "Quitter le club");
        tap(zoe, "Quitter");
    });
    EXPECT_TRUE(button(zoe, "Fonder mon club"));
    EXPECT_TRUE(sees(naim, "MEMBRES (1)"));
    // Naïm is now chief and the last member, so he ends the club by dissolving it.
    insist(naim, [&] {
        tap(naim, "Dissoudre le club");
        tap(naim, "Dissoudre");
    });
    EXPECT_TRUE(button(naim, "Fonder mon club"));
}
