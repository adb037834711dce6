/*
 * Adds RulebookScreen to the scenes and starts RulebookHelp, which other code reaches as the
 * RuleHelp service.
 */
#include "game/table/rulebook/open.h"
#include "engine/scene/scenes.h"
#include "game/table/rulebook/rulebook_overlay.h"

void open_rulebook(Tree& tree)
{
    scenes::add<RulebookScreen>(RulebookScreen::SCENE, {.name = "Règles du jeu", .prefetch = 13});
    tree.provide_service<RuleHelp>(tree.start_service<RulebookHelp>());
}
