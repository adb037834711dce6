#include "game/home/menus/setup/mode_select_local.h"
#include "engine/base/translation.h"
#include "game/home/menus/setup/match_setup_kit.h"
#include "game/ludo/rules/player_palette.h"

ModeSelectLocal::ModeSelectLocal()
    : MatchSetupScreen("Partie locale", "Sur le même appareil : passez-vous le téléphone à chaque tour.")
{
    setup().player_types = chosen_seats;
    MatchSetupKit::add_caption(players(), "PlayersCaption", "NOMBRE DE JOUEURS");
    add_player_counts(players(), "PlayerCountTabs");
    MatchSetupKit::add_caption(players(), "SeatsCaption", "AUTOUR DU PLATEAU");
    add_seats(players(), "Touche le bouton de bascule d'un siège pour le confier à l'ordinateur.");
    add_load_button();
}

void ModeSelectLocal::show_seat(SeatCard& card, int seat, bool is_computer)
{
    const std::string color = PlayerPalette::shared().player_name(seat);
    card.set_seat(seat, color, tr(is_computer ? "%s · ordinateur" : "%s · humain", color));
    card.set_state(is_computer ? "bot" : "human", is_computer ? "IA" : "Humain");
    card.set_action("swap", "Changer le type de ce siège");
    if (is_computer)
        card.set_difficulty(MatchSetupKit::difficulty_labels(), MatchSetupKit::difficulty_short_labels(),
            MatchSetupKit::difficulty_index(setup().difficulty_for(seat)));
    else
        card.set_difficulty({}, {});
}

/// The turn engine only plays for the computer in the mode VS_COMPUTER.
GameSetup::Mode ModeSelectLocal::mode_to_play() const
{
    return MatchSetupKit::active_ai_seats().empty() ? GameSetup::LOCAL : GameSetup::VS_COMPUTER;
}
