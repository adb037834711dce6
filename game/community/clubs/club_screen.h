#pragma once
#include "game/community/clubs/club_records.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"

class ClubMemberPage;

/// A club: the player's own with all that he can do there, or another that he may join. Without one, the ways to one.
class ClubScreen : public ListPage, public ClubDoor {
public:
    ClubScreen();

private:
    void ready() override;
    Task<> _begin();
    Task<> _load();
    Task<> _follow();
    Task<> _look_up();
    void _forget_target();
    bool _has_target() const { return !_group_id.empty() || !_tag.empty(); }
    /// It shows the club that the player is in.
    bool _is_own() const;

    void _render();
    void _show_own(const ClubRecord& club);
    void _show_other(const ClubRecord& club);
    void _add_way_in(const ClubRecord& club);
    void _show_pending(const ClubCard& club);
    void _show_ways();
    /// A button that can't be pressed again before its work is done.
    void _add_action(std::string text, std::string variation, Task<> (ClubScreen::*work)(), bool is_possible = true);

    Task<> _join();
    Task<> _cancel_request();
    void _press_empty();

    std::string _group_id, _tag, _ref; ///< what it was asked to show, and the code of whoever has invited the player
    FoundClub _viewed;
    bool _has_begun = false, _is_loaded = false;
    bool _is_busy = false;
    Column& _page;
    ClubMemberPage& _own;
};
