/*
 * Starts reports and sanctions, provides the same sanctions object as silences and as a match
 * extra, then adds the report calls.
 */
#include "server/safety/open.h"
#include "server/safety/reports.h"
#include "server/safety/sanctions.h"

void open_safety(BackEnd& back_end)
{
    back_end.start<Reports>(back_end);
    auto& sanctions = back_end.start<Sanctions>(back_end);
    back_end.provide<Silences>(sanctions);
    back_end.provide<MatchExtra>(sanctions);
    add_report_calls(back_end);
}
