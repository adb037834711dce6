#pragma once
#include "game/community/clubs/club_records.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/list_page.h"

class ClubMemberPage;

/// Shows the player's own club with all actions, or another club that they can join. Players without a club can find or
/// create one here.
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
    /// True if the screen shows the player's own club.
    bool _is_own() const;

    void _render();
    void _show_own(const ClubRecord& club);
    void _show_other(const ClubRecord& club);
    void _add_join_button(const ClubRecord& club);
    void _show_pending(const ClubCard& club);
    void _show_offers();
    /// Adds a button that can't be pressed again until its task has ended.
    void _add_action(std::string text, std::string variation, Task<> (ClubScreen::*work)(), bool is_possible = true);

    Task<> _join();
    Task<> _cancel_request();
    void _press_empty();

    std::string _group_id, _tag, _ref; ///< the club to show, and the code of the player who sent the link
    FoundClub _viewed;
    bool _has_begun = false, _is_loaded = false;
    bool _is_busy = false;
    Column& _page;
    ClubMemberPage& _own;
};
