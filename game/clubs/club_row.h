#pragma once
#include "game/identity/club_emblem.h"
#include "game/widgets/kit/list_row.h"

/// A row that names a club, with its emblem in front.
class ClubRow : public ListRow {
public:
    static constexpr float EMBLEM_SIZE = 40;

    ClubRow(std::string name, std::string subtitle, const ClubEmblem& emblem, std::string meta = "");
};
