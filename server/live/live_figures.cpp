#include "server/live/live_figures.h"

void LiveFigures::note_winner(BackEnd& back_end, std::string name, std::string mode, std::string event_id)
{
    constexpr std::size_t MOST = 10;
    _winners.push_front({std::move(name), std::move(mode), std::move(event_id), back_end.clock.unix_milliseconds()});
    if (_winners.size() > MOST)
        _winners.pop_back();
}
