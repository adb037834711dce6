/*
 * Registers the emote manager under its VictoryEmotes interface and adds the confetti scene under
 * a path made of the shared prefix and its ID.
 */
#include "game/belongings/emotes/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/belongings/emotes/emote_manager.h"
#include "game/belongings/emotes/victory_confetti.h"

void open_emotes(Tree& tree)
{
    tree.provide_service<VictoryEmotes>(tree.start_service<EmoteManager>());
    scenes::add<VictoryConfetti>(
        std::string(EmoteEffect::SCENES) + std::string(VictoryConfetti::ID), {.is_part = true});
}
