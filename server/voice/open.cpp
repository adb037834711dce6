/*
 * Starts VoiceSignals and provides it to matches as a MatchExtra.
 */
#include "server/voice/open.h"
#include "server/voice/voice_signals.h"

void open_voice(BackEnd& back_end)
{
    back_end.provide<MatchExtra>(back_end.start<VoiceSignals>(back_end));
}
