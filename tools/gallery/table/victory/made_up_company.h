/*
 * Answers for six services at once with fixed data, so that the end of a match has opponents,
 * rewards and friends to show. Two flags are the only state: the victory event sets `_has_ended`,
 * which changes the missions and the pass tier, and claiming the doubled reward sets
 * `_is_doubled`, which uses up the bonus.
 */
#pragma once
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_people.h"
#include "game/table/victory/match_company.h"
#include "game/table/victory/match_progress.h"
#include "game/table/victory/match_rewards.h"

/// Replaces the services that know the other players and the rewards.
class MadeUpCompany : public Node,
                      public MatchPeople,
                      public MatchCompany,
                      public MatchProgress,
                      public MatchRewards,
                      public OpponentFriends,
                      public OpponentMessages {
private:
    void enter() override
    {
        tree().provide_service<MatchPeople>(*this);
        tree().provide_service<MatchCompany>(*this);
        tree().provide_service<MatchProgress>(*this);
        tree().provide_service<MatchRewards>(*this);
        tree().provide_service<OpponentFriends>(*this);
        tree().provide_service<OpponentMessages>(*this);
    }
    void ready() override
    {
        // Before this event no mission is claimable and the tier is 3; after it, "captures" is
        // claimable and the tier is 4.
        service<GameEvents>().victory.connect(this, [this] { _has_ended = true; });
    }

    std::string display_name(int seat) const override
    {
        // One name per seat, so the seat must be from 0 to 3.
        static constexpr std::string_view NAMES[] = {"Éloïse", "Grand-père Marcel", "Inès", "Tom"};
        return std::string(NAMES[seat]);
    }
    std::string user_id(int seat) const override { return std::to_string(seat); }
    // A user id is the seat written as one digit: "2" gives '2' - '0' = 2, hence "Inès".
    std::string name_of_user(const std::string& user_id) const override { return display_name(user_id[0] - '0'); }
    void open_card(int) override { }

    std::vector<MatchOpponent> opponents() const override
    {
        // Seats 1 to 3, whichever seat the player has chosen.
        return {{1, "1", display_name(1)}, {2, "2", display_name(2)}, {3, "", "Robot", true}};
    }
    std::vector<MatchOpponent> rematch_candidates() const override { return {opponents()[0]}; }
    void offer_rematch() override { }
    void play_again() override { }
    void leave_match() override { }

    std::set<std::string> claimable_mission_ids() const override
    {
        return _has_ended ? std::set<std::string>{"captures"} : std::set<std::string>();
    }
    int current_pass_tier() const override { return _has_ended ? 4 : 3; }

    std::optional<Reward> get_pending_reward() const override { return Reward{.base_coins = 40, .has_won = true}; }
    void claim_base_reward() override { }
    // Equal to the base coins, so doubling makes 40 + 40 = 80. Nothing is left to add once it has
    // been claimed.
    int get_double_bonus_coins() const override { return _is_doubled ? 0 : 40; }
    Task<bool> claim_doubled_reward_async() override
    {
        co_await seconds(0.5);
        // Sets the flag and reports success in one step.
        co_return _is_doubled = true;
    }
    std::string event_skip_reason_text() const override { return ""; }

    // User "2" gets another answer than the rest, so one list shows both cases.
    std::string why_not(const std::string& user_id) const override { return user_id == "2" ? "" : "Déjà ami"; }
    Task<bool> add(std::string) override
    {
        co_await seconds(0.5);
        co_return true;
    }
    bool can_message(const std::string& user_id) const override { return user_id == "1"; }

    bool _has_ended = false, _is_doubled = false;
};
