/*
 * Lets organisers send a partner application, an account for cash prizes or a sponsor's banner to
 * the back end. `OrganizerForm` holds the common path: a press of the button starts `_send()`,
 * which asks the form's `fault()` first, awaits its `send()` only if that is empty, and then shows
 * the error or emits `sent`. The derived forms supply the fields and the call. Fields are added by
 * member initializers, so their order in the column is that of the declarations in the header, and
 * `add_send_button()` has to come last, in the constructor body.
 */
#include "game/prizes/tournaments/organizer_forms.h"
#include "engine/base/text.h"
#include "engine/gpu/texture.h"
#include "engine/images/codec.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/ui/widgets/drop_down.h"
#include "engine/ui/widgets/picture.h"
#include "engine/ui/widgets/text_field.h"
#include "game/community/faces/image_picker.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include <charconv>

static CommunityTournaments& _tournaments()
{
    return service<CommunityTournaments>();
}

OrganizerForm::OrganizerForm(std::string name, std::string explanation) : Column(8)
{
    set_name(std::move(name));
    if (!explanation.empty())
        add<Paragraph>(std::move(explanation), "Caption");
}

TextField& OrganizerForm::add_field(std::string name, std::string placeholder, int most_characters)
{
    auto& field = add_part<TextField>(*this, std::move(name), std::move(placeholder));
    field.set_minimum_size({0, tournament_page::TOUCH});
    field.set_most_characters(most_characters);
    return field;
}

// `_error` and `_button` are null until this has run, so a form has to call it in its constructor
// before `send_button()` or `show_error()` can be used.
void OrganizerForm::add_send_button(std::string error_name, std::string button_name, std::string text)
{
    _error = &tournament_page::add_error(*this, std::move(error_name));
    _button = &tournament_page::add_button(
        *this, std::move(button_name), std::move(text), "CtaPrimary", tournament_page::CTA);
    _button->pressed.connect(this, [this] { _send(); });
}

void OrganizerForm::show_error(std::string fault)
{
    set_optional_text(*_error, std::move(fault));
}

Task<> OrganizerForm::_send()
{
    if (const std::string why = fault(); !why.empty())
        co_return show_error(why);
    // The button stays disabled while the call runs, so a second press can't send the same form
    // twice.
    _button->set_disabled(true);
    const CallResult result = co_await send();
    _button->set_disabled(false);
    show_error(result.ok ? "" : CommunityTournaments::error_text(result.error));
    // Listeners run last, when the button works again and the error of an earlier try has been
    // replaced.
    if (result.ok)
        sent.emit();
}

// ---------------------------------------------------------------------------------------------------------------------

PartnerApplicationForm::PartnerApplicationForm()
    : OrganizerForm("PartnerForm",
          "Tamo Ludo vérifie ta page avant de répondre. On ne te demande ni téléphone ni pièce d'identité."),
      _message(add_part<TextArea>(*this, "PartnerMessage", "Pourquoi toi ? (300 caractères maximum)"))
{
    _followers.set_keyboard(KeyboardKind::NUMBER);
    _message.set_minimum_size({0, 96});
    add_send_button("PartnerError", "PartnerSend", "Envoyer ma demande");
}

// Only the number of followers can fail here. The message is cut to 300 characters because its
// text area, unlike the other fields, is given no limit.
PartnerForm PartnerApplicationForm::values(std::string_view link, std::string_view followers, std::string_view city,
    std::string_view country, std::string_view message)
{
    constexpr int LONGEST_MESSAGE = 300;
    PartnerForm form{
        trimmed(link), trimmed(city), trimmed(country), text_part(trimmed(message), 0, LONGEST_MESSAGE), -1};
    std::string digits(followers);
    // French texts often group digits with a no-break space, so it goes as well as the plain one.
    // "1 200", "1.200" and "1,200" all become "1200"; as the separators are simply dropped, "1.5"
    // becomes "15".
    for (const char* blank : {" ", "\u00a0", ".", ","})
        digits = replaced(digits, blank, "");
    int count = 0;
    const char* end = digits.data() + digits.size();
    // Both parts of the result have to match: the end is reached, and there is no error. "1,2k"
    // has become "12k" and stops at the k. "9999999999" is read to its end but overflows an int.
    // Both keep the -1 from above, as does an empty field.
    if (!digits.empty() && std::from_chars(digits.data(), end, count) == std::from_chars_result{end, {}})
        form.followers = count;
    return form;
}

PartnerForm PartnerApplicationForm::_values() const
{
    return values(_link.text(), _followers.text(), _city.text(), _country.text(), _message.text());
}

std::string PartnerApplicationForm::fault() const
{
    // Tests for any negative number, not just -1, as a typed "-5" is parsed without an error.
    return _values().followers < 0 ? CommunityTournaments::error_text("invalid_followers") : "";
}

Task<CallResult> PartnerApplicationForm::send()
{
    return _tournaments().apply_partner_async(_values());
}

// ---------------------------------------------------------------------------------------------------------------------

PaymentDetailsForm::PaymentDetailsForm(const CashPayouts& payouts)
    : OrganizerForm("CashForm"),
      _operator(add_part<DropDown>(*this, "CashOperator"))
{
    _phone.set_keyboard(KeyboardKind::PHONE);
    _operator.set_minimum_size({0, tournament_page::TOUCH});
    for (const auto& choice : CommunityTournaments::CASH_OPERATOR_CHOICES)
        _operator.add_item(choice.first);
    // Index 1 has to be the place of "TMONEY" in `CASH_OPERATOR_CHOICES`. Without saved details,
    // or with another operator, the first choice is selected. The name and the number aren't
    // filled in, even if details exist.
    _operator.choose_index(payouts.details && payouts.details->operator_id == "TMONEY" ? 1 : 0);
    add_send_button(
        "CashError", "CashSave", payouts.details ? "Changer mes coordonnées" : "Enregistrer mes coordonnées");
}

Task<CallResult> PaymentDetailsForm::send()
{
    // A negative index would become a huge `std::size_t` below, so it counts as the first choice.
    const int chosen = std::max(0, _operator.chosen_index());
    return _tournaments().set_payment_details_async(_holder.text(), _phone.text(),
        std::string(CommunityTournaments::CASH_OPERATOR_CHOICES[std::size_t(chosen)].second));
}

// ---------------------------------------------------------------------------------------------------------------------

SponsorProposalForm::SponsorProposalForm(std::string event_id)
    : OrganizerForm("SponsorForm",
          "Ton sponsor s'affichera sur la fiche et la carte du tournoi, à côté des sponsors Tamo Ludo, après "
          "validation "
          "par Tamo Ludo."),
      _event_id(std::move(event_id)),
      _preview(add_part<Picture>(*this, "SponsorPreview")),
      _picker(add_part<ImagePicker>(*this, "SponsorImagePicker"))
{
    _preview.set_minimum_size({0, 90});
    _preview.hide();
    _picker.title = "Choisir une bannière";
    _picker.picked.connect(this, [this](const std::string& file, const std::string&) { set_sponsor_banner(file); });
    _picker.failed.connect(
        this, [this](const std::string& error) { show_error(CommunityTournaments::error_text(error)); });
    _pick.pressed.connect(&_picker, &ImagePicker::open);
    add_send_button("SponsorError", "SponsorSend", "Envoyer à Tamo Ludo");
}

// Takes `file` by value because the coroutine goes on after the `picked` handler has returned,
// when a reference could be dangling. If the preparation fails, the banner chosen before stays in
// `_webp` and in the preview.
Task<> SponsorProposalForm::set_sponsor_banner(std::string file)
{
    const auto banner =
        co_await service<Worker>().run([file] { return CommunityTournaments::prepare_sponsor_banner(file); });
    if (!banner.ok)
        co_return show_error(CommunityTournaments::error_text(banner.error));
    _webp = banner.webp;
    // Decodes the prepared bytes instead of `file`, so that the player sees the banner as it will
    // be sent, cut and compressed.
    _preview.set_texture(std::make_shared<Texture>(decode_image(_webp)));
    _preview.show();
    show_error("");
}

std::string SponsorProposalForm::fault() const
{
    return _webp.empty() ? "Choisis d'abord la bannière du sponsor." : "";
}

Task<CallResult> SponsorProposalForm::send()
{
    return _tournaments().propose_sponsor_async(_event_id, _name.text(), _link.text(), _webp);
}
