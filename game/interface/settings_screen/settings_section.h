#pragma once
#include "engine/ui/widgets/drop_down.h"
#include "game/interface/settings/setting.h"
#include "game/interface/widgets/kit/tray.h"

class IconLabel;
class Slider;
class Switch;

/// A section of the settings screen. Each row changes one setting at once and explains it briefly.
class SettingsSection : public Column {
public:
    SettingsSection(std::string icon, std::string title);

    // Rows. `name` is the node name by which other code finds the control.
    Switch& add_switch(std::string name, std::string title, std::string hint, Setting<bool>& setting);
    /// From 0 to 1. `lead` is placed before the slider.
    Slider& add_slider(
        std::string name, std::string title, Setting<double>& setting, std::unique_ptr<Control> lead = nullptr);
    /// The ids of the items are the setting's values.
    template <class T>
    DropDown& add_choice(
        std::string name, std::string title, std::string hint, Setting<T>& setting, std::vector<MenuItem> items)
    {
        DropDown& choice = add_choice(std::move(name), std::move(title), std::move(hint), std::move(items));
        choice.changed.connect(&choice, [&setting](int id) { setting = T(id); });
        _add_refresh([&] { choice.choose_id(int(setting.get())); });
        return choice;
    }
    DropDown& add_choice(std::string name, std::string title, std::string hint, std::vector<MenuItem> items);
    Button& add_action(std::string name, std::string title, std::string hint, std::string action);
    IconLabel& caption() const { return _caption; }

    /// Updates the controls to the current settings.
    void refresh();

protected:
    void language_change() override { refresh(); } // percentages are written differently

private:
    void _add_refresh(std::function<void()> work);
    template <class T = Row> T& _add_row();

    IconLabel& _caption;
    Tray& _tray;
    std::vector<std::function<void()>> _refreshes;
};
