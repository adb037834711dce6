#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/containers.h"
#include "game/connections/invitations/game_invitation_manager.h"
#include "game/interface/widgets/dialogs/modal_base.h"

class CheckBox;

/// Asks which players of the last match to invite to the next one, creates a room for them and invites them. Deleted
/// when it closes.
class RematchModal : public ModalBase {
public:
    using Target = GameInvitationManager::Target;
    static constexpr int EXPIRY_SECONDS = 30;

    RematchModal();
    /// Does nothing if there are no targets.
    void open(const std::vector<Target>& targets, std::string_view variant = "");
    Signal<std::string> rematch_created; ///< the match id of the new room, which the player is in

    void dismiss() override;
    bool can_dismiss_on_outside_click() const override { return !_is_busy; }

private:
    struct Choice {
        Target target;
        CheckBox* box;
        Label* state;
    };
    void ready() override;
    void leave() override;
    void _dismiss() override;
    void _add_choice(const Target& target);
    std::vector<Target> _chosen() const;
    void _refresh_action();
    void _set_busy(bool is_busy);
    void _count_down();
    Task<> _propose();
    void _show_result(const GameInvitationManager::Rematch& rematch);

    Label& _introduction;
    Grid& _rows;
    Label &_status, &_countdown;
    std::vector<Choice> _choices;
    std::string _variant;
    Timer _next_second;
    int _seconds_left = 0;
    bool _is_busy = false;
};
