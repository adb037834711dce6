/*
 * Starts the commentator and offers its setting, but only if the audio directory holds at least
 * one .ogg file.
 */
#include "game/commentary/open.h"
#include "engine/files/assets.h"
#include "engine/scene/tree.h"
#include "game/commentary/commentator.h"
#include "game/settings_screen/settings_offers.h"

void open_commentary(Tree& tree)
{
    if (assets::list(CommentaryCatalog::AUDIO_DIR, ".ogg").empty())
        return; // this game was built without voices
    tree.start_service<Commentator>();
    service<SettingsOffers>().has_commentary = true;
}
