#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/list_row.h"

/// A group of the player: who has written last, and how much is new.
class GroupRow : public ListRow {
public:
    explicit GroupRow(const GroupSummary& group);
    static std::string name_of(const std::string& group_name);
};

/// A group that the player is invited to.
class GroupInvitationRow : public PaperRow {
public:
    explicit GroupInvitationRow(const GroupInvitation& invitation);
};
