/*
 * Starts the tournament services and answers questions about tournament links through the
 * `TournamentLinks` interface, so that its users needn't know `TournamentLink`.
 */
#include "game/tournaments/open.h"
#include "engine/scene/tree.h"
#include "game/lobby/link_targets.h"
#include "game/navigation/doors.h"
#include "game/navigation/nav_stack.h"
#include "game/tournaments/community_tournaments.h"
#include "game/tournaments/tournament_link.h"

namespace {

class WaysToTournaments final : public Node, public TournamentLinks {
public:
    std::string code_in(const std::string& url) const override { return TournamentLink::extract_code(url); }
    bool looks_like_link(const std::string& url) const override { return TournamentLink::looks_like_link(url); }
    void open_link(const std::string& url) override
    {
        // Stored before the scene changes, so that it is already there when the joining scene
        // opens above the main menu.
        TournamentJoinDoor::pending_code = code_in(url);
        service<NavStack>().reset(std::string(TournamentJoinDoor::SCENE), {std::string(NavStack::MAIN_MENU_SCENE)});
    }
};

}

void open_tournaments(Tree& tree)
{
    tree.start_service<CommunityTournaments>();
    tree.provide_service<TournamentLinks>(tree.start_service<WaysToTournaments>());
}
