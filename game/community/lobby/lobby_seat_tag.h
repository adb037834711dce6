#pragma once
#include "engine/ui/widgets/button.h"
#include "game/table/nameplate/player_tag_data.h"

class Avatar;
class AwayBadge;
class ColorFill;
class CountryFlag;
class GlyphBox;
class Label;
class Picture;
class SeatPawnView;
class SeatGround;
class VoiceBadge;

/// A place at the table of a room: shows who sits there, who has been invited, or that it is free. It can only be
/// pressed if there is an action.
class LobbySeatTag : public Button {
public:
    enum Kind { EMPTY, OCCUPIED, PENDING, DECLINED };
    static constexpr const char *EMPTY_INVITE_TEXT = "Inviter un ami", *EMPTY_WAITING_TEXT = "En attente";

    LobbySeatTag();

    struct Occupant {
        std::string user_id;
        int seat = 0;
        std::string name, skin_id;
        PlateItems plate; ///< only the badge and the title are shown here
        bool is_host = false, is_me = false;
        bool has_actions = false; ///< pressing the tag opens them
        bool is_new = false; ///< has just joined
        bool is_away = false; ///< has lost the connection for now
    };
    void show_occupied(const Occupant& occupant);
    void show_pending(const std::string& invitee) { _show_placeholder(PENDING, invitee, "Invitation envoyée"); }
    void show_declined(const std::string& invitee) { _show_placeholder(DECLINED, invitee, "A refusé"); }
    void show_empty(bool can_invite);
    void set_pawn_height(float height);

    Kind kind() const { return _kind; }
    const std::string& user_id() const { return _user_id; }
    std::string name_text() const;
    std::string role_text() const;
    bool shows_crown() const;
    SeatPawnView& pawn_view() const { return _pawn; }

    Signal<std::string> tapped; ///< the user id
    Signal<> invite_tapped;

private:
    void resize() override;
    /// The column below the pawn.
    Node& _texts() const;
    void _show_placeholder(Kind kind, const std::string& name, const char* role);
    void _set_player(const std::string& user_id, int seat, const std::string& name);
    void _set_pressable(bool pressable);
    void _press();

    SeatGround& _ground;
    SeatPawnView& _pawn;
    GlyphBox& _placeholder;
    GlyphBox& _corner; ///< a crown for the host, or a sign that the place can be pressed
    Avatar& _avatar;
    ColorFill& _accent;
    CountryFlag& _flag;
    Picture& _badge;
    Label& _name;
    Label& _role;
    VoiceBadge* const _voice;
    AwayBadge& _away;

    Kind _kind = EMPTY;
    std::string _user_id;
    std::string _full_name, _name_alone; ///< with and without the tag of the player's club
};
