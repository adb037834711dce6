/*
 * Connects clubs with the rest of the game through the two interfaces that ClubWays implements.
 * For links, it has ClubLink read the address, stores the target in ClubDoor and opens the club's
 * scene. For the social tab, it builds a row from the manager's current state and passes on the
 * manager's updates, so that the tab can tell when to ask for a new row.
 */
#include "game/community/clubs/club_ways.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/community/clubs/club_link.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_row.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/tray.h"

void ClubWays::ready()
{
    service<ClubManager>().club_updated.connect(this, [this] { club_updated.emit(); });
}

std::string ClubWays::code_in(const std::string& url) const
{
    return ClubLink::extract_tag(url);
}

bool ClubWays::looks_like_link(const std::string& url) const
{
    return ClubLink::looks_like_link(url);
}

void ClubWays::open_link(const std::string& url)
{
    // The pending fields are static and may still hold a group from elsewhere, which would compete
    // with the tag of this link.
    ClubDoor::pending_group_id.clear();
    ClubDoor::pending_tag = ClubLink::extract_tag(url);
    ClubDoor::pending_ref = ClubLink::extract_ref(url);
    // Replaces the whole stack instead of pushing, since a link can arrive on any screen. The main
    // menu is given as the screen beneath the club.
    service<NavStack>().reset(std::string(ClubDoor::SCENE), {std::string(NavStack::MAIN_MENU_SCENE)});
}

// ---------------------------------------------------------------------------------------------------------------------
// In the social tab

static std::unique_ptr<ClubRow> _row_of(const ClubRecord& club, int chests)
{
    // The last argument is the plural ending: "1 membre", but "2 membres".
    std::string about = tr(
        "[%s]  ·  Niv. %d  ·  %d membre%s", club.tag, club.level, club.member_count, club.member_count > 1 ? "s" : "");
    if (const std::string role = ClubManager::role_label(club.role); !role.empty())
        about += "  ·  " + role;
    auto row = std::make_unique<ClubRow>(club.name.empty() ? tr("Mon club") : club.name, std::move(about), club.emblem);
    if (chests > 0)
        row->set_tag(chests == 1 ? tr("Coffre prêt") : tr("%d coffres", chests));
    return row;
}

std::unique_ptr<Control> ClubWays::make_row()
{
    const auto& clubs = service<ClubManager>();
    // Null means that nothing can be shown yet, so callers have to check the result before they
    // add it.
    if (!clubs.is_available() || !clubs.is_known())
        return nullptr;
    std::unique_ptr<ListRow> row;
    if (clubs.has_club())
        row = _row_of(clubs.get_club(), clubs.claimable_chest_count());
    else if (const ClubCard& club = clubs.get_pending(); clubs.has_pending_request())
        row = std::make_unique<ClubRow>(
            club.name.empty() ? tr("Club") : club.name, "Demande en attente de réponse", club.emblem);
    else
        row = std::make_unique<DashedRow>("Rejoindre ou fonder un club");
    row->pressed.connect(this, [] { service<NavStack>().push(std::string(ClubDoor::SCENE)); });
    // The dashed invitation stands alone, while the row of a club or of a request is wrapped in a
    // tray.
    if (!clubs.has_club() && !clubs.has_pending_request())
        return row;
    auto tray = std::make_unique<Tray>();
    tray->add_child(std::move(row));
    return tray;
}
