/*
 * Adds scenes under "scenes/test/places/" that build other scenes by their path, after making sure
 * that the services they look for exist. One Rooms node provides all five services with fixed
 * answers, and makes a Badge or a Microphone when asked for one. It is added to the root when the
 * first of these scenes is built.
 */
#include "tools/gallery/places/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/hud/seats/voice_controls.h"
#include "game/menus/online/mode_select_online.h"
#include "game/menus/online/player_account.h"
#include "game/menus/online/special_matches.h"
#include "game/nameplate/player_tag_data.h"
#include "game/navigation/doors.h"
#include "game/online/match_energy.h"
#include "game/theme/tokens.h"
#include "game/widgets/kit/icon_button.h"

namespace {

class Badge final : public VoiceBadge {
public:
    // A negative seat hides the badge.
    void show_seat(int seat) override { set_visible(seat >= 0); }

private:
    // Measured from the right edge, so the disc follows the badge's width: at a width of 40, its x
    // is 33.7.
    void draw(Canvas& canvas) override { canvas.disc({size().x - 6.3f, 2.7f}, 9, {0.13f, 0.77f, 0.37f}); }
};

class Microphone final : public MicrophoneButton {
public:
    Microphone()
    {
        set_minimum_size(Vec2(IconButton::TOUCH));
        add<IconButton>("mic").place(anchors::FULL);
    }
    bool is_in_use() const override { return false; }
};

// Offers itself under five interfaces, so one node in the tree is enough for all of them.
class Rooms final : public Node,
                    public VoiceControls,
                    public PlateLooks,
                    public PlayerAccount,
                    public StakeTables,
                    public MatchEnergy {
private:
    void enter() override
    {
        tree().provide_service<VoiceControls>(*this);
        tree().provide_service<PlateLooks>(*this);
        tree().provide_service<PlayerAccount>(*this);
        tree().provide_service<StakeTables>(*this);
        tree().provide_service<MatchEnergy>(*this);
    }
    std::unique_ptr<VoiceBadge> make_badge() override { return std::make_unique<Badge>(); }
    std::unique_ptr<MicrophoneButton> make_microphone(bool) override { return std::make_unique<Microphone>(); }
    PlateLook look_of(int seat) override
    {
        // Indexed by seat without a check, so seat must be from 0 to 3.
        static constexpr const char* RARITIES[] = {"rarity_mythic", "rarity_common", "rarity_rare", "rarity_epic"};
        const Color color = Tokens::color(RARITIES[seat]);
        // Seats 0 and 2 have a title, while 1 and 3 have none, so a scene with four players shows
        // plates of both kinds.
        PlateLook look{.title = seat % 2 == 0 ? "Reine des doubles" : ""};
        look.frame = StyleBox::flat(color.with_alpha(0.1f), 12);
        // Seat 0 gets a border of 3, the others get 2.
        look.frame->border = Sides::all(seat == 0 ? 3 : 2);
        look.frame->border_color = color;
        look.frame->margin = Sides::all(8);
        return look;
    }
    Task<std::string> ask_for_name() override { co_return "Zoé"; }
    Task<bool> sign_out() override { co_return false; }
    Task<std::string> choose_table(int) override { co_return ""; }
    // Together with the 700 seconds below, this shows a player who must wait 11 minutes and 40
    // seconds before the next match.
    bool has_energy_for_match() const override { return false; }
    int seconds_until_next_energy() const override { return 700; }
    bool consume_for_match(const std::string&) override { return false; }
};

}

void open_gallery_places(Tree& tree)
{
    // The pairs hold std::string, so that name can be joined to the prefix and the handler can
    // keep its own copy of path after the loop.
    for (const auto& [name, path] :
        std::initializer_list<std::pair<std::string, std::string>>{{"online", std::string(ModeSelectOnline::SCENE)},
            {"lobby", "scenes/test/lobby_3"}, {"intro", "scenes/test/intro_hero_4"}, {"match", "scenes/main"},
            {"victory", "scenes/test/victory_places"}})
        scenes::add("scenes/test/places/" + name, [&tree, path] {
            // Tested on each build, so opening a second scene doesn't add another Rooms. The
            // services must be there before scenes::build() makes the screen that looks for them.
            if (!find_service<PlateLooks>())
                tree.root().add<Rooms>();
            // Gives the account door an empty screen to lead to, unless a real one is registered.
            if (!scenes::exists(AccountDoor::SCENE))
                scenes::add<Control>(AccountDoor::SCENE);
            return scenes::build(path);
        });
}
