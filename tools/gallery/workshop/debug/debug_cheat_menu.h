#pragma once
#include "engine/base/json.h"
#include "engine/ui/containers.h"
#include "engine/ui/layer.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/number_field.h"
#include "engine/ui/widgets/panel.h"

/// Gives developers everything that they need to see a screen: coins, gems, energy, looks and spins of the wheel.
///
/// The menu stores nothing itself. It calls the back end, which only allows this if it was started with
/// `--development`, and shows what the services know. F9 or a small button in the corner opens the menu.
class DebugCheatMenu : public Layer {
public:
    static constexpr std::string_view TOGGLE_ACTION = "debug_cheat_menu";

    DebugCheatMenu();
    void toggle() { _panel.set_visible(!_panel.is_visible()); }

private:
    // Appearance
    void _add_balances();
    void _add_identity();
    void _add_amount();
    void _add_wheel();
    void _add_tools();
    Flow& _add_row();
    Label& _add_value(Flow& row, std::string icon = "");
    Button& _add_button(Flow& row, std::string text, std::function<void()> action, std::string tooltip = "");
    void _fit();

    // Behaviour
    void ready() override;
    void _count_identity();
    Task<> _unlock_identity(bool unlocks);
    Task<> _show_result(Task<Json> call, std::string success);
    Task<> _simulate(int spins);
    void _force(int choice);
    void _open(std::string scene);

    Control& _screen = add<Control>();
    Button& _button = _screen.add<Button>();
    PanelBox& _panel = _screen.add<PanelBox>("Surface1");
    Column& _rows = _panel.add<Margin>(12.f).add<Column>(6.f);
    Label *_coins = nullptr, *_gems = nullptr, *_xp = nullptr, *_energy = nullptr, *_identity = nullptr;
    DropDown* _forced = nullptr;
    Label* _status = nullptr;
};
