#pragma once
#include "game/interface/widgets/kit/list_row.h"
#include "game/shared/identity/club_emblem.h"

/// A row with a club's emblem and name.
class ClubRow : public ListRow {
public:
    static constexpr float EMBLEM_SIZE = 40;

    ClubRow(std::string name, std::string subtitle, const ClubEmblem& emblem, std::string meta = "");
};
