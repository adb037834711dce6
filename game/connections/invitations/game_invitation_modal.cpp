/*
 * Fills the invitation popup and turns presses into answers. open() stores the invitation's id and
 * offers either the two answer buttons or a single one to leave. An answer marks the popup busy
 * and emits the id; dismiss() then does nothing until close(), show_error() or another open()
 * clears the mark. _dismiss() empties the id, which is how others see that the popup is closed,
 * and emits `closed`.
 */
#include "game/connections/invitations/game_invitation_modal.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/hasty_tap.h"
#include "game/ludo/rules/freestyle_variant.h"

// Members are initialized in the order of their declaration in the class, so `_letter` must stay
// declared before `_avatar` and `_texts`, and `_texts` before the labels.
GameInvitationModal::GameInvitationModal()
    : _letter(lay_out(400).add<Row>(16)),
      _avatar(_letter.add<Avatar>(Avatar::S60)),
      _texts(_letter.add<Column>(12)),
      _body(add_part<Label>(_texts, "BodyLabel", "", "BodyM")),
      _details(add_part<Label>(_texts, "DetailsLabel", "", "BodyS")),
      _error(add_part<Label>(_texts, "ErrorLabel", "", "BodyM")),
      _stay(add_part<Button>(*find(ACTIONS_NODE), "StayButton", "", "CtaPrimary"))
{
    _texts.set_horizontal(Align::FILL, 1);
    for (Label* label : {&_body, &_details, &_error}) {
        label->set_wrap(true);
        label->set_translated(false); // they contain players' names
    }
    _stay.set_horizontal(Align::FILL, 1);
    _stay.pressed.connect(this, &GameInvitationModal::dismiss);
    primary_pressed.connect(this, [this] { _answer(accepted); });
    set_header("Invitation à jouer", false);
    set_actions("Rejoindre", "Refuser");
}

void GameInvitationModal::open(const GameInvitation& invitation, bool in_game)
{
    const std::string sender = invitation.sender_name.empty() ? tr("Un ami") : invitation.sender_name;
    _invitation_id = invitation.invitation_id;
    _is_busy = false;
    _opened_at = tree().clock().milliseconds();
    _avatar.set_identity(sender);
    _avatar.set_user_id(invitation.sender_id);
    _avatar.set_seat_id(0);
    set_optional_text(_error, "");
    // A negative count means that it isn't known: 2 of 4 gives "2 / 4 joueurs", -1 of 4 gives "4
    // joueurs".
    const std::string people = invitation.player_count >= 0
        ? tr("%d / %d joueurs", invitation.player_count, invitation.max_players)
        : tr("%d joueurs", invitation.max_players);
    const auto* variant = FreestyleVariant::info(invitation.game_mode);
    _details.set_text(variant ? tr(variant->name) + "\n" + people : tr("Tamo Ludo\n%s", people));
    // Being in a game is tested first, so it hides whether the room is still open.
    if (in_game) {
        _body.set_text(tr("%s vous invite à jouer.\n\nVous êtes actuellement en partie.", sender));
        _show_buttons(false, "Continuer ma partie");
    } else if (!invitation.joinable) {
        _body.set_text(tr("%s vous invitait à jouer.\n\nCette partie n'est plus disponible.", sender));
        _show_buttons(false, "Fermer");
    } else {
        _body.set_text(tr("%s vous invite à jouer.", sender));
        _show_buttons(true);
    }
    show();
    for (Button* button : {primary_button(), tertiary_button(), &_stay})
        ignore_hasty_taps(*button);
}

/// Shows the buttons to answer, or else a single one to go on.
void GameInvitationModal::_show_buttons(bool can_answer, std::string stay_text)
{
    for (Button* button : {primary_button(), tertiary_button()}) {
        button->set_visible(can_answer);
        // _answer() has disabled them if an earlier invitation was answered.
        button->set_disabled(false);
    }
    set_optional_text(_stay, std::move(stay_text));
    _clamp_panel();
}

void GameInvitationModal::_answer(Signal<std::string>& answer)
{
    // A press during closing must not set the mark, hence the order. exchange() returns the old
    // value, so a second press ends here.
    if (is_closing() || std::exchange(_is_busy, true))
        return;
    primary_button()->set_disabled(true);
    tertiary_button()->set_disabled(true);
    // Passes a copy, because a listener may call close(), which can clear `_invitation_id` during
    // the emission.
    answer.emit(std::string(_invitation_id));
}

void GameInvitationModal::show_error(const std::string& message)
{
    _is_busy = false;
    set_optional_text(_error, message);
    _show_buttons(false, "Fermer");
}

void GameInvitationModal::close()
{
    // Must come first, since dismiss() ignores a busy popup. A popup that is hidden but still has
    // an id is ended directly; without an id, nothing happens and `closed` isn't emitted again.
    _is_busy = false;
    if (is_visible())
        dismiss();
    else if (!_invitation_id.empty())
        _dismiss();
}

bool GameInvitationModal::can_dismiss_on_outside_click() const
{
    constexpr std::int64_t SURPRISE_MS = 1000;
    // Opened at 5000, it refuses a click at 6000 and accepts one at 6001, unless an answer is
    // pending.
    return !_is_busy && tree().clock().milliseconds() - _opened_at > SURPRISE_MS;
}

void GameInvitationModal::dismiss()
{
    if (!_is_busy)
        ModalBase::dismiss();
}

void GameInvitationModal::_dismiss()
{
    hide();
    _invitation_id.clear();
    closed.emit();
}
