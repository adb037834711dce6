#pragma once
#include "server/base/back_end.h"
#include "server/matches/match_extra.h"

/// Carries words from one player of a match to another, by which their devices find each other. What players say goes
/// from device to device and never comes here.
class VoiceSignals final : public MatchExtra {
public:
    static constexpr Rate RATE{5, 100}; ///< of one player

    explicit VoiceSignals(BackEnd& back_end) : _back_end(back_end) { }

private:
    std::optional<std::string> take(MatchAudience& audience, const MatchFacts& match, const std::string& user_id,
        MatchOp op, const Json& data) override;
    Json _servers();

    BackEnd& _back_end;
    Allowances _allowances{RATE};
    std::string _told_of; ///< what was wrong last: all players ask for it
};
