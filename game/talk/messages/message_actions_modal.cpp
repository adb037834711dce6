/*
 * Offers the actions that are possible for one message, below a short preview of it. The
 * constructor makes all buttons, and open_for decides which of them are visible. A press only
 * emits the name of the action, which the listener has to carry out, and then dismisses the modal,
 * which deletes it.
 */
#include "game/talk/messages/message_actions_modal.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/part.h"

// The members are initialized in the order of their declaration. _content must stay first, because
// the others are added to it, and the order of the buttons is also their order on the screen.
MessageActionsModal::MessageActionsModal()
    : _content(lay_out(360)),
      _preview(add_part<Label>(_content, "PreviewLabel", "", "BodyM")),
      _copy(_add_action("CopyButton", "Copier", "content-copy", "CtaSecondary", "copy")),
      _retry(_add_action("RetryButton", "Réessayer", "replay", "CtaSecondary", "retry")),
      _delete(_add_action("DeleteButton", "Supprimer", "trash", "CtaDestructive", "delete")),
      _report(_add_action("ReportButton", "Signaler", "flag", "CtaTertiary", "report"))
{
    _preview.set_wrap(true);
    _preview.set_translated(false);
}

Button& MessageActionsModal::_add_action(
    std::string name, std::string text, std::string_view icon, std::string variation, const std::string& action)
{
    auto& button = add_part<Button>(_content, std::move(name), "", std::move(variation));
    IconCatalog::decorate_button(button, std::move(text), icon, 24);
    // The action is copied, because the reference ends with this call while the handler lives on
    // with the button.
    button.pressed.connect(this, [this, action] {
        // A second press while the modal is closing must not choose another action.
        if (is_closing())
            return;
        // A listener may delete the modal during the signal. The weak pointer tells whether it
        // still exists before it is dismissed.
        const Weak<MessageActionsModal> self(this);
        action_chosen.emit(action);
        if (self)
            dismiss();
    });
    return button;
}

/// Returns the text on one line, shortened if necessary.
static std::string _preview_of(const std::string& text)
{
    // Line breaks become spaces before the length is measured, so that the result fits on one
    // line.
    const std::string line = trimmed(replaced(text, "\n", " "));
    if (text_length(line) <= MessageActionsModal::PREVIEW_LENGTH)
        return line;
    // A text of 200 characters keeps its first 159, and the ellipsis makes it 160.
    return text_part(line, 0, MessageActionsModal::PREVIEW_LENGTH - 1) + "…";
}

void MessageActionsModal::open_for(
    const ChannelMessage& message, bool is_own, bool can_retry, bool can_delete, bool can_report)
{
    auto& title = *find<Label>(TITLE_NODE);
    title.set_variation("TitleS"); // a whole name fits on its line
    // The title can contain a player's name, so its fixed part is translated below and the label
    // leaves it alone.
    title.set_translated(false);
    set_header(is_own ? tr("Votre message")
                      : tr("Message de %s", service<PlayerIdentity>().resolve(message.sender_id, message.username)));
    _preview.set_text(tr("« %s »", _preview_of(message.text)));
    // Without text there is nothing to copy. The caller decides about the other actions.
    _copy.set_visible(!message.text.empty());
    _retry.set_visible(can_retry);
    _delete.set_visible(can_delete);
    _report.set_visible(can_report);
    show();
}

void MessageActionsModal::close()
{
    hide();
    // The deletion is queued, because this can run inside the signal of one of the modal's own
    // buttons.
    queue_free();
}
