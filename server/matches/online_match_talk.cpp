/*
 * Answers a chat line from a connection: spectators and refused authors are told why, otherwise
 * the message goes to the players who may hear the author.
 */
#include "server/matches/online_match.h"

void OnlineMatch::_take_chat(const Line& line, const Json& data)
{
    const auto player = _player_on(line);
    if (player == _players.end()) { // spectators can't write
        for (const Weak<Line>& watcher : _watchers)
            if (watcher == &line)
                _tell(watcher, MatchOp::REJECT, {{"reason", "chat_not_participant"}});
        return;
    }
    const auto result = _is_over ? MatchTalk::Said{"chat_read_only"} : _talk.say(player->profile, player->seat, data);
    if (!result.refusal.empty())
        return _reject(*player, MatchOp::INTENT_CHAT, result.refusal);
    // The author is in this loop too, so `is_heard` also decides about the echo.
    for (const Player& other : _players)
        if (_talk.is_heard(player->profile.id, other.profile.id))
            _tell(other.line, MatchOp::CHAT_MESSAGE, result.message);
}
