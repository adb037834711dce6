/*
 * Builds a list row for a club, whose name is shown as it is, without translation.
 */
#include "game/community/clubs/club_row.h"
#include "engine/ui/widgets/label.h"
#include "game/community/clubs/club_emblem_view.h"

ClubRow::ClubRow(std::string name, std::string subtitle, const ClubEmblem& emblem, std::string meta)
    : ListRow(std::move(name), std::move(subtitle), std::move(meta))
{
    title_label().set_translated(false);
    auto& view = row().add<ClubEmblemView>(EMBLEM_SIZE, emblem);
    view.set_vertical(Align::CENTER);
    // add() appends, so the emblem is moved in front of the texts.
    row().move_child(view, 0);
}
