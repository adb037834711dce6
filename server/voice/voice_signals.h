#pragma once
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"

/// Passes messages between the players of a match, by which their devices connect. The voices go from device to device
/// and never come here.
class VoiceSignals final : public MatchExtra {
public:
    static constexpr Rate RATE{5, 100}; ///< per player

    explicit VoiceSignals(BackEnd& back_end) : _back_end(back_end) { }

private:
    std::optional<std::string> take(MatchAudience& audience, const MatchFacts& match, const std::string& user_id,
        MatchOp op, const Json& data) override;
    Json _servers();

    BackEnd& _back_end;
    Allowances _allowances{RATE};
    std::string _logged_text; ///< the last invalid `voice.json` that was logged: each player's request reads the file
};
