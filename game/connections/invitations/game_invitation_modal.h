#pragma once
#include "engine/ui/containers.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/dialogs/modal_base.h"

class Avatar;

/// Asks over whatever is on screen whether the player comes into another's room: about one invitation at a time.
class GameInvitationModal : public ModalBase {
public:
    GameInvitationModal();

    /// `in_game`: he is playing, and only hears of it.
    void open(const GameInvitation& invitation, bool in_game);
    /// Which one it is about, also while another question comes first; "" when it is closed.
    const std::string& invitation_id() const { return _invitation_id; }
    /// There is nothing to answer any more.
    void show_error(const std::string& message);
    void close();

    /// It stays open until whoever has passed the answer on closes it.
    Signal<std::string> accepted, declined;
    Signal<> closed;

    void dismiss() override;
    /// It comes while the player is busy with something else: what he was about to press does not close it.
    bool can_dismiss_on_outside_click() const override;

private:
    void _dismiss() override;
    void _press_tertiary() override { _answer(declined); }
    void _answer(Signal<std::string>& answer);
    void _offer(bool can_answer, std::string stay_text = "");

    Row& _letter;
    Avatar& _avatar;
    Column& _texts;
    Label &_body, &_details, &_error;
    Button& _stay;
    std::string _invitation_id;
    bool _is_busy = false;
    std::int64_t _opened_at = 0; ///< by the game's clock, in milliseconds
};
