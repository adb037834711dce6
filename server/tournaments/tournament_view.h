#pragma once
#include "server/events/event_source.h"
#include "server/tournaments/organizers.h"
#include "server/tournaments/payouts.h"
#include "server/tournaments/sponsors.h"

/// Tournaments in the form for clients. Nothing in it reveals who shares a phone, or where money is sent.
class TournamentView final : public EventSource {
public:
    explicit TournamentView(BackEnd& back_end);

    /// Members see their tournaments. Everybody else sees public ones, unless `is_blocked`.
    bool is_hidden_from(const Tournament& tournament, const std::string& user_id) const;
    /// True if the player has blocked the organiser, or the organiser the player.
    bool is_blocked(const Tournament& tournament, const std::string& user_id) const;

    std::vector<Json> events_for(const std::string& user_id) override;
    std::optional<bool> may_read(const std::string& event_id, const std::string& user_id) override;
    std::vector<std::string> board_of(const std::string& event_id) override;
    std::optional<EventScoring> scoring_of(const std::string& event_id) override;

    /// Returns why the player can't propose a sponsor for this tournament, or "" if they can.
    std::string why_no_sponsor(const Tournament& tournament, const std::string& user_id) const;

    Json event(const Tournament& tournament, const std::string& user_id);
    Json bracket(const Tournament& tournament, const std::string& user_id);
    Json profile(const std::string& user_id);
    /// Everything that the player has organised and joined.
    Json list(const std::string& user_id);

private:
    struct PodiumPlace {
        Tournaments::Member member;
        std::string title; ///< the item that the player has won
    };
    /// Only players who have taken part are on the podium.
    std::vector<PodiumPlace> _podium(const Tournament& tournament) const;
    std::string _title_of(const Tournament& tournament, const Tournaments::Member& member) const;
    std::string _status_of(const Tournament& tournament) const;
    Json _community(const Tournament& tournament, const std::string& user_id);
    Json _stake(const Tournament& tournament, const std::string& user_id) const;
    Json _organized(const Tournament& tournament, const std::string& user_id);
    int _rank_of(const Tournament& tournament, const std::string& user_id);
    Json _joined(const Tournament& tournament, const std::string& user_id);
    Json _partner_application(const std::string& user_id) const;
    Json _cash(const std::string& user_id) const;
    int _qualified_so_far(const Tournament& tournament) const;
    struct Standings {
        std::int64_t until = 0; ///< when they are computed anew, in Unix seconds
        std::vector<std::string> order; ///< everybody with points, best first
        Json best = Json::array();
    };
    const Standings& _standings(const Tournament& tournament);
    /// A tournament that anybody may join.
    struct Offer {
        Tournament tournament;
        Json event; ///< for players who aren't members
    };
    const std::vector<Offer>& _offers();
    std::int64_t _now() const { return _back_end.clock.unix_seconds(); }

    BackEnd& _back_end;
    Tournaments& _tournaments;
    Organizers& _organizers;
    Payouts& _payouts;
    Sponsors& _sponsors;
    EventScores& _scores;
    std::map<std::string, Standings> _known_standings; ///< by tournament and stage
    std::vector<Offer> _known_offers;
    std::int64_t _offered_at = 0; ///< when `_known_offers` was filled, in Unix seconds
};
