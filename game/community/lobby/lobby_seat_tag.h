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

/// A place at the table of a room: who sits there, who is asked to, or that it is free. It can be pressed where that
/// leads to something.
class LobbySeatTag : public Button {
public:
    enum Kind { EMPTY, OCCUPIED, PENDING, DECLINED };
    static constexpr const char *EMPTY_INVITE_TEXT = "Inviter un ami", *EMPTY_WAITING_TEXT = "En attente";

    LobbySeatTag();

    struct Occupant {
        std::string user_id;
        int seat = 0;
        std::string name, skin_id;
        PlateItems plate; ///< of which he wears his badge and his title here
        bool is_host = false, is_me = false;
        bool has_actions = false; ///< the player can do something about him
        bool is_new = false; ///< he has just come
        bool is_away = false; ///< his connection is gone for now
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

    Signal<std::string> tapped; ///< who sits there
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
    GlyphBox& _corner; ///< a crown for the host, a sign for whoever can be pressed
    Avatar& _avatar;
    ColorFill& _accent;
    CountryFlag& _flag;
    Picture& _badge;
    Label& _name;
    Label& _role;
    VoiceBadge* const _voice;
    AwayBadge& _away;

    Kind _kind = EMPTY;
    std::string _user_id, _full_name, _name_alone;
};
