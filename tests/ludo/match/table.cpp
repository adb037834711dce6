/*
 * Counts the signals of a match from 0, and frees the match as soon as the chosen one is heard.
 */
#include "tests/ludo/match/table.h"
#include "game/ludo/match/all_signals.h"

Leaver::Leaver(Table& table, int announcement)
{
    for_each_signal(table.events, [&](const char*, auto& signal) {
        signal.connect(&_ear, [this, &table, announcement] {
            if (_heard++ == announcement) {
                table.match.queue_free();
                _has_left = true;
            }
        });
    });
}
