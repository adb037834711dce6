/*
 * Registers scenes that wrap existing ones and first fill in what those need to run alone. Each
 * builder runs when its scene is asked for: it adds the sample services if no StakeTables is
 * found, registers an empty account screen if there is none, and then builds the wrapped scene.
 */
#include "tools/gallery/workshop/places/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/online/match_energy.h"
#include "game/home/menus/online/mode_select_online.h"
#include "game/home/menus/online/player_account.h"
#include "game/home/menus/online/special_matches.h"
#include "game/interface/navigation/doors.h"
#include "game/table/nameplate/player_tag_data.h"

namespace {

class ExampleServices final : public Node,
                              public PlateLooks,
                              public PlayerAccount,
                              public StakeTables,
                              public MatchEnergy {
private:
    void enter() override
    {
        // One node answers for all four interfaces, so finding StakeTables later is enough to know
        // whether it has been added.
        tree().provide_service<PlateLooks>(*this);
        tree().provide_service<PlayerAccount>(*this);
        tree().provide_service<StakeTables>(*this);
        tree().provide_service<MatchEnergy>(*this);
    }
    PlateItems items_of(int seat) const override
    {
        // There is a row for each of four seats and no range check, so `seat` must be 0 to 3.
        static const PlateItems ITEMS[] = {
            {"id_frame_cuivres", "id_badge_des", "id_title_paire", "id_effect_lampe", "id_signature_fanfare"},
            {"id_frame_vannerie", "id_badge_the", "", "", ""},
            {"id_frame_ferblanc", "", "id_title_tortue", "id_effect_aurore", "id_signature_course"},
            {"", "id_badge_lievre", "id_title_lievre", "", ""}};
        return ITEMS[seat];
    }
    PlateItems my_items() const override { return items_of(0); }
    Task<std::string> ask_for_name() override { co_return "Zoé"; }
    Task<bool> sign_out() override { co_return false; }
    Task<std::string> choose_table(int) override { co_return ""; }
    bool has_energy_for_match() const override { return false; }
    // A constant 700 s, or 11 min 40 s, so a countdown that asks again doesn't advance.
    int seconds_until_next_energy() const override { return 700; }
    bool consume_for_match(const std::string&) override { return false; }
};

}

void open_gallery_places(Tree& tree)
{
    for (const auto& [name, path] :
        std::initializer_list<std::pair<std::string, std::string>>{{"online", std::string(ModeSelectOnline::SCENE)},
            {"lobby", "scenes/test/lobby_3"}, {"intro", "scenes/test/intro_hero_4"}, {"match", "scenes/main"},
            {"victory", "scenes/test/victory_places"}})
        scenes::add("scenes/test/places/" + name, [&tree, path] {
            // The services go on the root, not in the scene, so a second place reuses them. A
            // StakeTables from elsewhere keeps all four samples out.
            if (!find_service<StakeTables>())
                tree.root().add<ExampleServices>();
            if (!scenes::exists(AccountDoor::SCENE))
                scenes::add<Control>(AccountDoor::SCENE);
            return scenes::build(path);
        });
}
