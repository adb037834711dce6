#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/tray.h"

class ConfirmModal;
class LongList;

/// Lists the invitations to groups, the player's own groups, and a row for creating a new one.
class GroupOverview : public Column {
public:
    /// `question` is the dialog that asks whether the player wants to join.
    explicit GroupOverview(ConfirmModal& question);
    /// Shows the current lists of `GroupManager`. Returns false if they are empty.
    bool refresh();

    Signal<> create_pressed;

private:
    Task<> _answer(std::string group_id, std::string group_name);

    std::vector<GroupInvitation> _invited;
    ConfirmModal& _question;
    Section& _invitation_section = add<Section>("");
    LongList& _invitations;
    Section& _group_section = add<Section>("");
    Tray& _groups = _group_section.add<Tray>();
};
