#include "game/home/accounts/display_name_modal.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"

DisplayNameModal::DisplayNameModal()
{
    auto& content = lay_out();
    content.add<Label>("C'est ainsi que les autres te verront.", "BodyM").set_wrap(true);
    _name_field = &add_part<TextField>(content, "NameEdit", "Ton pseudo");
    _name_field->submitted.connect(this, [this] { _confirm(); });
    _error = &add_part<Label>(content, "ErrorLabel", "", "BodyS");
    _error->set_wrap(true);
    _error->override_theme("text", Tokens::color("accent_danger"));
    set_header("Choisis ton pseudo");
    set_actions("C'est moi", "Annuler");
    primary_pressed.connect(this, &DisplayNameModal::_confirm);
}

void DisplayNameModal::open()
{
    _confirmed_name.clear();
    _name_field->set_text("");
    set_optional_text(*_error, "");
    primary_button()->set_disabled(false);
    show();
    _name_field->grab_focus();
}

Task<std::string> DisplayNameModal::ask()
{
    open();
    co_return co_await _answered;
}

void DisplayNameModal::_confirm()
{
    const std::string name = trimmed(_name_field->text());
    if (const int length = text_length(name); length < MIN_LENGTH || length > MAX_LENGTH)
        return set_optional_text(*_error, tr("Entre %d et %d caractères.", MIN_LENGTH, MAX_LENGTH));
    primary_button()->set_disabled(true);
    _confirmed_name = name;
    dismiss();
}

void DisplayNameModal::_dismiss()
{
    hide();
    const std::string name = std::exchange(_confirmed_name, "");
    if (name.empty())
        cancelled.emit();
    else
        confirmed.emit(name);
    _answered.emit(name);
}
