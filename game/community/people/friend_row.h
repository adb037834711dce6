#pragma once
#include "engine/ui/containers.h"
#include "game/connections/friends/presence_manager.h"

class Button;
class CountryFlag;
class Label;
class Panel;

/// A player, with buttons for actions. The row only reports which button was pressed: its owner performs the action,
/// and calls `set_busy(false)` afterwards. Rows lie on a `Tray`.
class FriendRow : public Margin {
public:
    enum Context { FRIEND, INCOMING, OUTGOING, SEARCH_RESULT, GAME_INVITATION };

    FriendRow();
    /// If `display_name` is "", the name that the game knows is shown. `status` is for friends, `subtitle` for search
    /// results and invitations, `already_related` for search results. A `blocked_reason` disables the first button and
    /// becomes its tooltip; it isn't used for friend requests.
    void setup(std::string user_id, std::string display_name, Context context,
        PresenceManager::Status status = PresenceManager::OFFLINE, bool already_related = false,
        std::string subtitle = "", std::string blocked_reason = "");
    /// Only has an effect on friends.
    void update_presence(PresenceManager::Status status, const std::string& blocked_reason = "");
    /// Doesn't enable a button that has a `blocked_reason`.
    void set_busy(bool busy);
    const std::string& get_display_name() const;

    /// The player's id, and "play", "remove", "accept", "reject", "cancel", "add", "invite_accept", "invite_decline" or
    /// "more".
    Signal<std::string, std::string> action_pressed;

private:
    void enter() override;
    void _lay_out();
    void _close(bool closed, const std::string& reason);
    void _act(const char* action);

    std::string _user_id;
    Context _context = FRIEND;
    bool _is_closed = false; ///< the first button is disabled, even if the row isn't busy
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
