#pragma once
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"
#include "game/prizes/tournaments/tournament_records.h"

class OrganizerForm;
class Tray;

/// The tournaments that the player organises or has joined, and an organiser's applications to the game's staff.
class CommunityMyTournamentsScreen : public ListPage, public MyTournamentsDoor {
public:
    CommunityMyTournamentsScreen();

    Task<> load_async();
    void render(const MyTournaments& mine);

    // Descriptions with several lines
    static std::string organized_row_text(const OrganizedTournament& tournament);
    static std::string joined_row_text(const JoinedTournament& tournament);
    static std::string tier_rewards_text(const std::vector<TierReward>& rewards);

private:
    void ready() override;
    Column& _add_section(Node& parent, std::string title);
    template <class Tournament>
    void _add_tournaments(Column& section, const char* name, std::vector<Tournament> tournaments);
    Tray* _add_featured_card(Column& section, const std::string& event_id);
    void _add_organized(const MyTournaments& mine);
    void _add_cash(Node& requests, const CashPayouts& payouts);
    void _add_partner(Node& requests, const PartnerApplication& application);
    /// Adds a button that opens the form and is replaced by it.
    Button& _offer(Node& home, std::string name, std::string text, OrganizerForm& form);
    void _make_gold(Button& button);

    Weak<Button> _gold; ///< the button for the main action; only one is gold at a time
    bool _is_loaded = false;
    Column& _page;
};
