#pragma once
#include "server/economy/economy.h"
#include "server/economy/winnings.h"
#include "server/events/event_calendar.h"
#include "server/events/event_scores.h"

/// Gives points for the matches of events, rewards for points, and prizes to the best players at the end.
class Events final : public MatchExtra, public MatchRewardPart, public EconomyViewPart {
public:
    explicit Events(BackEnd& back_end);

    /// NOT_PAID: the operator has configured an impossible reward. The player can claim it once that is corrected.
    enum Outcome { DONE, REPEATED, NOT_REACHED, NOT_PAID };
    /// `reward` is one of the event's rewards in the form for clients.
    Outcome claim(const std::string& user_id, const std::string& event_id, const Json& reward);
    static Worth worth_of(const Json& reward);

    // For quick matches
    bool has_event(const std::string& event_id) override;
    std::string why_not(const MatchFacts& match, const std::string& user_id) override;

    void add(const MatchFacts& match, const std::string& user_id, Json& message) override;
    void describe(const std::string& user_id, Json& economy) override;

private:
    std::optional<EventScoring> _scoring_of(const std::string& event_id);
    void _give_prizes(const Json& event);
    void _count_participants();

    BackEnd& _back_end;
    Database& _database;
    Economy& _economy;
    EventScores& _scores;
    EventCalendar& _calendar;
};
