/*
 * Builds the dialog that puts the terms to the player before the first match: an introduction,
 * three short points, links to the full texts and two answers. The constructor lays out the
 * content and wires both answers. Accepting stores the answer through TermsAcceptance and then
 * closes the dialog, while declining is just passed on as a signal for the listener to act on.
 */
#include "game/home/menus/terms/terms_acceptance_modal.h"
#include "engine/platform/device.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/home/menus/terms/legal_links.h"
#include "game/home/menus/terms/terms_acceptance.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/part.h"

static void _add_point(Node& content, std::string icon, std::string text)
{
    auto& point = content.add<IconLabel>(std::move(icon), std::move(text), "BodyS");
    point.set_icon_side(22);
    point.set_tint_token("accent_primary");
    point.label().set_wrap(true);
    point.label().set_horizontal(Align::FILL, 1);
    point.label().override_theme("text", Color());
}

static void _add_link(Node& content, std::string name, std::string text, std::string address)
{
    auto& link = add_part<Button>(content, std::move(name), std::move(text), "FlatButton");
    // The address is captured by value, because the parameter is long gone when the button is
    // pressed.
    link.pressed.connect(&link, [address] { service<Device>().open_address(address); });
}

TermsAcceptanceModal::TermsAcceptanceModal()
{
    auto& content = lay_out(560);
    content.add<Label>("En continuant, tu acceptes les conditions d'utilisation. L'essentiel :", "BodyM")
        .set_wrap(true);
    _add_point(content, "friends", "On joue dans le respect de tous : ni insultes, ni triche.");
    _add_point(content, "human", "En ligne, les autres joueurs voient ton pseudo, ton image et tes résultats.");
    _add_point(content, "save", "Tes réglages et tes parties sauvegardées restent sur cet appareil.");
    auto& links = content.add<Flow>();
    // The terms address decides for both links: if it is empty, the privacy link is hidden too.
    links.set_visible(!LegalLinks::terms_url().empty());
    _add_link(links, "TermsButton", "Conditions d'utilisation", LegalLinks::terms_url());
    _add_link(links, "PrivacyPolicyButton", "Politique de confidentialité", LegalLinks::privacy_policy_url());

    set_header("Avant de jouer", false);
    set_actions("J'accepte et je continue", "Quitter");
    primary_pressed.connect(this, [this] {
        // Saving comes first, so that a listener of accepted already finds the answer stored;
        // dismissing comes last, since it ends the dialog.
        TermsAcceptance::accept();
        accepted.emit();
        dismiss();
    });
    tertiary_pressed.connect(this, [this] { declined.emit(); });
}

void TermsAcceptanceModal::_dismiss()
{
    hide();
    // Deletion is queued, not immediate: a dismissal can start in the dialog's own button handler,
    // which still has to return.
    queue_free();
}
