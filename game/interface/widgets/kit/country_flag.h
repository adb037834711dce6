#pragma once
#include "engine/ui/control.h"
#include "engine/ui/icon.h"

/// Knows the players' countries and their flags. Implemented by another module; without it, no flags are shown.
class PlayerCountries {
public:
    /// Returns the code of the player's country, or "" if it isn't known yet.
    virtual std::string country_for(const std::string& user_id) = 0;
    /// The country of this device's player.
    virtual std::string my_country() const { return ""; }
    /// Returns an empty icon if there is no such country. The icon's name is that of the country, in the player's
    /// language.
    virtual Icon flag_icon(const std::string& country_code) = 0;
    /// Emits the id of a player whose country has become known or has changed.
    Signal<std::string> country_changed;

protected:
    ~PlayerCountries() = default;
};

/// The flag of a player or of a country. Takes no space if there is no flag.
class CountryFlag : public Control {
public:
    static constexpr float HEIGHT = 16, ASPECT = 4.f / 3;

    CountryFlag();
    /// Shows the flag of that player's country, or none until the country is known. Unless the id is empty,
    /// the country code is ignored.
    void set_user_id(std::string user_id);
    void set_country_code(std::string country_code);
    /// From 8 to 64.
    void set_flag_height(float flag_height);
    /// False: never shows a flag.
    void set_enabled(bool enabled);

protected:
    void enter() override;
    void draw(Canvas& canvas) override;
    void language_change() override { _refresh(); }

private:
    void _refresh();
    void _on_country_changed(const std::string& user_id);

    std::string _user_id, _country_code;
    Icon _flag;
    bool _is_enabled = true;
};
