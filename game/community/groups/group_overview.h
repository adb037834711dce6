#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/tray.h"

class ConfirmModal;
class LongList;

/// The groups that the player is invited to, his own, and a row to form a new one.
class GroupOverview : public Column {
public:
    /// The dialog that asks whether he wants to join.
    explicit GroupOverview(ConfirmModal& question);
    /// As the service knows them now. False when there are none.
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
