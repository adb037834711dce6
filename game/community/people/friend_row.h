#pragma once
#include "engine/ui/containers.h"
#include "game/connections/friends/presence_manager.h"

class Button;
class CountryFlag;
class Label;
class Panel;

/// A player, with buttons for what can be done about him. It only tells which was pressed: its owner does it, and calls
/// `set_busy(false)` afterwards. Rows lie on a `Tray`.
class FriendRow : public Margin {
public:
    enum Context { FRIEND, INCOMING, OUTGOING, SEARCH_RESULT, GAME_INVITATION };

    FriendRow();
    /// Without a name he has the one by which the game knows him. Friends have a status, who was found or invites a
    /// subtitle; `already_related` is for whoever was found. A `blocked_reason` closes the first button and is its
    /// tooltip; requests know none.
    void setup(std::string user_id, std::string display_name, Context context,
        PresenceManager::Status status = PresenceManager::OFFLINE, bool already_related = false,
        std::string subtitle = "", std::string blocked_reason = "");
    /// Of a friend; others have none.
    void update_presence(PresenceManager::Status status, const std::string& blocked_reason = "");
    /// A closed button stays so.
    void set_busy(bool busy);
    const std::string& get_display_name() const;

    /// His id, and "play", "remove", "accept", "reject", "cancel", "add", "invite_accept", "invite_decline" or "more".
    Signal<std::string, std::string> action_pressed;

private:
    void enter() override;
    void _lay_out();
    void _close(bool closed, const std::string& reason);
    void _act(const char* action);

    std::string _user_id;
    Context _context = FRIEND;
    bool _is_closed = false; ///< the first button, also when nobody is busy
    Avatar& _avatar;
    CountryFlag& _flag;
    Label& _name;
    Box& _foot;
    Panel& _dot;
    Label& _status;
    Button& _secondary;
    Button& _primary;
    Button& _more;
};
