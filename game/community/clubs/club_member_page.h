#pragma once
#include "engine/ui/containers.h"
#include "game/community/clubs/club_records.h"

class ClubMenuModal;
class ConfirmModal;
class Tray;

/// The page of the player's own club: its progress, its members, and what the player can do there.
class ClubMemberPage : public Column {
public:
    ClubMemberPage(ConfirmModal& question, ClubMenuModal& menu);
    void show_club(ClubRecord club);
    /// Call if the player isn't in a club.
    void forget();

    /// The player has left or disbanded the club.
    Signal<> left;

private:
    void _render();
    void _add_links();
    void _add_requests();
    void _add_members();
    void _add_management();

    Task<> _load_recruits();
    Task<> _open_chest(std::string week, std::string tier);
    Task<> _answer(ClubMember applicant);
    void _offer(const ClubMember& member);
    Task<> _act(std::string action);
    Task<> _leave();
    Task<> _disband();
    void _invite();

    Task<bool> _is_sure(std::string question, std::string message, std::string confirm_text);
    Task<bool> _perform(Task<CallResult> change);

    ConfirmModal& _question;
    ClubMenuModal& _menu;
    ClubRecord _club;
    ClubMember _chosen; ///< the member for whom the menu is open
    std::optional<ClubRecruits> _recruits;
    bool _is_loading_recruits = false;
    bool _is_opening_chest = false;
};
