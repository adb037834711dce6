/*
 * Connects the tournament feature to the rest of the game by starting its services and registering
 * its three screens. Other code reaches it through the `TournamentLinks` and `CommunitySections`
 * interfaces, whose implementations here forward to the tournament classes. A link's code travels
 * to the join screen in the static `pending_code`.
 */
#include "game/prizes/tournaments/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/community/lobby/link_targets.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/prizes/events/community_sections.h"
#include "game/prizes/tournaments/community_my_tournaments_screen.h"
#include "game/prizes/tournaments/community_tournament_create_screen.h"
#include "game/prizes/tournaments/community_tournament_join_screen.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include "game/prizes/tournaments/tournament_link.h"
#include "game/prizes/tournaments/tournament_section.h"

namespace {

class TournamentLinkOpener final : public Node, public TournamentLinks {
public:
    std::string code_in(const std::string& url) const override { return TournamentLink::extract_code(url); }
    bool looks_like_link(const std::string& url) const override { return TournamentLink::looks_like_link(url); }
    void open_link(const std::string& url) override
    {
        // Must be set before the navigation, because the join screen reads it in `ready()`. If it
        // is empty, the screen just focuses its field.
        TournamentJoinDoor::pending_code = code_in(url);
        service<NavStack>().reset(std::string(TournamentJoinDoor::SCENE), {std::string(NavStack::MAIN_MENU_SCENE)});
    }
};

class TournamentSections final : public Node, public CommunitySections {
public:
    std::unique_ptr<Control> make_section(const std::string& event_id) override
    {
        // Each call builds a new section, which the caller owns.
        return std::make_unique<TournamentSection>(event_id);
    }
};

}

void open_tournaments(Tree& tree)
{
    tree.start_service<CommunityTournaments>();
    // Started under its own class but provided as the interface, so that users needn't know the
    // class.
    tree.provide_service<TournamentLinks>(tree.start_service<TournamentLinkOpener>());
    tree.provide_service<CommunitySections>(tree.start_service<TournamentSections>());
    // Registers the address of the same variable that `open_link()` fills and the screen empties.
    scenes::add<CommunityTournamentJoinScreen>(CommunityTournamentJoinScreen::SCENE,
        {.name = "Rejoindre un tournoi", .parameters = {&CommunityTournamentJoinScreen::pending_code}});
    scenes::add<CommunityTournamentCreateScreen>(CommunityTournamentCreateScreen::SCENE, {.name = "Créer un tournoi"});
    scenes::add<CommunityMyTournamentsScreen>(CommunityMyTournamentsScreen::SCENE, {.name = "Mes tournois"});
}
