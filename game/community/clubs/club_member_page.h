#pragma once
#include "engine/ui/containers.h"
#include "game/community/clubs/club_records.h"

class ClubMenuModal;
class ConfirmModal;
class Tray;

/// The player's own club: what its members reach, who they are, and what he may do there.
class ClubMemberPage : public Column {
public:
    ClubMemberPage(ConfirmModal& question, ClubMenuModal& menu);
    void show_club(ClubRecord club);
    /// He is in none.
    void forget();

    /// By his own wish he is in it no more.
    Signal<> left;

private:
    void _render();
    void _add_ways();
    void _add_requests();
    void _add_members();
    void _add_orders();

    Task<> _load_recruits();
    Task<> _open_chest(std::string week, std::string tier);
    Task<> _answer(ClubMember who);
    void _offer(const ClubMember& member);
    Task<> _act(std::string what);
    Task<> _leave();
    Task<> _disband();
    void _invite();

    Task<bool> _is_sure(std::string question, std::string message, std::string confirm_text);
    Task<bool> _done(Task<CallResult> change);

    ConfirmModal& _question;
    ClubMenuModal& _menu;
    ClubRecord _club;
    ClubMember _chosen; ///< for whom the menu is open
    std::optional<ClubRecruits> _recruits;
    bool _is_loading_recruits = false;
    bool _is_opening_chest = false;
};
