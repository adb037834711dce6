/*
 * Starts ArsenalSessions and provides it to the back end as FreestyleSessions.
 */
#include "server/arsenal/open.h"
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "server/base/back_end.h"

void open_arsenal(BackEnd& back_end)
{
    back_end.provide<FreestyleSessions>(back_end.start<ArsenalSessions>());
}
