/*
 * Asks for a new group name and hands it to the caller through `answered`. `ask` and `show_error`
 * both open the dialog by `_open`, which resets the answer; `_save` stores the trimmed name, and
 * `_dismiss` emits it, or an empty text if nothing was saved.
 */
#include "game/community/groups/rename_group_modal.h"
#include "engine/base/text.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"
#include "game/shared/identity/group_rules.h"

RenameGroupModal::RenameGroupModal()
    : _name(add_part<TextField>(lay_out(), "NameEdit", "Nom du groupe")),
      _error(add_part<Label>(*content_box(), "ErrorLabel", "", "BodyS"))
{
    hide();
    _name.set_most_characters(GroupRules::MAX_GROUP_NAME_LENGTH);
    _name.changed.connect(this, &RenameGroupModal::_refresh);
    _name.submitted.connect(this, &RenameGroupModal::_save);
    _error.set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));
    set_header("Renommer le groupe");
    set_actions("Enregistrer", "Annuler");
    primary_pressed.connect(this, &RenameGroupModal::_save);
}

Task<std::string> RenameGroupModal::ask(std::string current_name)
{
    _name.set_text(current_name);
    set_optional_text(_error, "");
    _open();
    _name.grab_focus();
    co_return co_await answered;
}

void RenameGroupModal::show_error(const std::string& message)
{
    set_optional_text(_error, message);
    // The typed name stays in the field, and the next answer again arrives through `answered`.
    _open();
}

void RenameGroupModal::_open()
{
    _answer.clear();
    _is_pending = true;
    _refresh();
    show();
}

void RenameGroupModal::_refresh()
{
    primary_button()->set_disabled(text_length(trimmed(_name.text())) < GroupRules::MIN_GROUP_NAME_LENGTH);
}

void RenameGroupModal::_save()
{
    // Submitting from the text field doesn't go through the button, so a name that is too short
    // has to be stopped here.
    if (primary_button()->is_disabled())
        return;
    _answer = trimmed(_name.text());
    dismiss();
}

void RenameGroupModal::_dismiss()
{
    hide();
    // Gives at most one answer per opening. The copy protects it from a listener that opens the
    // dialog again, which clears `_answer`.
    if (std::exchange(_is_pending, false))
        answered.emit(std::string(_answer));
}
