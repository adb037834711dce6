#pragma once
#include "engine/ui/control.h"
#include "engine/ui/icon.h"

/// Where players come from, and the flags of those countries. Provided by whoever knows them; without it there are
/// none.
class PlayerCountries {
public:
    /// The code of that player's country; "" while it is unknown.
    virtual std::string country_for(const std::string& user_id) = 0;
    /// That of the player of this device.
    virtual std::string my_country() const { return ""; }
    /// Nothing for what is no country. Its name is that of the country, in the player's language.
    virtual Icon flag_of(const std::string& country_code) = 0;
    /// Another country is known for that player now.
    Signal<std::string> country_changed;

protected:
    ~PlayerCountries() = default;
};

/// The flag of a player, or of a country. Without one it takes no room.
class CountryFlag : public Control {
public:
    static constexpr float HEIGHT = 16, ASPECT = 4.f / 3;

    CountryFlag();
    /// A player's own country, known or not, comes before the code.
    void set_user_id(std::string user_id);
    void set_country_code(std::string country_code);
    /// From 8 to 64.
    void set_flag_height(float height);
    /// False: never shows a flag.
    void set_enabled(bool enabled);

protected:
    void enter() override;
    void draw(Canvas& canvas) override;
    void language_change() override { _refresh(); }

private:
    void _refresh();
    void _country_changed(const std::string& user_id);

    std::string _user_id, _country_code;
    Icon _flag;
    bool _is_enabled = true;
};
