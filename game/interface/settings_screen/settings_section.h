#pragma once
#include "engine/ui/widgets/drop_down.h"
#include "game/interface/settings/setting.h"
#include "game/interface/widgets/kit/tray.h"

class IconLabel;
class Slider;
class Switch;

/// A part of the settings screen: each row edits one setting, at once, and explains it in a word.
class SettingsSection : public Column {
public:
    SettingsSection(std::string icon, std::string title);

    // Rows; `name` is that of the control, by which it is found
    Switch& add_switch(std::string name, std::string title, std::string hint, Setting<bool>& setting);
    /// From 0 to 1. `lead` stands before it.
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

    /// Shows the settings as they are now.
    void refresh();

private:
    void _add_refresh(std::function<void()> work);
    template <class T = Row> T& _add_row();

    IconLabel& _caption;
    Tray& _tray;
    std::vector<std::function<void()>> _refreshes;
};
