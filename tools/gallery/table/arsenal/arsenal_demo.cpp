/*
 * Starts a match with items and, when a picture is asked for, drives it from the command line.
 * _start writes the GameSetup before it creates the match scene, and adds an ArsenalShooter at the
 * root if `--shot=` names a file. That node waits, fills the bag of seat 0, runs the step named by
 * `--show=`, takes the picture and ends the program. Some steps call the targeting or the
 * TurnManager directly; those with a Hand imitate the pointer, so that the interface itself has to
 * react.
 */
#include "engine/scene/timer.h"
#include "game/ludo/match/dice_system.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/arsenal/hud/arsenal_hud.h"
#include "game/table/board/match_scene.h"
#include "game/table/hud/player_hud.h"
#include "tools/gallery/table/arsenal/open.h"
#include "tools/gallery/workshop/errands/errand.h"
#include "tools/gallery/workshop/errands/hand.h"

namespace {

/// Carries out one step in the running match, saves a picture and ends the program.
class ArsenalShooter final : public Node {
public:
    // The match opens at its own pace here, without its intro being skipped, so the steps have to
    // wait until the interface and the first turn are there.
    static constexpr double SHOT_DELAY_SECONDS = 16;

private:
    using Step = Task<> (ArsenalShooter::*)();

    void ready() override { _shoot(); }
    Task<> _shoot();
    void _fill_bag(ArsenalSession& session);

    // The steps, named as in "--show="
    Task<> _open_sheet();
    Task<> _aim();
    Task<> _hover();
    Task<> _tap();
    Task<> _drag();
    Task<> _use_turbo();
    Task<> _roll();
    Task<> _drag_turbo();
    Task<> _get_stuck();
    Task<> _lay_mine();
    Task<> _shield();

    // Looks the node up at each call and doesn't check it, so the steps may use it only while the
    // match's interface exists.
    ArsenalHud& _hud() const { return *tree().root().find<ArsenalHud>("ArsenalHud"); }
    PlayerHUD& _player_hud() const { return *tree().root().find<PlayerHUD>("PlayerHUD"); }
    Vec2 _card(int slot) const { return _hud().bag().card(slot)->center(); }
    int _first_target() const;
    int _hot_or_first_target() const;
    void _roll_pair(int a, int b);
    /// Checks the condition every 0.05 seconds, at most `most` times. Returns how often it was false.
    Task<int> _wait_until(std::function<bool()> is_so, int most);

    // Fetched when the node is created, which _start does before it creates the match scene; the
    // service has to exist by then.
    TurnManager& _turns = service<TurnManager>();
};

}

static std::string _dice(const TurnManager& turns)
{
    std::vector<int> values;
    for (const Die& die : DicePool(turns.dice_pool()))
        values.push_back(die.value);
    return fmt::format("[{}]", fmt::join(values, ", "));
}

static std::string _rect(const Rect& rect)
{
    return fmt::format("({:.0f}, {:.0f}, {:.0f}, {:.0f})", rect.position.x, rect.position.y, rect.size.x, rect.size.y);
}

static std::string _outcome(const ItemResult& result)
{
    return result.ok ? "ok" : result.reason;
}

void ArsenalShooter::_fill_bag(ArsenalSession& session)
{
    // Without `--give=`, the bag stays as the match filled it.
    const auto items = errand::list("--give=");
    if (items.empty())
        return;
    // Slots beyond the list are emptied and items beyond the last slot are ignored: "mine,turbo"
    // fills two slots and clears the rest.
    for (int slot = 0; slot < session.inventory.slot_count(); slot++)
        session.inventory.replace(
            0, slot, slot < int(items.size()) ? item_named(items[std::size_t(slot)]) : ItemId::NONE);
    // The inventory was changed directly, so this signal tells the interface to read it again.
    service<GameEvents>().freestyle_state_changed.emit();
}

Task<> ArsenalShooter::_shoot()
{
    // Several names can share a step, which then reads `--show=` itself to tell them apart.
    static const std::pair<std::string_view, Step> STEPS[] = {{"sheet", &ArsenalShooter::_open_sheet},
        {"target", &ArsenalShooter::_aim}, {"hot", &ArsenalShooter::_aim}, {"hover", &ArsenalShooter::_hover},
        {"tap", &ArsenalShooter::_tap}, {"realdrag", &ArsenalShooter::_drag}, {"apiturbo", &ArsenalShooter::_use_turbo},
        {"roll", &ArsenalShooter::_roll}, {"realturbo", &ArsenalShooter::_drag_turbo},
        {"stuck", &ArsenalShooter::_get_stuck}, {"stuckpass", &ArsenalShooter::_get_stuck},
        {"stuckturbo", &ArsenalShooter::_get_stuck}, {"mine", &ArsenalShooter::_lay_mine},
        {"shield", &ArsenalShooter::_shield}};

    co_await seconds(SHOT_DELAY_SECONDS);
    // Also null if the match has no arsenal at all. Then no step runs, but the picture is still
    // taken.
    if (auto* session = dynamic_cast<ArsenalSession*>(_turns.arsenal())) {
        _fill_bag(*session);
        // Gives the interface time to show the new bag before a step asks for the place of a card.
        co_await frames(2);
        // A name that isn't in the table runs no step, so the picture shows the match with its
        // bag.
        for (const auto& [name, step] : STEPS)
            if (name == errand::text("--show="))
                co_await (this->*step)();
    } else
        fmt::print("Pas de session Arsenal.\n");
    // Lets movements that the step has started play on before the picture.
    co_await seconds(0.9);
    const std::string file = errand::text("--shot=");
    const bool is_taken = errand::take_picture(file);
    if (is_taken)
        fmt::print("Capture enregistrée : {}\n", file);
    // The exit status tells a calling script whether the picture was saved.
    errand::end(is_taken ? 0 : 1);
}

Task<int> ArsenalShooter::_wait_until(std::function<bool()> is_so, int most)
{
    int looks = 0;
    // A result equal to `most` means that the time ran out: 160 looks take about 8 seconds. After
    // the last pause the condition isn't checked again.
    for (; looks < most && !is_so(); looks++)
        co_await seconds(0.05);
    co_return looks;
}

int ArsenalShooter::_first_target() const
{
    const auto targets = _turns.freestyle_targets(0);
    // -1 stands for no target; callers pass it on unchecked.
    return targets.empty() ? -1 : targets.front();
}

int ArsenalShooter::_hot_or_first_target() const
{
    const auto hot = _turns.freestyle_hot_cells(0);
    return hot.empty() ? _first_target() : hot.front();
}

void ArsenalShooter::_roll_pair(int a, int b)
{
    // The pair has to be forced before the roll is requested. Without a dice system, the request
    // goes out with nothing forced.
    if (auto* dice = _turns.dice_system())
        dice->set_forced_pair(a, b);
    _turns.request_roll();
}

// ---------------------------------------------------------------------------------------------------------------------
// The steps

Task<> ArsenalShooter::_open_sheet()
{
    _hud().open_sheet(0, 0);
    co_return;
}

Task<> ArsenalShooter::_aim()
{
    constexpr int USUAL = 10;
    _hud().targeting().begin_targeting(0, ItemTargeting::DRAG);
    // One frame between the start of the targeting and the question for its targets, here as in
    // the next two steps.
    co_await next_frame();
    const auto targets = _turns.freestyle_targets(0);
    // Prefers one fixed cell, so that pictures from different runs can be compared, and takes the
    // first target if that cell isn't allowed.
    int target = std::ranges::find(targets, USUAL) != targets.end() ? USUAL : _first_target();
    if (errand::text("--show=") == "hot")
        target = _hot_or_first_target();
    _hud().targeting().drag_to(_hud().overlay().target_center(target));
}

Task<> ArsenalShooter::_hover()
{
    _hud().targeting().begin_targeting(0, ItemTargeting::DRAG);
    co_await next_frame();
    // A place relative to the size of the interface, whatever the targets are.
    _hud().targeting().drag_to(_hud().size() * Vec2(0.62f, 0.35f));
}

Task<> ArsenalShooter::_tap()
{
    _hud().targeting().begin_targeting(0, ItemTargeting::TAP);
    co_await next_frame();
    _hud().targeting().touch(_hud().overlay().target_center(_first_target()));
}

Task<> ArsenalShooter::_drag()
{
    const Hand hand{tree()};
    const Vec2 card = _card(0);
    // Chosen before the card is picked up, so the drag can't influence the choice.
    const int target = _hot_or_first_target();
    // Lifts the card 160 upwards in 8 steps first, so that the drag is under way before the
    // pointer jumps to the target.
    co_await carry(hand, card, card - Vec2(0, 160), 8);
    const Vec2 place = _hud().overlay().target_center(target);
    hand.move(place);
    co_await next_frame();
    fmt::print("Vrai glisser : mode={} cible aimantée={} attendue={}\n", int(_hud().targeting().mode()),
        _hud().overlay().snapped(), _first_target());
    hand.release(place);
    co_await next_frame();
    // _shoot has checked the type already; this cast would throw otherwise. The first slot then
    // shows whether the item was used up.
    auto& session = dynamic_cast<ArsenalSession&>(*_turns.arsenal());
    fmt::print("Vrai glisser : après lâcher, sac={} mode={}\n", name_of(session.inventory.item_at(0, 0)),
        int(_hud().targeting().mode()));
}

Task<> ArsenalShooter::_use_turbo()
{
    _roll_pair(2, 6);
    // An empty answer means that the item can be used; otherwise it is the reason against it. If
    // the 8 seconds pass in vain, the activation below still runs and its refusal is printed.
    co_await _wait_until([this] { return _turns.freestyle_check_activation(0).empty(); }, 160);
    const ItemResult result = _turns.freestyle_activate(0);
    fmt::print("Turbo direct : {} dés={}\n", _outcome(result), _dice(_turns));
    co_await seconds(1);
}

Task<> ArsenalShooter::_roll()
{
    _turns.request_roll();
    co_await seconds(3);
    fmt::print("Lancer simple : joueur actif={}\n", _turns.active_player());
}

Task<> ArsenalShooter::_drag_turbo()
{
    _roll_pair(2, 6);
    // Waits for the selection first, so that the second wait measures just how much later the item
    // becomes usable: 7 looks are printed as 0.35 s.
    co_await _wait_until([this] { return _turns.state() == TurnState::WAITING_FOR_SELECTION; }, 200);
    const int looks = co_await _wait_until([this] { return _turns.freestyle_check_activation(0).empty(); }, 120);
    fmt::print("Vrai Turbo : activable après {:.2f} s\n", looks * 0.05);
    const std::string before = _dice(_turns);
    const Rect tray = _player_hud().dice_tray_global_rect();
    const Hand hand{tree()};
    co_await carry(hand, _card(0), tray.center(), 6);
    // Printed while the card is still held over the dice, to show what the interface makes of it
    // before the release.
    fmt::print("Vrai Turbo : activable=«{}» mode={} survol={} plateau={} état={}\n",
        _turns.freestyle_check_activation(0), int(_hud().targeting().mode()), tray.contains(tree().input().pointer()),
        _rect(tray), int(_turns.state()));
    hand.release(tray.center());
    co_await next_frame();
    auto& session = dynamic_cast<ArsenalSession&>(*_turns.arsenal());
    fmt::print("Vrai Turbo : {} -> {} sac={}\n", before, _dice(_turns), name_of(session.inventory.item_at(0, 0)));
    co_await seconds(1);
}

Task<> ArsenalShooter::_get_stuck()
{
    _roll_pair(2, 3);
    // Waits at most 10 seconds for the turn to be held. If that doesn't happen, the step goes on,
    // and the line below prints the state as it is.
    co_await _wait_until([this] { return _turns.is_freestyle_stuck(); }, 200);
    co_await seconds(1.2);
    const PassButton& pass = _hud().pass_button();
    const Rect tray = _player_hud().dice_tray_global_rect();
    const auto rescue = _turns.freestyle_rescue_slots();
    fmt::print("Tour retenu : {} secours=[{}] « Passer » dans la console={} à {} dés={}\n", _turns.is_freestyle_stuck(),
        fmt::join(rescue, ", "), pass.is_shown(), _rect(pass.interface_rect()), _rect(tray));
    const Hand hand{tree()};
    const std::string step = errand::text("--show=");
    // A plain "stuck" takes neither of the two branches, so its picture shows the held turn
    // itself.
    if (step == "stuckpass") {
        hand.press(pass.center());
        // Press and release fall into different frames, so that the button sees them one after the
        // other.
        co_await next_frame();
        hand.release(pass.center());
        co_await seconds(1);
        fmt::print(
            "Clic sur « Passer » : joueur actif={} « Passer » visible={}\n", _turns.active_player(), pass.is_shown());
    }
    // Without a rescuing item there is no first slot to read, so nothing is dragged.
    if (step == "stuckturbo" && !rescue.empty()) {
        co_await carry(hand, _card(rescue.front()), tray.center(), 6);
        hand.release(tray.center());
        co_await seconds(1);
        fmt::print("Turbo glissé sur les dés : {} bloqué={} « Passer » visible={}\n", _dice(_turns),
            _turns.is_freestyle_stuck(), pass.is_shown());
    }
}

Task<> ArsenalShooter::_lay_mine()
{
    // Uses whatever is in slot 0, on target 10, without any gesture. So `--give=` has to begin
    // with the mine.
    fmt::print("Pose de la mine : {}\n", _outcome(_turns.freestyle_activate(0, 10)));
    co_return;
}

Task<> ArsenalShooter::_shield()
{
    // As with the mine, slot 0 has to hold the right item; the target is 0.
    fmt::print("Pose du bouclier : {}\n", _outcome(_turns.freestyle_activate(0, 0)));
    co_return;
}

// ---------------------------------------------------------------------------------------------------------------------

static std::unique_ptr<Node> _start(Tree& tree)
{
    auto& setup = service<GameSetup>();
    const bool has_computers = errand::has("--vs-ai");
    // Numbers outside the range are moved to its edge: 1 becomes 2, and 7 becomes 4.
    setup.player_count = std::clamp(int(errand::number("--players=", 4)), 2, 4);
    setup.freestyle_variant = FreestyleVariant::ARSENAL;
    setup.mode = has_computers ? GameSetup::VS_COMPUTER : GameSetup::LOCAL;
    setup.player_types.fill(has_computers ? GameSetup::AI : GameSetup::HUMAN);
    // Has to follow the fill, which would make seat 0 a computer too.
    setup.player_types[0] = GameSetup::HUMAN;
    setup.ai_difficulties.fill(AiDifficulty::HEURISTIC);
    // Without `--shot=` the match simply runs and can be played by hand; the other options for
    // steps and items then have no effect.
    if (!errand::text("--shot=").empty())
        tree.root().add<ArsenalShooter>();
    return std::make_unique<MatchScene>();
}

void add_arsenal_demo(Tree& tree)
{
    errand::add("scenes/debug/arsenal_demo", "--players=4 --vs-ai --give=mine,turbo --show=STEP --shot=FILE.png",
        "starts a match with items; with --shot, carries out the step, saves a picture and exits. Steps: sheet, "
        "target, hot, hover, tap, realdrag, apiturbo, roll, realturbo, stuck, stuckpass, stuckturbo, mine, shield",
        [&tree] { return _start(tree); });
}
