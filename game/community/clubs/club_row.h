#pragma once
#include "game/interface/widgets/kit/list_row.h"
#include "game/shared/identity/club_emblem.h"

/// A row that names a club, with its emblem in front.
class ClubRow : public ListRow {
public:
    static constexpr float EMBLEM_SIZE = 40;

    ClubRow(std::string name, std::string subtitle, const ClubEmblem& emblem, std::string meta = "");
};
