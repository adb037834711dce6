#pragma once
#include "game/navigation/doors.h"
#include "game/navigation/list_page.h"
#include "game/tournaments/tournament_records.h"

class OrganizerForm;

/// The tournaments that the player organises or has joined, and what organisers ask of the game's staff.
class CommunityMyTournamentsScreen : public ListPage, public MyTournamentsDoor {
public:
    CommunityMyTournamentsScreen();

    Task<> load_async();
    void render(const MyTournaments& mine);

    // What is said of them, on several lines
    static std::string organized_row_text(const OrganizedTournament& tournament);
    static std::string joined_row_text(const JoinedTournament& tournament);
    static std::string tier_rewards_text(const std::vector<TierReward>& rewards);

private:
    void ready() override;
    Column& _add_section(std::string title);
    void _add_organized(const MyTournaments& mine);
    void _add_cash(const CashPayouts& payouts);
    void _add_partner(const PartnerApplication& application);
    /// The form takes the button's place.
    void _offer(Node& home, std::string name, std::string text, std::string variation,
        std::function<std::unique_ptr<OrganizerForm>()> make_form);
    void _reload_after(OrganizerForm& form);

    bool _is_loaded = false;
    Column& _page;
};
