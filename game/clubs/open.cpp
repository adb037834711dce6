/*
 * Starts the club manager, then one ClubWays that also serves as ClubLinks and ClubEntry.
 */
#include "game/clubs/open.h"
#include "engine/scene/tree.h"
#include "game/clubs/club_manager.h"
#include "game/clubs/club_ways.h"

void open_clubs(Tree& tree)
{
    tree.start_service<ClubManager>();
    auto& ways = tree.start_service<ClubWays>();
    tree.provide_service<ClubLinks>(ways);
    tree.provide_service<ClubEntry>(ways);
}
