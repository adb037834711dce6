#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/dialogs/modal_base.h"

class Avatar;

/// Asks over any screen whether the player accepts an invitation to a private room. Shows one invitation at a time.
class GameInvitationModal : public ModalBase {
public:
    GameInvitationModal();

    /// With `in_game`, the player is playing and can't accept, so the popup only informs them.
    void open(const GameInvitation& invitation, bool in_game);
    /// Returns the shown invitation's id, even while the popup is hidden behind another question, or "" if it is
    /// closed.
    const std::string& invitation_id() const { return _invitation_id; }
    /// Shows the error, with a button to close the popup in place of those to answer.
    void show_error(const std::string& message);
    void close();

    /// These carry the id of the invitation. The popup stays open until the listener has handled the answer and closes
    /// it.
    Signal<std::string> accepted, declined;
    Signal<> closed;

    void dismiss() override;
    /// False at first: the popup appears while the player does something else, and their next press isn't meant for it.
    bool can_dismiss_on_outside_click() const override;

private:
    void _dismiss() override;
    void _press_tertiary() override { _answer(declined); }
    void _answer(Signal<std::string>& answer);
    void _show_buttons(bool can_answer, std::string stay_text = "");

    Row& _letter;
    Avatar& _avatar;
    Column& _texts;
    Label &_body, &_details, &_error;
    Button& _stay; ///< closes the popup without an answer
    std::string _invitation_id;
    bool _is_busy = false;
    std::int64_t _opened_at = 0; ///< by the game's clock, in milliseconds
};
