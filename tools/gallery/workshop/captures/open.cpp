/*
 * Registers errands that photograph parts of the game and then end the program, with 0 if the
 * pictures were saved and 1 if not. Opening an errand's scene puts a Photographer on the tree's
 * root, which sets the clocks and then runs the one coroutine it was given. Most of these
 * coroutines show a scene, wait for a fixed moment and leave the rest to _finish(). The energy
 * errand takes several pictures in one run and ends the program itself.
 */
#include "tools/gallery/workshop/captures/open.h"
#include "engine/images/codec.h"
#include "engine/platform/scripted_device.h"
#include "engine/scene/tree.h"
#include "engine/ui/control.h"
#include "engine/ui/interface.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/energy_chip.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/belongings/economy/energy_panel.h"
#include "game/connections/online/session/inside_network.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/settings/settings_manager.h"
#include "game/prizes/events/event_definition.h"
#include "game/prizes/pass/hex_tier_badge.h"
#include "game/prizes/tournaments/tournament_share_card.h"
#include "game/shared/goods/pass_tier_definition.h"
#include "game/table/tutorial/guided_tutorial_flow.h"
#include "tools/gallery/workshop/debug/debug_balances.h"
#include "tools/gallery/workshop/errands/errand.h"

namespace {

/// Opens a scene, waits for the right moment, saves a picture of the window and ends the program.
class Photographer final : public Node {
public:
    using Work = Task<> (Photographer::*)();
    // The clocks are set here and not in ready(), so that they are right before the first scene is
    // requested.
    explicit Photographer(Work work) : _work(work) { _set_clocks(); }

    Task<> arsenal_hud();
    Task<> arsenal_crates();
    Task<> arsenal_devices();
    Task<> arsenal_marks();
    Task<> energy();
    Task<> pass_chain();
    Task<> share_card();

private:
    /// Sets all clocks to the same day in every run.
    static void _set_clocks();
    void ready() override { _start(); }
    Task<> _start();
    /// Gives the screen the size and density of a phone. A real window keeps its size.
    static void _hold_phone(Vec2 pixels);
    void _show(const std::string& scene) { tree().change_scene(scene); }
    // The name is only used if the errand was started without "out=".
    void _finish(const std::string& usual_name);
    void _finish(const std::string& usual_name, const Image& picture);
    // Takes one picture of a series and leaves it to energy() to end the program. The texts are
    // passed by value because the coroutine still needs them after its waits.
    Task<> _shoot_energy(std::string scene, Vec2 phone, std::string name, bool has_panel);

    const Work _work;
    std::vector<std::filesystem::path> _written;
    bool _has_failed = false;
};

}

void Photographer::_set_clocks()
{
    constexpr std::int64_t FRIDAY = 1'800'000'000; // 15 January 2027, 8:00 UTC
    // The back end inside the program has a clock of its own. Both must show the same time, or the
    // game would judge the back end's dates by another day.
    std::vector<Clock*> clocks{&Tree::current().clock()};
    if (auto* inside = find_service<InsideNetwork>())
        clocks.push_back(&inside->back_end().clock);
    for (Clock* clock : clocks) {
        // Without a fixed zone, the hours shown would depend on where the program runs.
        clock->set_zone_minutes(0);
        clock->set_unix_milliseconds(FRIDAY * 1000);
    }
}

/// Waits for the next frame, as the requested scene is still being built.
Task<> Photographer::_start()
{
    co_await next_frame();
    co_await (this->*_work)();
}

void Photographer::_hold_phone(Vec2 pixels)
{
    constexpr float WIDTH_DP = 360, DP_PER_INCH = 160;
    auto* device = dynamic_cast<ScriptedDevice*>(&service<Device>());
    if (!device)
        return;
    device->script().is_phone = true;
    // The shorter side always counts as 360 dp: 1080 x 2340 pixels give 160 * 1080 / 360 = 480
    // dots per inch, and so do 2400 x 1080 pixels, so turning the phone keeps the density.
    device->script().dots_per_inch = DP_PER_INCH * std::min(pixels.x, pixels.y) / WIDTH_DP;
    device->resize(pixels);
}

void Photographer::_finish(const std::string& usual_name, const Image& picture)
{
    // A relative name is resolved against the working folder, so that the printed line tells
    // exactly where the picture is.
    const auto file = std::filesystem::absolute(errand::text("out=", usual_name));
    // An empty picture isn't written at all and counts as a failure, just like a file that can't
    // be saved.
    const bool is_written = !picture.is_empty() && save_image(picture, file);
    fmt::print("capture -> {} ({}) {}x{}\n", file.string(), is_written ? 0 : 1, picture.width, picture.height);
    errand::end(is_written ? 0 : 1);
}

void Photographer::_finish(const std::string& usual_name)
{
    _finish(usual_name, service<Interface>().take_picture());
}

// ---------------------------------------------------------------------------------------------------------------------
// The arsenal

Task<> Photographer::arsenal_hud()
{
    // Links the value of "scene=" to the end of a scene's name and the seconds to wait: "gel"
    // opens "scenes/test/arsenal_hud_choose_freeze" and takes the picture after 5 seconds.
    static const std::map<std::string, std::pair<const char*, double>> MOMENTS{{"cards", {"cards", 0.6}},
        {"sheet", {"explain", 4}}, {"ressort", {"choose_spring", 5}}, {"gel", {"choose_freeze", 5}},
        {"portal1", {"aim_portals", 4}}, {"portal2", {"choose_portals", 6}}, {"choice", {"portal", 7}},
        {"feed", {"feed", 4.5}}};
    const auto found = MOMENTS.find(errand::text("scene=", "cards"));
    // Without the option, "cards" is used; an unknown value falls back to the scene "one" after 4
    // seconds. That 4.0 must be a double, as both branches need the same pair type.
    const auto [scene, moment] = found == MOMENTS.end() ? std::pair("one", 4.0) : found->second;
    _hold_phone({1080, 2340});
    // Motion and the tutorial are settled before the scene opens, as both could change what the
    // picture shows.
    service<SettingsManager>().reduce_motion_enabled = true;
    service<GuidedTutorialFlow>().debug_complete_for_tests();
    _show(std::string("scenes/test/arsenal_hud_") + scene);
    co_await seconds(moment);
    _finish("arsenal2_hud.png");
}

Task<> Photographer::arsenal_crates()
{
    _show("scenes/test/arsenal_crates");
    co_await frames(40);
    _finish("arsenal_crates.png");
}

/// Devices and mines at work are shown in a match.
Task<> Photographer::arsenal_devices()
{
    const bool is_at_work = errand::has("fx=1");
    std::string scene = is_at_work ? "scenes/test/arsenal_tremplin" : "scenes/test/arsenal_devices";
    // "far=1" only counts while the devices are at rest, but "top=1" counts in both cases.
    // Together, without "fx=1", they give "scenes/test/arsenal_devices_far_top".
    if (errand::has("far=1") && !is_at_work)
        scene += "_far";
    if (errand::has("top=1"))
        scene += "_top";
    _show(scene);
    // 40.0 / 60 is the time of 40 frames at 60 frames per second, about 0.67 seconds. With whole
    // numbers the division would give 0.
    co_await seconds(is_at_work ? 3.6 : 40.0 / 60);
    _finish("arsenal_devices.png");
}

// Works like arsenal_devices() but has no far view: "fx=1" chooses the mine instead of the marks,
// and "top=1" adds "_top" to either.
Task<> Photographer::arsenal_marks()
{
    const bool is_at_work = errand::has("fx=1");
    _show(std::string(is_at_work ? "scenes/test/arsenal_mine" : "scenes/test/arsenal_marks")
        + (errand::has("top=1") ? "_top" : ""));
    co_await seconds(is_at_work ? 3.6 : 40.0 / 60);
    _finish("arsenal_lot_c.png");
}

// ---------------------------------------------------------------------------------------------------------------------
// Energy, the pass, tournaments

Task<> Photographer::_shoot_energy(std::string scene, Vec2 phone, std::string name, bool has_panel)
{
    // The size is set before the scene is requested, so the scene is built for the phone it will
    // be shown on.
    _hold_phone(phone);
    _show(scene);
    co_await frames(50);
    const auto chips = tree().current_scene()->all<EnergyChip>();
    // The panel opens through the chip, as it does for a player. If the scene has no chip, the
    // picture is still taken, without the panel.
    if (has_panel && !chips.empty()) {
        chips.front()->press();
        co_await frames(40);
    }
    const auto file = std::filesystem::absolute("_phase3_caps") / (name + ".png");
    // The flag keeps a failure from an earlier picture, and the picture is taken in any case
    // because |= doesn't skip its right side.
    _has_failed |= !errand::take_picture(file);
    _written.push_back(file);
    // Panels are searched from the root, as one may sit outside the current scene. The frame after
    // this lets them go before the next picture.
    for (EnergyPanel* panel : tree().root().all<EnergyPanel>())
        panel->queue_free();
    co_await next_frame();
}

Task<> Photographer::energy()
{
    constexpr Vec2 PORTRAIT{1080, 2400}, LANDSCAPE{2400, 1080};
    const std::string home(NavStack::MAIN_MENU_SCENE), online = "scenes/ui/mode_select/mode_select_online";
    // The first six pictures show an energy of 2. The seventh needs full energy, so the amount
    // changes only just before it.
    debug_set_energy(2);
    co_await _shoot_energy(home, PORTRAIT, "01_hub_portrait", false);
    co_await _shoot_energy(home, LANDSCAPE, "02_hub_landscape", false);
    co_await _shoot_energy(online, PORTRAIT, "03_online_portrait", false);
    co_await _shoot_energy(online, LANDSCAPE, "04_online_landscape", false);
    co_await _shoot_energy(home, PORTRAIT, "05_panel_portrait", true);
    co_await _shoot_energy(home, LANDSCAPE, "06_panel_landscape", true);
    debug_set_energy(service<EnergyManager>().get_max_energy());
    co_await _shoot_energy(home, PORTRAIT, "07_panel_full_portrait", true);
    // By now each call above has added a file, so the list isn't empty. All files are in the same
    // folder.
    fmt::print("\nCaptures écrites dans: {}\n", _written.front().parent_path().string());
    for (const auto& file : _written)
        fmt::print("  {}\n", file.string());
    // The flag turns into the exit code: a single failed picture makes the whole run end with 1,
    // though the others are still taken.
    errand::end(_has_failed);
}

/// The badge is on the home screen. The amount of experience determines what it shows.
Task<> Photographer::pass_chain()
{
    _show(std::string(NavStack::MAIN_MENU_SCENE));
    const auto& tiers = PassTierCatalog::shared();
    // Stays null if the catalog has no such tier. Then the experience isn't touched and the badge
    // shows what the player already has.
    const auto* tier = tiers.find(int(errand::number("tier=", -1)));
    // Sets the total and doesn't add to it. The cast drops the fraction that the progress below
    // can leave.
    const auto set_xp = [](double xp) {
        return service<EconomyManager>().call_server_async(
            "rpc_economy_debug", {{"currency", "xp"}, {"set", std::int64_t(xp)}});
    };
    const double scroll = std::clamp(errand::number("scroll="), 0.0, 1.0);
    // Starts one point below the tier, so that the step up to it further down makes the badge
    // unroll.
    if (tier && scroll > 0)
        co_await set_xp(tier->xp_required - 1);
    else if (tier) {
        const auto* next = tiers.next_at(tier->xp_required);
        // If a tier needs 1000 and the next one 1500, a progress of 0.6 gives 1300. The cap at
        // 0.99 keeps the amount below the next tier, here at 1495. After the last tier there is
        // nothing to add, so the amount stays at the tier itself.
        const double xp_to_next = next ? next->xp_required - tier->xp_required : 0;
        co_await set_xp(tier->xp_required + xp_to_next * std::clamp(errand::number("progress=", 0.6), 0.0, 0.99));
    }
    // The wait is at least one frame, even if the option is 0 or negative.
    co_await frames(std::max(int(errand::number("frames=", 240)), 1));
    if (tier && scroll > 0) { // shows the badge while it unrolls
        co_await set_xp(tier->xp_required);
        // The larger "scroll" is, the earlier the picture: 0.25 waits for three quarters of the
        // unrolling, and 1 doesn't wait at all.
        co_await seconds((1 - scroll) * HexTierBadge::UNROLL_TIME);
    }
    _finish("pass_chain.png");
}

Task<> Photographer::share_card()
{
    constexpr std::int64_t BEGINNING = 1'796'493'600; // 5 December 2026, 18:00 UTC
    constexpr std::int64_t TWO_DAYS = 2 * 86'400;
    EventDefinition event;
    event.id = "capture";
    event.display_name = errand::text("name=", "Coupe du quartier Bè");
    event.theme_color = Color::hex(errand::text("color=", "#ffc72b"));
    event.match_party_size = 4;
    // Events count in seconds, while the clocks are set in milliseconds. By the clocks' day in
    // January, this event has been over for weeks.
    event.starts_at = BEGINNING;
    event.ends_at = BEGINNING + TWO_DAYS;
    event.community = {{"visibility", "PRIVATE"}, {"invite_code", "MARE42"},
        {"organizer_name", errand::text("organizer=", "LeRoiDuDoubleSix_972")}, {"is_organizer", true}};
    const auto data = TournamentShareCard::data_from_event(event);
    auto& host = tree().root().add<Control>();
    // Without data the picture stays empty, so both kinds of failure end in the branch below. The
    // card is rendered under a control of its own, which is already part of the tree.
    const Image picture = data ? co_await TournamentShareCard::render_async(*data, &host) : Image();
    if (picture.is_empty()) {
        fmt::print(stderr, "rendu impossible\n");
        co_return errand::end(1);
    }
    _finish("share_card.png", picture);
}

// ---------------------------------------------------------------------------------------------------------------------

void open_gallery_captures(Tree& tree)
{
    // The tree is captured by reference and must outlive the errands; the choice of work is
    // copied, as it is needed only when the scene is opened.
    const auto add = [&tree](const char* name, const char* options, const char* description, Photographer::Work work) {
        errand::add(std::string("scenes/tools/") + name, options, description, [&tree, work] {
            tree.root().add<Photographer>(work);
            // Only a placeholder: the Photographer hangs on the root, so it stays when _show()
            // replaces this control.
            return std::make_unique<Control>();
        });
    };
    add("_capture_arsenal2_hud", "out=FILE.png scene=cards",
        "cards, sheet, ressort, gel, portal1, portal2, choice or feed", &Photographer::arsenal_hud);
    add("_capture_arsenal_crates", "out=FILE.png", "gifts on the ring", &Photographer::arsenal_crates);
    add("_capture_arsenal_devices", "out=FILE.png fx=1 top=1 far=1", "devices and mines on the ring",
        &Photographer::arsenal_devices);
    add("_capture_arsenal_lot_c", "out=FILE.png fx=1 top=1", "a mine, shields, a pawn that moves backwards",
        &Photographer::arsenal_marks);
    add("_capture_energy_phase3", "", "the energy on seven screens, saved to the folder _phase3_caps",
        &Photographer::energy);
    add("_capture_pass_chain", "out=FILE.png frames=240 tier=N progress=0.6 scroll=0", "the tier on the home screen",
        &Photographer::pass_chain);
    add("_capture_share_card", "out=FILE.png name=NAME organizer=NAME color=#ffc72b",
        "the card for sharing a tournament", &Photographer::share_card);
}
