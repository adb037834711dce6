#include "game/arsenal/open.h"
#include "engine/scene/tree.h"
#include "game/arsenal_rules/arsenal_session.h"
#include "game/match/game_setup.h"

void open_arsenal(Tree& tree)
{
    static ArsenalSessions sessions;
    tree.provide_service<FreestyleSessions>(sessions);
    service<GameSetup>().playable_variants.emplace_back(FreestyleVariant::ARSENAL);
}
