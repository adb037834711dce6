/*
 * Collects a reason and optional details, and sends them as a report on a player or on a single
 * message. Both open_for_ methods fill _subject and go through _open(), which resets the form. The
 * button group holds the chosen reason, and _show_reason() carries it over to the check marks and
 * the send button. _send() tells the two kinds of report apart by whether message_id is empty, and
 * closes the modal once the report has gone through.
 */
#include "game/connections/safety/report_modal.h"
#include "engine/base/flow.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/text_field.h"
#include "game/connections/friends/social_manager.h"
#include "game/interface/display/notices.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/tray.h"

static constexpr std::pair<const char*, const char*> REASONS[] = {
    {"HARASSMENT", "Harcèlement ou insultes"},
    {"CHEATING", "Triche"},
    {"INAPPROPRIATE_NAME", "Pseudo inapproprié"},
    {"INAPPROPRIATE_AVATAR", "Photo de profil inappropriée"},
    {"INAPPROPRIATE_MESSAGE", "Message inapproprié"},
    {"SPAM", "Spam"},
    {"OTHER", "Autre"},
};

ReportModal::ReportModal()
    : _subtitle(add_part<Label>(lay_out(420), "SubtitleLabel", "", "BodyS")),
      _reasons(std::make_shared<ButtonGroup>()),
      _details(add_part<TextField>(*content_box(), "DetailsEdit", "Tu veux en dire plus ?")),
      _error(add_part<Label>(*content_box(), "ErrorLabel", "", "BodyS"))
{
    hide();
    _subtitle.set_wrap(true);
    // The subtitle arrives translated and can contain a player's name or message, which must not
    // be translated again.
    _subtitle.set_translated(false);
    auto& list = add_part<Tray>(*content_box(), "ReasonList", 14.f);
    // The member initializers have already added the details field and the error label. Without
    // this move, the reasons would stand below them.
    content_box()->move_child(list, 1);
    for (const auto& [code, label] : REASONS) {
        // The code becomes the name of the row, from which _send() reads it back.
        auto& reason = add_part<ListRow>(list, code, label);
        reason.set_toggle(true);
        reason.set_group(_reasons);
    }
    _reasons->changed.connect(this, &ReportModal::_show_reason);
    _details.set_most_characters(MAX_DETAILS_LENGTH);
    _error.set_wrap(true);
    _error.override_theme("text", Tokens::color("accent_danger"));
    set_header("");
    expect_name_in_header();
    set_actions("Signaler", "Annuler");
    primary_pressed.connect(this, &ReportModal::_send);
}

void ReportModal::open_for_player(const std::string& user_id, const std::string& display_name)
{
    // Leaves message_id empty, which makes _send() report the player and not a message.
    _subject = {user_id};
    _open(tr("Signaler %s", display_name),
        tr("Votre signalement est transmis à l'équipe. Il n'entraîne aucun blocage automatique."));
}

static std::string _shortened(const std::string& text)
{
    constexpr int LONGEST = 60;
    const std::string shown = trimmed(text);
    // The ellipsis counts toward the limit: a text of 61 characters becomes its first 59 and "…",
    // 60 in all.
    return text_length(shown) <= LONGEST ? shown : text_part(shown, 0, LONGEST - 1) + "…";
}

void ReportModal::open_for_message(const std::string& user_id, const std::string& display_name,
    const std::string& channel_id, const std::string& message_id, const std::string& message_text)
{
    _subject = {user_id, channel_id, message_id, message_text};
    _open(tr("Signaler un message"), tr("De %s : « %s »", display_name, _shortened(message_text)));
}

void ReportModal::_open(const std::string& title, const std::string& subtitle)
{
    // Clears the choice of an earlier opening, so the send button starts out disabled.
    if (Button* chosen = _reasons->chosen())
        chosen->set_on(false);
    _show_reason();
    _details.set_text("");
    set_optional_text(_error, "");
    _subtitle.set_text(subtitle);
    set_header(title);
    show();
}

void ReportModal::_show_reason()
{
    for (ListRow* reason : all<ListRow>())
        reason->set_check(reason->is_on());
    // Needs a chosen reason and no report under way. _send() therefore calls this method after
    // each change of _is_sending.
    primary_button()->set_disabled(_is_sending || !_reasons->chosen());
}

void ReportModal::close()
{
    hide();
    queue_free();
}

static std::string _text_of(const std::string& error)
{
    if (error == "rate_limited")
        return "Trop de signalements envoyés récemment.";
    if (error == "account_required")
        return "Créez un compte pour signaler un joueur.";
    return error == "invalid_payload" ? "Signalement incomplet." : "L'envoi a échoué. Réessayez.";
}

Task<> ReportModal::_send()
{
    const Button* reason = _reasons->chosen();
    if (!reason)
        co_return;
    Raised sending(_is_sending);
    _show_reason();
    auto& social = service<SocialManager>();
    const std::string code = reason->name(), details = _details.text();
    // Copies the subject before the first wait, so the report doesn't depend on the member while
    // the call is running.
    const auto [user_id, channel_id, message_id, message_text] = _subject;
    const CallResult sent = message_id.empty()
        ? co_await social.report_player_async(user_id, code, details)
        : co_await social.report_message_async(user_id, code, details, channel_id, message_id, message_text);
    // Lowered by hand, before the object goes out of scope, so that the next line can enable the
    // button for another try.
    sending.lower();
    _show_reason();
    // After a failure the modal stays open with the reason and the details as they were.
    if (!sent.ok)
        co_return set_optional_text(_error, _text_of(sent.error));
    if (auto* notices = find_service<Notices>())
        notices->notify_local("Merci, c'est transmis", "L'équipe va regarder.", "LOCAL");
    // Emitted before close(), which queues this node for deletion.
    reported.emit();
    close();
}
