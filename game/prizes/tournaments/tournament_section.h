#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/containers.h"
#include "game/prizes/events/community_sections.h"
#include "game/prizes/tournaments/tournament_records.h"
#include "game/prizes/tournaments/tournament_share_card.h"
#include <set>

class Label;
class Texture;

/// The part of an event's page that only players' tournaments have: the organiser and the participants, the stake, the
/// rounds, invitations, the podium, and the button for leaving.
class TournamentSection : public Column, public CommunityEntry {
public:
    explicit TournamentSection(std::string event_id);

    std::string join_button_text() const override;
    Task<> join_async() override;
    bool is_busy() const override { return _is_busy; }
    std::string why_no_match() const override;

    /// Returns the message that says where the share card was saved.
    static std::string share_saved_text(const std::filesystem::path& path);

private:
    void ready() override;
    void _render();
    void _refresh_regularly(bool is_wanted);
    void _add_head(const CommunityTournament& tournament);
    void _add_bracket(const CommunityTournament& tournament);
    void _add_stake(const TournamentStake& stake);
    void _add_sponsor(const TournamentSponsor& sponsor);
    void _add_invitation(const CommunityTournament& tournament);
    void _add_podium(const std::vector<TournamentPodiumPlace>& podium);
    void _add_reports();
    void _add_leave_button(const CommunityTournament& tournament);
    bool _ask_first();

    Task<> _load_bracket(bool checks_in);
    void _await_next_phase();
    Task<> _fetch_banner(std::string banner_ref);
    Task<> _make_card();
    /// Disables all buttons until the request has been answered.
    template <class Result> Task<Result> _while_busy(Task<Result> call);
    void _set_busy(bool is_busy);
    Task<> _report(std::string reason);
    Task<> _leave();
    Task<> _cancel();

    const std::string _event_id;
    std::optional<TournamentBracket> _bracket;
    Timer _next_phase, _next_refresh;
    std::shared_ptr<Texture> _card; ///< the share card that was last saved
    std::filesystem::path _card_path;
    std::set<std::string> _asked_banners; ///< each is fetched only once
    bool _is_busy = false;
    bool _has_asked_for_bracket = false, _is_loading_bracket = false, _is_making_card = false;
    bool _wants_to_check_in = false; ///< the player has pressed the button while the bracket was being loaded
    bool _shows_reasons = false; ///< the list of reasons for reporting the tournament is open
    bool _asks_to_confirm = false; ///< the button for leaving or cancelling must be pressed once more
};
