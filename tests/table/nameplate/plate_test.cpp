/*
 * Checks what a player's plate shows: the name, the equipped items at each level of detail, and
 * how it fits a given width. The plate takes its facts from the setup and from services for people
 * and looks, which the tests provide midway to compare the plate before and after. It is asked for
 * a seat again after such a change. The last test goes through the whole catalogue, so that a new
 * item without a picture is noticed.
 */
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/picture.h"
#include "game/interface/widgets/kit/country_flag.h"
#include "game/ludo/match/game_setup.h"
#include "game/ludo/match/match_people.h"
#include "game/ludo/match/open.h"
#include "game/shared/goods/looks.h"
#include "game/table/nameplate/open.h"
#include "game/table/nameplate/plate_look.h"
#include "game/table/nameplate/player_tag_renderer.h"
#include "game/table/nameplate/rarity_frame.h"
#include "tests/interface/widgets/stage.h"

namespace {

// Knows a name for seat 1 only, but a club for every seat. That way a seat without a name shows
// whether the club is left out with it.
struct People : MatchPeople {
    std::string display_name(int seat) const override { return seat == 1 ? "Inès" : ""; }
    std::string user_id(int seat) const override { return std::to_string(seat); }
    std::string club_tag(int) const override { return "TAMO"; }
    std::string name_of_user(const std::string&) const override { return "?"; }
    void open_card(int) override { }
};

// Equips seat 1 with one item of each kind and leaves the other seats bare.
struct Looks : PlateLooks {
    PlateItems get_equipped_for_seat(int seat) const override { return seat == 1 ? my_items() : PlateItems(); }
    PlateItems my_items() const override
    {
        return {"id_frame_noyer", "id_badge_pion", "id_title_dimanche", "id_effect_lampe", "id_signature_pions"};
    }
};

struct Plates : Stage {
    Plates()
    {
        open_match(tree);
        open_nameplate(tree);
        setup = &service<GameSetup>();
        plate = &tree.root().add<PlayerTagRenderer>();
    }
    // Shows the seat anew each time, so changes to the setup or the services are taken in.
    std::string name_of(int seat)
    {
        plate->show_seat(seat);
        return plate->name_label().text();
    }
    std::string title() const { return plate->find<Label>("Title")->text(); }

    GameSetup* setup;
    PlayerTagRenderer* plate;
};

}

TEST_F(Plates, ShowTheNameOfThePlayer)
{
    setup->mode = GameSetup::LOCAL;
    EXPECT_EQ(name_of(1), "Vert");
    // Seats outside 0 to 3 get a general name instead of a colour.
    EXPECT_EQ(name_of(-1), "Joueur");
    EXPECT_EQ(name_of(4), "Joueur");
    setup->mode = GameSetup::VS_COMPUTER;
    setup->player_types = {GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    EXPECT_EQ(name_of(0), "Bleu");
    EXPECT_EQ(name_of(1), "Ordinateur");
    People people;
    tree.provide_service<MatchPeople>(people);
    EXPECT_EQ(name_of(1), "Ordinateur") << "names are only looked up in online matches";
    setup->mode = GameSetup::ONLINE;
    EXPECT_EQ(name_of(1), "[TAMO] Inès");
    EXPECT_EQ(name_of(2), "Rouge") << "a colour used as a name has no club";
}

TEST_F(Plates, ShowEquippedItems)
{
    // The frame widens the panel's margin from 4 to 8, so the margin tells whether a frame is in
    // use.
    const float plain = 4, framed = 8;
    const auto margin = [this] { return plate->theme_box("panel").margin.left; };
    plate->show_seat(1);
    EXPECT_EQ(margin(), plain);
    EXPECT_FALSE(plate->find<Label>("Title")->is_visible());
    Looks looks;
    tree.provide_service<PlateLooks>(looks);
    plate->show_seat(1);
    EXPECT_EQ(margin(), framed);
    EXPECT_EQ(title(), "Joue le dimanche");
    // The level takes effect without another show_seat(). MEDIUM drops the title but keeps the
    // frame; MINIMAL drops the frame too and shrinks the avatar.
    plate->set_detail_level(PlayerTagRenderer::MEDIUM);
    EXPECT_EQ(margin(), framed);
    EXPECT_EQ(title(), "");
    plate->set_detail_level(PlayerTagRenderer::MINIMAL);
    EXPECT_EQ(margin(), plain);
    EXPECT_EQ(plate->find<Avatar>("Avatar")->avatar_size(), Avatar::S24);
    plate->show_seat(0);
    EXPECT_EQ(margin(), plain);
}

TEST_F(Plates, ShowTheRarityOfItems)
{
    auto& frame = tree.root().add<RarityFrame>();
    // The first pair is spelled out so that the compiler can deduce the list's type. A value as
    // high as 99 must still get a border, the widest of the three.
    for (const auto& [rarity, width] : {std::pair<int, float>(Rarity::COMMON, 1), {Rarity::SUPER_RARE, 2}, {99, 3}}) {
        frame.set_rarity(rarity);
        EXPECT_EQ(frame.theme_box("panel").border.left, width) << rarity;
    }
}

TEST_F(Plates, FitTheirSpace)
{
    Looks looks;
    tree.provide_service<PlateLooks>(looks);
    plate->set_stacked(true);
    plate->set_max_width(96);
    plate->show_seat(1);
    step(2);
    EXPECT_LE(plate->natural_width(), 96);
    // Taken before the text grows: the flag's height follows the size of the name, below 22 at
    // first and 22 once the text size is 30.
    const float height = plate->find<CountryFlag>("Flag")->own_minimum_size().y;
    plate->name_label().override_theme("text_size", 30.f);
    EXPECT_EQ(plate->find<CountryFlag>("Flag")->own_minimum_size().y, 22);
    EXPECT_LT(height, 22);
}

TEST_F(Plates, EveryPlateItemHasAPicture)
{
    for (const CosmeticItemDefinition& item : CustomizationCatalog::shared().all()) {
        // The choice to wear nothing has nothing to draw.
        if (item.is_empty_choice())
            continue;
        EXPECT_TRUE(plate_icon(item.id)) << item.id;
        // Builds the look from JSON that maps the category's number, as text, to the item. One
        // visible trace is enough, since a title has no frame and a frame has no glow of its own
        // to show.
        const PlateLook look(plate_items(Json{{std::to_string(int(item.category)), item.id}}));
        EXPECT_TRUE(look.frame_style || look.badge || look.signature || !look.title.empty() || look.glow.a > 0)
            << item.id;
    }
    EXPECT_FALSE(PlateLook({"id_frame_of_tomorrow"}).frame_style) << "the item may come from a newer version";
}
