/*
 * Keeps the match that each player is in and a short list of recent winners, in memory only.
 * Changes of a player's match are announced by `match_changed`, after the map is up to date.
 */
#include "server/live/live_figures.h"

void LiveFigures::note_winner(BackEnd& back_end, std::string user_id, std::string mode, std::string event_id)
{
    constexpr std::size_t MOST = 10;
    // The newest goes to the front, so an eleventh winner pushes out the oldest.
    _winners.push_front({std::move(user_id), std::move(mode), std::move(event_id), back_end.clock.unix_milliseconds()});
    if (_winners.size() > MOST)
        _winners.pop_back();
}

void LiveFigures::forget_winner(const std::string& user_id)
{
    std::erase_if(_winners, [&](const Winner& winner) { return winner.user_id == user_id; });
}

void LiveFigures::begin_match(const std::string& user_id, const std::string& match_id)
{
    // A later match replaces the former one.
    _match_of[user_id] = match_id;
    match_changed.emit(user_id);
}

/// The player may be in another match by now, on another device.
void LiveFigures::end_match(const std::string& user_id, const std::string& match_id)
{
    if (match_of(user_id) != match_id)
        return;
    _match_of.erase(user_id);
    match_changed.emit(user_id);
}

std::string LiveFigures::match_of(const std::string& user_id) const
{
    const auto found = _match_of.find(user_id);
    return found == _match_of.end() ? "" : found->second;
}
