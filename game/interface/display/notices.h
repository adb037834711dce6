#pragma once
#include "engine/scene/tree.h"

/// Shows short notices over the current screen. Implemented by another module; without it, there are no notices.
class Notices {
public:
    /// `kind` decides the icon and its colour: "LOCAL" for a success, or one of the constants below.
    virtual void notify_local(const std::string& title, const std::string& body, const std::string& kind) = 0;
    /// Removes the notice with this title, because the player no longer needs it.
    virtual void withdraw(const std::string&) { }
    /// Shows that a friend, given by id and name, has come online. Pressing the notice opens the friend's profile.
    virtual void notify_presence(const std::string&, const std::string&) { }

    /// A screen failed to open. The player still sees the previous one.
    static void screen_failed() { _notify("Cet écran ne s'ouvre pas", "Réessaie dans un instant."); }
    /// The match has ended for the player, who is now on the home screen and may be away. `reason` is the sentence that
    /// the board showed.
    static void match_lost(const std::string& reason) { _notify(reason, "Tu n'es plus dans la partie.", MATCH_LOST); }
    /// The player has won a match without seeing its end.
    static void match_won() { _notify("Victoire !", "Tu as gagné pendant que ta connexion était coupée.", "LOCAL"); }
    /// The back end refuses the saved account, so the player goes on as a guest.
    static void account_refused()
    {
        _notify("Tu n'es plus connecté", "Ton compte a été supprimé, ou sa connexion a expiré.");
    }
    /// Nothing can be written to the player's folder, but the game goes on.
    static void saving_failed()
    {
        _notify("Impossible d'enregistrer", "Tu peux jouer, mais rien ne sera gardé. Ton appareil est-il plein ?");
    }

    static constexpr char ERROR[] = "ERROR", MATCH_LOST[] = "MATCH_LOST";

protected:
    ~Notices() = default;

private:
    static void _notify(const std::string& title, const std::string& body, const char* kind = ERROR)
    {
        if (auto* notices = find_service<Notices>())
            notices->notify_local(title, body, kind);
    }
};
