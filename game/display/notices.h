#pragma once
#include "engine/scene/tree.h"

/// Short notices over whatever is on screen. Provided by whoever shows them; until then nobody hears them.
class Notices {
public:
    virtual void notify_local(const std::string& title, const std::string& body, const std::string& kind) = 0;

    /// A screen did not open; the player still sees the one before.
    static void screen_failed()
    {
        if (auto* notices = find_service<Notices>())
            notices->notify_local("Cet écran ne s'ouvre pas", "Réessaie dans un instant.", "ERROR");
    }

protected:
    ~Notices() = default;
};
