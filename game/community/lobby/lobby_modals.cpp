/*
 * Builds two dialogs of a room: one with the actions for another player, one that asks before
 * leaving. Both only collect an answer: they hide themselves and emit a signal, and the lobby
 * screen carries it out. The first dialog holds two columns, the actions and the confirmation, of
 * which one is visible at a time. open() has to run before its signals mean anything, since it
 * stores the player's id and name.
 */
#include "game/community/lobby/lobby_modals.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/hasty_tap.h"
#include "game/table/hud/seats/voice_controls.h"

static Button& _add_button(
    Node& parent, std::string name, std::string text, std::string variation, std::string_view icon = "")
{
    auto& button = add_part<Button>(parent, std::move(name), "", std::move(variation));
    IconCatalog::decorate_button(button, std::move(text), icon, 24);
    return button;
}

// The two columns are initialised before the buttons that are added to them, so the order of the
// members in the class matters.
LobbySeatActionsModal::LobbySeatActionsModal()
    : _content(lay_out(360)),
      _actions(_content.add<Column>(12)),
      _confirmation(_content.add<Column>(12)),
      _transfer(_add_button(_actions, "TransferButton", "Lui confier le salon", "CtaSecondary", "emoji_crown")),
      _remove(_add_button(_actions, "RemoveButton", "Retirer du salon", "CtaDestructive", "exit")),
      _close(_add_button(_actions, "CloseButton", "Fermer", "CtaTertiary")),
      _question(_confirmation.add<Label>("", "BodyM")),
      _cancel(_add_button(_confirmation, "CancelButton", "Annuler", "CtaTertiary"))
{
    set_header("", false);
    // The title is a player's name, which must not be looked up as a text to translate. The
    // question contains the name too and has already gone through tr().
    find<Label>(TITLE_NODE)->set_translated(false);
    _question.set_wrap(true);
    _question.set_translated(false);
    auto& confirm = _add_button(_confirmation, "ConfirmButton", "Retirer", "CtaDestructive");
    // The cancel button was created in the initialiser list, before the confirm button. Moving it
    // to the end puts it after that button.
    _confirmation.move_child(_cancel, -1);

    _transfer.pressed.connect(this, [this] { _answer(transfer_requested); });
    _remove.pressed.connect(this, [this, &confirm] {
        _show_confirmation(true);
        // The confirm button appears just after a press on the remove button, so a quick second
        // tap could otherwise remove the player without a real confirmation.
        ignore_hasty_taps(confirm);
    });
    confirm.pressed.connect(this, [this] { _answer(kick_requested); });
    _cancel.pressed.connect(this, [this] { _show_confirmation(false); });
    _close.pressed.connect(this, &LobbySeatActionsModal::_dismiss);
}

void LobbySeatActionsModal::open(const std::string& user_id, const std::string& display_name, bool is_host)
{
    constexpr std::string_view MUTE = "VoiceMuteButton";
    // A mute button is made for one player, so the one from the previous opening has to go, even
    // if this opening then finds no action to offer.
    if (Node* former = _actions.find(MUTE))
        former->queue_free();
    auto* voices = find_service<VoiceControls>();
    auto mute = voices ? voices->make_mute_button(user_id) : nullptr;
    if (!mute && !is_host)
        return;
    if (mute) {
        mute->set_name(std::string(MUTE));
        _actions.add_child(std::move(mute), 0);
    }
    _transfer.set_visible(is_host);
    _remove.set_visible(is_host);
    _user_id = user_id;
    _display_name = display_name;
    set_header(display_name, false);
    show();
    // The modal may have been closed from the confirmation, as after a kick, and that column would
    // still be visible. This brings back the actions.
    _show_confirmation(false);
}

// Swaps the two columns and rebuilds the question with the current name. The focus goes to the
// cancel or the close button, so that a key press made by habit doesn't remove anyone. The panel
// is clamped last, since the columns differ in height.
void LobbySeatActionsModal::_show_confirmation(bool is_shown)
{
    _question.set_text(tr("Retirer %s du salon ? Il ne pourra plus y revenir.", _display_name));
    _actions.set_visible(!is_shown);
    _confirmation.set_visible(is_shown);
    (is_shown ? _cancel : _close).grab_focus();
    _clamp_panel();
}

void LobbySeatActionsModal::_answer(Signal<std::string>& answer)
{
    hide();
    // Emits a copy, so that a listener that opens the modal for another player doesn't change the
    // id while it is being delivered.
    answer.emit(std::string(_user_id));
}

/// From the confirmation, goes back to the actions.
void LobbySeatActionsModal::_dismiss()
{
    if (_confirmation.is_visible())
        _show_confirmation(false);
    else
        hide();
}

// ---------------------------------------------------------------------------------------------------------------------

LeaveLobbyConfirmModal::LeaveLobbyConfirmModal() : _message(lay_out(400).add<Label>("", "BodyM"))
{
    _message.set_wrap(true);
    set_header("Quitter le salon ?", false);
    set_actions("Quitter", "Rester");
    primary_pressed.connect(this, [this] {
        hide();
        confirmed.emit();
    });
}

void LeaveLobbyConfirmModal::open(bool is_host, bool is_alone)
{
    // Being alone only matters for the host: open(true, true) says that the room closes, while
    // open(false, true) gives the same text as for any other guest.
    _message.set_text(!is_host ? "Les autres joueurs seront prévenus que tu as quitté le salon."
            : is_alone         ? "Tu es seul dans le salon : le quitter le ferme."
                               : "Tu es l'hôte : si tu pars, la main passe à un autre joueur du salon.");
    show();
    tertiary_button()->grab_focus();
}
