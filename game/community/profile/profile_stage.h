#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "game/connections/friends/presence_manager.h"

class CountryFlag;
class Drawn;
class Label;
class PlayerTagRenderer;
class SeatPawnView;

/// The top of a profile: the player's picture, name and country. On the player's own profile, also their pawn and name
/// plate.
class ProfileStage : public Column {
public:
    ProfileStage();

    struct Person {
        std::string user_id, name;
        std::string handle; ///< "@zoe"
        std::string country; ///< its code
        std::optional<PresenceManager::Status> presence; ///< nullopt if it is private
    };
    /// `can_change_photo`: the picture can be pressed.
    void show_me(const Person& person, bool can_change_photo);
    void show_player(const Person& person);

    Signal<> photo_pressed;

private:
    void _show(const Person& person);
    void _show_own_plate(const Person& person);

    Row& _figures;
    SeatPawnView& _pawn;
    Button& _photo;
    Avatar& _face;
    Drawn& _pencil;
    PlayerTagRenderer& _plate;
    Label& _name;
    Flow& _facts;
    Label& _presence;
    Label& _handle;
    Row& _country;
    CountryFlag& _flag;
    Label& _country_name;
    Label& _tier;
};
