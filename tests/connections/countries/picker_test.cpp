/*
 * Operates the country picker as a player would, on a tall screen, and reads its visible rows and
 * messages. The test signs up, searches, chooses a country and waits for it to be saved. It then
 * breaks the connection and restores it, to see the picker ask for a connection and recover by
 * itself.
 */
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/connections/countries/country_picker.h"
#include "game/connections/countries/open.h"
#include "game/connections/countries/player_country_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/widgets/kit/list_row.h"
#include "tests/home/menus/desk.h"

namespace {

struct CountryPickerTest : Desk {
    CountryPickerTest()
    {
        open_countries(tree);
        turn_to({390, 844});
        picker = &tree.root().add<CountryPicker>();
        picker->place(anchors::FULL);
        step(2);
    }
    /// Returns the names of the visible countries.
    std::vector<std::string> offered() const
    {
        std::vector<std::string> names;
        // Hidden rows are skipped, so the result is what the player can choose from, in the order
        // shown.
        for (const ListRow* row : picker->all<ListRow>())
            if (row->is_shown())
                names.push_back(row->find<Label>("TitleLabel")->text());
        return names;
    }
    bool sees(std::string_view text) const
    {
        return std::ranges::any_of(picker->all<Label>(),
            [&](const Label* label) { return label->is_shown() && label->text().find(text) != std::string::npos; });
    }
    void type(const std::string& text)
    {
        auto& field = *picker->find<TextField>("CountrySearch");
        field.set_text(text);
        // Emitted by hand to tell the picker about the new text.
        field.changed.emit(text);
        step(2);
    }

    CountryPicker* picker;
};

}

TEST_F(CountryPickerTest, ACountryIsSaved)
{
    EXPECT_TRUE(sees("Connexion requise"));
    service<NetworkManager>().signup_email_async("zoe@example.com", "12345678");
    step(60);
    std::vector<std::string> names = offered();
    // Must come first, since `resize` would fill a shorter list with empty names.
    ASSERT_GT(names.size(), 4u);
    names.resize(4);
    // France, the special choices and then the sorted countries.
    EXPECT_EQ(names, (std::vector<std::string>{"France", "Aucun pays", "International", "Afghanistan"}));
    // Spaces around the query, capitals and accents make no difference.
    type("  sene ");
    EXPECT_EQ(offered(), std::vector<std::string>{"Sénégal"});
    picker->all<ListRow>().at(0)->press();
    EXPECT_TRUE(sees("Enregistrement…"));
    step(60);
    EXPECT_EQ(service<PlayerCountryManager>().my_country(), "SN");
    EXPECT_FALSE(sees("Enregistrement…"));
    EXPECT_EQ(offered().at(0), "Sénégal") << "the search was cleared, and the chosen country comes first";
    type("xyz");
    EXPECT_TRUE(sees("Aucun pays ne correspond à « xyz »."));

    service<NetworkManager>().ensure_online_ready_async();
    step(10);
    // Sockets are refused and requests fail with 503, so the game can't reconnect on its own. Only
    // the first request gets a 401, which rejects the session.
    network->refused_sockets = 1000;
    network->end_sockets();
    network->answers.assign(1000, {503});
    network->answers[0] = {401, R"({"message":"not_signed_in"})"};
    service<NetworkManager>().fetch_account_async();
    step(10);
    type("");
    EXPECT_TRUE(sees("Connexion requise"));
    network->refused_sockets = 0;
    network->answers.clear();
    // Leaves time for the game to try again once the network works.
    step(600);
    EXPECT_FALSE(sees("Connexion requise")) << "the same player is connected again";
}
