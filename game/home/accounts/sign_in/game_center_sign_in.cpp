/*
 * Sets up the shared sign-in for Game Center with its plug-in's method, a timeout of 150 seconds
 * and French messages for the error codes that players may meet.
 */
#include "game/home/accounts/sign_in/game_center_sign_in.h"

GameCenterSignIn::GameCenterSignIn()
    : ProviderSignIn(
          {"Game Center", "TamoGameCenter", "tgc_sign_in", 150, "Game Center n'est pas disponible sur cette build.",
              {{{"not_authenticated", "GKErrorNotAuthenticated"},
                   "Connectez-vous à Game Center dans les réglages iOS, puis réessayez."},
                  {{"canceled", "GKErrorCancelled"}, "Connexion Game Center annulée."},
                  {{"not_supported", "GKErrorNotSupported"}, "Game Center n'est pas disponible sur cet appareil."}}})
{
}
