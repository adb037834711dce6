/*
 * Starts the creator of races and provides it to the back end.
 */
#include "server/runner/open.h"
#include "server/runner/race_play.h"

void open_runner(BackEnd& back_end)
{
    back_end.provide<RacePlays>(back_end.start<RunnerPlays>(back_end));
}
