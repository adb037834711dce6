/*
 * Links a Google account from the profile page and then unlinks it, each time disturbing the game
 * while the player is in the browser. The sign-in service gets its settings from the back end's
 * own providers, and a scripted device records the addresses the game opens. The test hands the
 * newest address to a simulated browser, which lets the game run on while it loads pages. Trees
 * are made current again after each run().
 */
#include "engine/files/config_file.h"
#include "engine/platform/scripted_device.h"
#include "game/community/profile/open.h"
#include "game/community/profile/profile_screen.h"
#include "game/community/profile/sign_in_links.h"
#include "game/community/standings/open.h"
#include "game/connections/countries/open.h"
#include "game/home/accounts/open.h"
#include "game/home/accounts/sign_in/google_sign_in.h"
#include "game/interface/widgets/kit/list_row.h"
#include "server/host/host.h"
#include "tests/community/lobby/gathering.h"
#include "tests/home/accounts/browser.h"

using Linking = Gathering;

/// The player spends a while in the browser, and the page may be opened for another purpose meanwhile.
TEST_F(Linking, ContinuesIfThePageIsReopenedMeanwhile)
{
    first_back_end = std::make_shared<BackEnd>(ServerSettings{.is_development = true});
    open_modules(*first_back_end);
    Home& home = add("Zoé");
    home.tree.make_current();
    open_countries(home.tree);
    open_standings(home.tree);
    open_accounts(home.tree);
    open_profile(home.tree);
    ScriptedDevice device;
    home.tree.provide_service<Device>(device);
    auto& providers = home.network->back_end().part<Providers>();
    const Json settings = *parse_config(providers.settings("http://inside"));
    GoogleAuthConfig google;
    Record record("google", dictionary_in(settings, "google"));
    record.read_into(google);
    home.tree.start_service<GoogleSignIn>(google);
    Browser browser(providers, [&] { run(0.05); });

    // The order matters: the first pass links the account, and the second presses the same row to
    // remove that link.
    for (const bool links : {true, false}) {
        home.tree.make_current();
        ProfileDoor::pending_user_id = "";
        home.nav->reset(std::string(ProfileDoor::SCENE));
        run(2);
        home.tree.make_current();
        const auto pages = home.tree.current_scene()->all<SignInLinks>();
        ASSERT_EQ(pages.size(), 1u);
        pages[0]->all<ListRow>().at(0)->pressed.emit();
        run(0.5);
        home.tree.make_current();
        ASSERT_FALSE(device.opened.empty());
        // The passes are disturbed in different ways, by a change of tab and by a lost connection.
        // Neither may end the waiting sign-in.
        if (links)
            home.choose("Tabs", 1);
        else
            home.network->end_sockets();
        run(10);
        home.tree.make_current();
        EXPECT_EQ(home.part<Label>("StatusLabel").text(), "Connexion Google…") << "this may also be a code to enter";
        // The device keeps the address of the first pass, so back() is needed to get the one
        // opened in this pass.
        EXPECT_NE(browser.sign_in(device.opened.back()).find("Connexion réussie"), std::string::npos);
        run(2);
        home.tree.make_current();
        EXPECT_EQ(home.manager->is_google_linked(), links);
        // The confirmation may stand in any label, so all shown texts are joined. They are also
        // printed if the check fails.
        std::string texts;
        for (const Label* label : home.tree.current_scene()->all<Label>())
            if (label->is_shown())
                texts += label->shown_text() + "\n";
        EXPECT_NE(texts.find(links ? "Compte Google lié." : "Compte Google délié."), std::string::npos) << texts;
    }
}
