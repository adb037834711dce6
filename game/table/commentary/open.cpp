/*
 * Starts the commentator and makes the settings offer commentary, but only if the audio folder
 * contains at least one .ogg file.
 */
#include "game/table/commentary/open.h"
#include "engine/files/assets.h"
#include "engine/scene/tree.h"
#include "game/interface/settings_screen/settings_offers.h"
#include "game/table/commentary/commentator.h"

void open_commentary(Tree& tree)
{
    if (assets::list(CommentaryCatalog::AUDIO_DIR, ".ogg").empty())
        return; // the game was built without voices
    tree.start_service<Commentator>();
    service<SettingsOffers>().has_commentary = true;
}
