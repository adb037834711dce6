/*
 * Makes the tournament pages known to the rest of the game. It publishes a service that builds a
 * tournament section for a given event, and registers the scenes for joining, creating and listing
 * tournaments under their names.
 */
#include "game/organizer/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/events/community_sections.h"
#include "game/organizer/community_my_tournaments_screen.h"
#include "game/organizer/community_tournament_create_screen.h"
#include "game/organizer/community_tournament_join_screen.h"
#include "game/organizer/tournament_section.h"

namespace {

class TournamentSections final : public Node, public CommunitySections {
public:
    std::unique_ptr<Control> make_section(const std::string& event_id) override
    {
        return std::make_unique<TournamentSection>(event_id);
    }
};

}

void open_organizer(Tree& tree)
{
    // The service is started in the tree first and then offered as CommunitySections, so those who
    // look it up need no tournament class.
    tree.provide_service<CommunitySections>(tree.start_service<TournamentSections>());
    scenes::add<CommunityTournamentJoinScreen>(CommunityTournamentJoinScreen::SCENE,
        {.name = "Rejoindre un tournoi", .asked = {&CommunityTournamentJoinScreen::pending_code}});
    scenes::add<CommunityTournamentCreateScreen>(CommunityTournamentCreateScreen::SCENE, {.name = "Créer un tournoi"});
    scenes::add<CommunityMyTournamentsScreen>(CommunityMyTournamentsScreen::SCENE, {.name = "Mes tournois"});
}
