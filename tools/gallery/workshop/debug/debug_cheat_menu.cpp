/*
 * Builds a small menu that changes balances, unlocks looks, controls the fortune wheel and opens
 * tool scenes. The constructor creates all rows and keeps pointers to the labels whose text
 * changes; ready() relies on these pointers when it connects the labels to the signals of the
 * managers. The buttons for balances don't write to the labels: they request a change, and the
 * manager's signal then brings the new number. Results of the wheel go to one shared status label
 * instead.
 */
#include "tools/gallery/workshop/debug/debug_cheat_menu.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/belongings/economy/economy_manager.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/belongings/economy/player_customization_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/prizes/wheel/fortune_wheel_manager.h"
#include "game/shared/goods/looks.h"
#include "game/shared/goods/worn.h"
#include "tools/gallery/workshop/debug/debug_balances.h"

// Amounts below 0 go through the same function as the others and take coins away.
static constexpr int QUICK_COIN_AMOUNTS[] = {-1000, -100, 100, 1000, 10000};
static constexpr int QUICK_GEM_AMOUNTS[] = {10, 100};
static constexpr int QUICK_XP_AMOUNTS[] = {10, 50};
static constexpr int SIMULATED_SPINS[] = {10'000, 100'000, 1'000'000};

/// The rarities that the next spin can be forced to.
static constexpr std::pair<const char*, const char*> WHEEL_FORCE[] = {{"Forcer : non", ""}, {"Commun", "COMMON"},
    {"Rare", "RARE"}, {"Super Rare", "SUPER_RARE"}, {"Épique", "EPIC"}, {"Légendaire", "LEGENDARY"},
    {"Jackpot", "JACKPOT"}};

static constexpr char THEME_PREVIEW_SCENE[] = "scenes/ui/theme_preview";
static constexpr char SCENARIO_SCENE[] = "scenes/scenario/scenario_setup";

DebugCheatMenu::DebugCheatMenu() : Layer(100)
{
    _screen.place(anchors::FULL);
    // This control covers the whole window, so it has to let the pointer through to the game
    // below.
    _screen.set_pointer_mode(PointerMode::IGNORE);
    // The panel's width is calculated from the window's, so it must be fitted again after each
    // change of size.
    _screen.resized.connect(this, &DebugCheatMenu::_fit);

    IconCatalog::decorate_button(_button, "", "build", 14);
    _button.set_tooltip("Debug économie (F9)");
    _button.set_grow(Grow::START, Grow::START);
    _button.place(anchors::BOTTOM_RIGHT, {-26, -26, -2, -2});
    _button.set_opacity(0.6f);
    // Keeps the focus on the screen below when the button is used. The buttons of the rows do the
    // same.
    _button.set_focus_mode(FocusMode::NONE);
    _button.pressed.connect(this, &DebugCheatMenu::toggle);

    auto& head = _rows.add<Row>(6);
    auto& title = head.add<Label>("Debug — Économie (build debug uniquement)");
    title.set_horizontal(Align::FILL, 1);
    title.override_theme("text", Color(1, 0.55f, 0.2f));
    head.add<IconButton>("close").pressed.connect(&_panel, [this] { _panel.hide(); });
    _add_balances();
    _add_identity();
    _add_amount();
    _add_wheel();
    _add_tools();
    _panel.hide();
    // Runs after all rows have been added, as it only reaches controls that already exist. The
    // texts are fixed and aren't meant to be looked up as translations.
    for (Control* control : _panel.all<Control>())
        control->set_translated(false);
}

// ---------------------------------------------------------------------------------------------------------------------
// Appearance

Flow& DebugCheatMenu::_add_row()
{
    return _rows.add<Flow>(Vec2(6));
}

Button& DebugCheatMenu::_add_button(Flow& row, std::string text, std::function<void()> action, std::string tooltip)
{
    auto& button = row.add<Button>(std::move(text));
    button.set_tooltip(std::move(tooltip));
    button.set_focus_mode(FocusMode::NONE);
    button.pressed.connect(this, std::move(action));
    return button;
}

Label& DebugCheatMenu::_add_value(Flow& row, std::string icon)
{
    // Rows that start with a text of their own, such as the one for the identity, pass no icon.
    if (!icon.empty())
        row.add<IconLabel>(std::move(icon));
    auto& value = row.add<Label>();
    // The minimum width keeps the buttons beside the value from moving whenever the number gets
    // longer or shorter.
    value.set_minimum_size({100, 0});
    return value;
}

void DebugCheatMenu::_add_balances()
{
    // Each button copies the function and the amount, which are gone once the rows are built. The
    // reply is ignored, as the labels follow the signals connected in ready().
    const auto add_amounts = [this](Flow& row, std::span<const int> amounts, Task<Json> (*add)(int)) {
        for (const int amount : amounts)
            _add_button(row, fmt::format("{}{}", amount >= 0 ? "+" : "", amount), [add, amount] { add(amount); });
    };
    auto& coins = _add_row();
    _coins = &_add_value(coins, "coin");
    add_amounts(coins, QUICK_COIN_AMOUNTS, debug_add_coins);
    auto& gems = _add_row();
    _gems = &_add_value(gems, "gem");
    add_amounts(gems, QUICK_GEM_AMOUNTS, debug_add_gems);
    auto& xp = _add_row();
    _xp = &_add_value(xp, "xp");
    add_amounts(xp, QUICK_XP_AMOUNTS, debug_add_xp);
    auto& energy = _add_row();
    _energy = &_add_value(energy, "energy");
    _add_button(energy, "Vide", [] { debug_set_energy(0); });
    // At 0 this asks for -1, which debug_set_energy() raises to 0 again.
    _add_button(energy, "-1", [] { debug_set_energy(service<EnergyManager>().get_energy() - 1); });
    _add_button(energy, "Plein", [] { debug_set_energy(service<EnergyManager>().get_max_energy()); });
}

void DebugCheatMenu::_add_identity()
{
    auto& row = _add_row();
    row.add<Label>("Identité :");
    _identity = &_add_value(row);
    _add_button(
        row, "Tout débloquer", [this] { _unlock_identity(true); },
        "Octroie tous les cadres / badges / titres / effets (n'équipe rien)");
    _add_button(row, "Réinit.", [this] { _unlock_identity(false); }, "Reverrouille tout — retour au tag par défaut");
}

void DebugCheatMenu::_add_amount()
{
    constexpr int MOST = 1'000'000;
    auto& row = _add_row();
    row.add<Label>("Pièces :");
    auto& amount = row.add<NumberField>(-MOST, MOST);
    amount.set_value(500);
    // The field is captured by reference, so the value is read when the button is pressed. This
    // works because the field and the button sit in the same row.
    _add_button(row, "Ajouter", [&amount] { debug_add_coins(amount.value()); });
    _add_button(row, "Définir", [&amount] { debug_set_coins(amount.value()); });
}

void DebugCheatMenu::_add_wheel()
{
    auto& wheel = _add_row();
    wheel.add<Label>("Roue :");
    _add_button(
        wheel, "+5 tours",
        [this] { _show_result(service<FortuneWheelManager>().debug_grant_spins_async(5), "+5 tours"); },
        "Crédite 5 tours d'événement (serveur debug requis)");
    _add_button(
        wheel, "Reset jour", [this] { _show_result(service<FortuneWheelManager>().debug_reset_async(), "Reset"); },
        "Rend le tour gratuit, le bonus Pass et le quota de vidéos ; remet le pity à 0");
    _forced = &wheel.add<DropDown>();
    // The entries keep the order of WHEEL_FORCE, so _force() can use the chosen index for the same
    // array.
    for (const auto& [label, key] : WHEEL_FORCE)
        _forced->add_item(label);
    _forced->choose_index(0);
    _forced->set_tooltip("Rareté imposée au PROCHAIN tour");
    // Connected last, so that the first choice above can't reach _force().
    _forced->changed.connect(this, &DebugCheatMenu::_force);

    auto& simulation = _add_row();
    simulation.add<Label>("Simuler :");
    // 10,000 becomes "10k" and 100,000 becomes "100k". A million has its own label, as the
    // division would give "1000k".
    for (const int spins : SIMULATED_SPINS)
        _add_button(
            simulation, spins < 1'000'000 ? fmt::format("{}k", spins / 1000) : "1M",
            [this, spins] { _simulate(spins); },
            fmt::format("Simule {} tours avec le VRAI tirage serveur (résultat dans la console)", spins));
    _status = &simulation.add<Label>();
    _status->set_minimum_size({120, 0});
}

void DebugCheatMenu::_add_tools()
{
    auto& row = _add_row();
    row.add<Label>("Outils :");
    _add_button(
        row, "Aperçu de thème", [this] { _open(THEME_PREVIEW_SCENE); },
        fmt::format("Ouvre {} (tokens + parc existant)", THEME_PREVIEW_SCENE));
    _add_button(
        row, "Scénario de plateau", [this] { _open(SCENARIO_SCENE); },
        fmt::format("Ouvre {} (position de départ arbitraire)", SCENARIO_SCENE));
}

/// The menu is small, as the screen below it matters more.
void DebugCheatMenu::_fit()
{
    constexpr float MARGIN = 16, WIDTH = 680, SCALE = 0.75f;
    // The panel is shrunk after its layout, so the free width is divided by the scale. A window
    // 400 wide leaves 368 between the margins, which gives a panel of about 491 that appears 368
    // wide. A window 1000 wide would allow about 1291, so the limit of 680 applies and the panel
    // appears 510 wide.
    const float width = std::min(WIDTH, (_screen.size().x - 2 * MARGIN) / SCALE);
    _panel.place(anchors::TOP_RIGHT, {-width - MARGIN, MARGIN, -MARGIN, MARGIN});
    // Scaling from the top right corner keeps that corner at its margin; another pivot would move
    // the panel away from the edge.
    _panel.set_pivot({1, 0});
    _panel.set_scale(SCALE);
}

// ---------------------------------------------------------------------------------------------------------------------
// Behaviour

void DebugCheatMenu::ready()
{
    const auto* device = find_service<Device>();
    _button.set_visible(device && device->facts().has_display); // hidden in pictures of other screens
    // Returns true only for the menu's own key, so that other input isn't reported as used.
    tree().input().listen(*this, Input::REST, [this](const InputEvent& event) {
        const bool is_meant = tree().input().starts(TOGGLE_ACTION, event);
        if (is_meant)
            toggle();
        return is_meant;
    });

    // Makes a function that writes a number to the given label. It serves both as a listener for a
    // signal and for the first value, as in write(_xp)(...).
    const auto write = [](Label* label) {
        return [label](std::int64_t value) { label->set_text(std::to_string(value)); };
    };
    auto& economy = service<EconomyManager>();
    const auto show_purse = [this, write](int coins, int gems) {
        write(_coins)(coins);
        write(_gems)(gems);
        // The owned looks are counted along with the purse, and this is the only place that
        // refreshes their label.
        _count_identity();
    };
    economy.balance_changed.connect(this, show_purse);
    // A signal only tells about later changes, so the current amounts are shown once by hand.
    // Experience and energy below are treated the same way.
    show_purse(economy.get_coins(), economy.get_gems());
    auto& pass = service<BattlePassManager>();
    pass.xp_changed.connect(this, write(_xp));
    write(_xp)(pass.get_current_xp());
    auto& energy = service<EnergyManager>();
    const auto show_energy = [this](int now, int most) { _energy->set_text(fmt::format("{} / {}", now, most)); };
    energy.energy_changed.connect(this, show_energy);
    show_energy(energy.get_energy(), energy.get_max_energy());
    auto& wheel = service<FortuneWheelManager>();
    // A forced rarity is meant for one spin only, so the list returns to its first entry and the
    // status is cleared once a spin is done.
    wheel.spin_resolved.connect(this, [this] {
        _forced->choose_index(0);
        _status->set_text("");
    });
    wheel.debug_simulation_progress.connect(this, [this](int done, int total) {
        // 2,500 of 10,000 spins give 25 %. A total of 0 is treated as 1, which avoids a division
        // by zero.
        _status->set_text(fmt::format("Simulation… {} %", 100 * std::int64_t(done) / std::max(total, 1)));
    });
}

void DebugCheatMenu::_count_identity()
{
    const auto& items = CustomizationCatalog::shared().all();
    const auto owned = std::ranges::count_if(
        items, [](const CosmeticItemDefinition& item) { return service<EconomyManager>().owns(item.id); });
    _identity->set_text(fmt::format("{} / {}", owned, items.size()));
}

Task<> DebugCheatMenu::_unlock_identity(bool unlocks)
{
    auto& looks = service<PlayerCustomizationManager>();
    // Before the looks are locked, those being worn are taken off, so that the player doesn't keep
    // wearing something no longer owned. Unlocking leaves what is worn as it is.
    for (const CosmeticItemDefinition& item : CustomizationCatalog::shared().all())
        if (!unlocks && looks.is_equipped(item.id))
            looks.equip(worn_place(item.id), "");
    co_await service<EconomyManager>().call_server_async(
        "rpc_economy_debug", {{"currency", "identity"}, {"add", int(unlocks)}});
}

// Waits for a call that the button has already made and shows its outcome. The text is taken by
// value, as the button's temporary string is gone before the reply arrives.
Task<> DebugCheatMenu::_show_result(Task<Json> call, std::string success)
{
    const Json reply = co_await call;
    // A reply that is neither a success nor has an error text shows as "?".
    _status->set_text(bool_in(reply, "ok") ? success : text_in(reply, "error", "?"));
}

Task<> DebugCheatMenu::_simulate(int spins)
{
    // Stays until the first progress signal, whose listener in ready() writes percentages to the
    // same label while this coroutine waits.
    _status->set_text("Simulation…");
    const Json reply = co_await service<FortuneWheelManager>().debug_simulate_async(spins);
    if (!bool_in(reply, "ok"))
        co_return _status->set_text(text_in(reply, "error", "?"));
    fmt::print("[Roue] {}\n", FortuneWheelManager::format_simulation_report(reply["report"]));
    _status->set_text("OK (console)");
}

void DebugCheatMenu::_force(int choice)
{
    // The index isn't checked here. It is valid because the list has exactly one entry for each
    // element of the array.
    const auto& [label, key] = WHEEL_FORCE[choice];
    service<FortuneWheelManager>().debug_force_next = key;
    _status->set_text(choice == 0 ? "" : fmt::format("Prochain : {}", label));
}

void DebugCheatMenu::_open(std::string scene)
{
    // Hides the panel first, as it would otherwise lie over the scene that opens.
    _panel.hide();
    service<NavStack>().push(scene);
}
