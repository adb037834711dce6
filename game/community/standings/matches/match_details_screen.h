#pragma once
#include "game/connections/online/calls/records.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"

class Section;

/// One of the player's finished matches: their result, the course of the match, all players' ranks, and a rematch.
class MatchDetailsScreen : public ListPage, public MatchDetailsDoor {
public:
    static constexpr int MAX_LOOKUP_PAGES = 5;

    MatchDetailsScreen();

private:
    void ready() override;
    Task<> _look_up(std::string match_id);
    void _fail(std::string message);
    void _show(const MatchDetails& match);
    void _show_course(Node& tray, const MatchDetails& match);
    void _add_player(Node& tray, const MatchPlayer& player);
    void _offer_rematch();

    std::string _match_id, _variant;
    std::vector<MatchPlayer> _players;
    Button& _rematch;
};
