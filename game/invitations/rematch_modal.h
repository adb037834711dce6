#pragma once
#include "engine/scene/timer.h"
#include "game/invitations/game_invitation_manager.h"
#include "game/widgets/dialogs/modal_base.h"

class CheckBox;

/// Asks whom of the last match to invite to the next one, opens a room for them and invites them. For one use.
class RematchModal : public ModalBase {
public:
    using Target = GameInvitationManager::Target;
    static constexpr int EXPIRY_SECONDS = 30;

    RematchModal();
    /// Stays closed when there is nobody.
    void open(const std::vector<Target>& targets);
    Signal<std::string> rematch_created; ///< the match of the new room, which the player is in

    bool can_dismiss_on_outside_click() const override { return !_is_busy; }

private:
    bool _is_busy = false;
};
