/*
 * Registers the pass screen and both tier badges as scenes, with the badges marked as parts; the
 * tree passed in is not used.
 */
#include "game/prizes/pass/open.h"
#include "engine/scene/scenes.h"
#include "game/prizes/pass/battle_pass_screen.h"
#include "game/prizes/pass/hex_tier_badge.h"
#include "game/prizes/pass/pass_tier_badge.h"

void open_pass(Tree&)
{
    scenes::add<BattlePassScreen>(BattlePassScreen::SCENE, {.name = "Pass de Combat", .prefetch = 8});
    scenes::add<HexTierBadge>("ui/battle_pass/hex_tier_badge", {.is_part = true});
    scenes::add<PassTierBadge>("ui/battle_pass/pass_tier_badge", {.is_part = true});
}
