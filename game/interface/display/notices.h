#pragma once
#include "engine/scene/tree.h"

/// Short notices over whatever is on screen. Provided by whoever shows them; without it nobody hears them.
class Notices {
public:
    virtual void notify_local(const std::string& title, const std::string& body, const std::string& kind) = 0;
    /// What that notice tells can be seen now: it gives way.
    virtual void withdraw(const std::string&) { }
    /// A friend has come, by his id and name; a press on the notice leads to him.
    virtual void notify_presence(const std::string&, const std::string&) { }

    /// A screen did not open; the player still sees the one before.
    static void screen_failed() { _tell("Cet écran ne s'ouvre pas", "Réessaie dans un instant."); }
    /// The player is back at home without having wanted to, and may be away; `why` is the sentence that he read on the
    /// board.
    static void match_lost(const std::string& why) { _tell(why, "Tu n'es plus dans la partie.", MATCH_LOST); }
    /// Nothing can be written to the player's folder; the game goes on.
    static void nothing_kept()
    {
        _tell("Impossible d'enregistrer", "Tu peux jouer, mais rien ne sera gardé. Ton appareil est-il plein ?");
    }

    static constexpr char ERROR[] = "ERROR", MATCH_LOST[] = "MATCH_LOST";

protected:
    ~Notices() = default;

private:
    static void _tell(const std::string& title, const std::string& body, const char* kind = ERROR)
    {
        if (auto* notices = find_service<Notices>())
            notices->notify_local(title, body, kind);
    }
};
