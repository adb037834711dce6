#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/row_section.h"

class ConfirmModal;
class ListRow;

/// Lists invitations to matches, friend requests and friends, and links to the player's matches and privacy settings.
class FriendOverview : public Column {
public:
    /// `question` is the dialog that asks what to do about a request or an invitation.
    explicit FriendOverview(ConfirmModal& question);
    /// Shows the services' current lists. Returns false if they are all empty.
    bool refresh();

    Signal<> add_pressed; ///< the player wants to add a friend

private:
    enum Kind { RECEIVED, SENT, FRIENDS, KINDS };

    void ready() override;
    void leave() override;
    std::unique_ptr<Control> _make_row(Kind kind, int index);
    void _show_presence(ListRow& row, const std::string& user_id);
    ListRow& _add_link(Tray& tray, const char* title, const char* subtitle, const char* icon, std::string_view scene);

    Task<> _answer_request(std::string user_id, std::string name);
    Task<> _cancel_request(std::string user_id, std::string name);
    Task<> _answer_invitation(GameInvitation invitation);

    ConfirmModal& _question;
    bool _is_joining = false;
    std::vector<FriendRecord> _people[KINDS];
    Section& _invitation_section;
    Column& _invitations;
    RowSection* _sections[KINDS];
    ListRow* _blocked;
};
