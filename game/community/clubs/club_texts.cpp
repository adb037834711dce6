/*
 * Turns the codes, amounts and times of clubs into texts for the player. Fixed texts stand in
 * tables of pairs that _text_of searches and translates; it returns "" for an unknown key, and
 * each caller decides whether to pass that on or to replace it. Texts that contain a number or
 * depend on two values are handled before the tables, which can't express them. The invitation at
 * the end gets its links from ClubLink.
 */
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "game/community/clubs/club_link.h"
#include "game/community/clubs/club_manager.h"

// The functions of `ClubManager` that return texts for the player.

using Texts = std::span<const std::pair<std::string_view, const char*>>;

/// Returns "" if there is no text for the key.
static std::string _text_of(std::string_view key, Texts texts)
{
    // The tables hold untranslated texts. The translation happens here, at each call, so the
    // static tables don't depend on the language.
    const auto found = std::ranges::find(texts, key, &Texts::element_type::first);
    return found == texts.end() ? "" : tr(found->second);
}

std::string ClubManager::role_label(std::string_view role)
{
    // Any other role gives "", which callers can use to leave the role out, as the row in the
    // social tab does.
    static constexpr std::pair<std::string_view, const char*> LABELS[] = {
        {ROLE_OWNER, "Chef"}, {ROLE_ADMIN, "Lieutenant"}};
    return _text_of(role, LABELS);
}

std::string ClubManager::mode_label(std::string_view mode)
{
    // Compares the modes one by one instead of using _text_of, because these labels need a
    // translation context. An unknown mode gives "".
    for (const auto& [key, label] :
        {std::pair(MODE_OPEN, "Ouvert"), {MODE_REQUEST, "Sur demande"}, {MODE_CLOSED, "Fermé"}})
        if (mode == key)
            return tr_context("club", label); // chests use "Ouvert", too
    return "";
}

std::string ClubManager::mode_description(std::string_view mode)
{
    static constexpr std::pair<std::string_view, const char*> TEXTS[] = {
        {MODE_OPEN, "Tout le monde peut entrer tout de suite."},
        {MODE_REQUEST, "Il faut demander ; le chef ou un lieutenant accepte."},
        {MODE_CLOSED, "Personne ne peut entrer pour l'instant."},
    };
    return _text_of(mode, TEXTS);
}

std::string ClubManager::tier_label(std::string_view tier)
{
    static constexpr std::pair<std::string_view, const char*> LABELS[] = {
        {"bronze", "Bronze"}, {"silver", "Argent"}, {"gold", "Or"}, {CHIEF_TIER, "Chef"}};
    // A tier without a label still gets a readable name, made from its key: "star_gold" becomes
    // "Star Gold". Such a name isn't translated.
    if (const std::string label = _text_of(tier, LABELS); !label.empty())
        return label;
    std::vector<std::string> words = split(tier, "_");
    for (std::string& word : words)
        word = capitalized(word);
    return fmt::format("{}", fmt::join(words, " "));
}

std::string ClubManager::reward_text(const ClubReward& reward)
{
    std::vector<std::string> parts;
    // Amounts of 0 are left out: 50 coins, 0 gems and 3 fragments give "50 pièces + 3 éclats". A
    // reward with nothing in it gives "".
    for (const auto& [text, amount] : {std::pair("%d pièces", reward.coins), std::pair("%d gemmes", reward.gems),
             std::pair("%d éclats", reward.fragments)})
        if (amount > 0)
            parts.push_back(tr(text, amount));
    return fmt::format("{}", fmt::join(parts, " + "));
}

std::string ClubManager::time_left_text(std::int64_t ends_at_ms, std::int64_t now_ms)
{
    // These are in seconds, whereas both parameters are in milliseconds.
    constexpr std::int64_t MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
    // Drops the rest of a second, and counts an end that has passed as 0 instead of a negative
    // time.
    const std::int64_t left = std::max<std::int64_t>(0, (ends_at_ms - now_ms) / 1000);
    // Shows the two largest units. With 93,780 seconds left, this is 1 day with a remainder of
    // 7,380 seconds, so "1 j 2 h". With just 7,380 seconds left, the next case gives "2 h 03", its
    // minutes padded to two digits.
    if (left >= DAY)
        return tr("%d j %d h", left / DAY, left % DAY / HOUR);
    if (left >= HOUR)
        return tr("%d h %02d", left / HOUR, left % HOUR / MINUTE);
    // Shows at least 1 minute, so 20 seconds and a time that is over both give "1 min". Callers
    // that must tell them apart have to compare the times themselves.
    return tr("%d min", std::max<std::int64_t>(1, left / MINUTE));
}

std::string ClubManager::recruit_status_label(std::string_view status, std::string_view prime_skipped)
{
    // Both cases with a skipped bonus have to come before the table, where "validated" alone would
    // give "Validée".
    if (status == "validated" && prime_skipped == "weekly_cap")
        return tr("Validée (plafond)");
    if (status == "validated" && prime_skipped == "not_eligible")
        return tr("Sans prime");
    static constexpr std::pair<std::string_view, const char*> LABELS[] = {
        {"pending", "En cours"}, {"validated", "Validée"}, {"rejected", "Refusée"}, {"expired", "Expirée"}};
    return _text_of(status, LABELS);
}

std::string ClubManager::recruit_note(const ClubRecruit& recruit)
{
    // The first case that fits wins. A recruit rejected for another reason falls through to the
    // later cases, and gets "" if none of them fits.
    if (recruit.status == "rejected" && recruit.reason == "shared_device")
        return tr("Même téléphone que toi ou qu'une autre recrue : pas de prime.");
    if (recruit.status == "expired")
        return tr("Les 30 jours sont passés sans 10 parties : pas de prime.");
    // Comes before the check of the kind, so a transfer that also met the weekly cap is explained
    // by the cap.
    if (recruit.prime_skipped == "weekly_cap")
        return tr("Validée, mais tu avais déjà touché %d primes cette semaine.", RECRUITER_WEEKLY_CAP);
    return recruit.kind == "transfer" ? tr("Venue d'un autre club : pas de prime.") : "";
}

std::string ClubManager::map_error(std::string_view code)
{
    // The four codes up to the table have texts with limits in them. The numbers come from the
    // same constants as the rules, so the texts follow when a limit changes.
    if (code == "invalid_name")
        return tr("Le nom doit faire %d à %d caractères (lettres, chiffres, espaces).", SHORTEST_NAME, LONGEST_NAME);
    if (code == "invalid_tag")
        return tr("Le tag doit faire %d ou %d caractères (lettres et chiffres, au moins 2 lettres).", TAG_MIN, TAG_MAX);
    if (code == "too_many_lieutenants")
        return tr("Un club ne peut avoir que %d lieutenants.", MAX_LIEUTENANTS);
    if (code == "not_active")
        return tr("Joue au moins %d parties comptées cette semaine pour ouvrir le coffre.", ACTIVE_MIN_MATCHES);
    // Some codes share a sentence because the player can do the same about them, such as
    // "rpc_failed" and "socket_unavailable".
    static constexpr std::pair<std::string_view, const char*> TEXTS[] = {
        {"account_required", "Crée un compte pour fonder un club."},
        {"not_authenticated", "Connecte-toi pour utiliser les clubs."},
        {"unauthenticated", "Connecte-toi pour utiliser les clubs."},
        {"feature_disabled", "Les clubs sont momentanément indisponibles."},
        {"rate_limited", "Trop d'actions d'un coup. Réessaie dans un moment."},
        {"invalid_motto", "La devise est trop longue ou contient des caractères non permis."},
        {"invalid_announcement", "L'annonce est trop longue ou contient des caractères non permis."},
        {"forbidden_text", "Ce texte n'est pas permis (mot interdit, lien ou nom réservé)."},
        {"invalid_emblem", "Cet emblème n'est pas valide."},
        {"invalid_mode", "Ce mode d'adhésion n'est pas valide."},
        {"tag_taken", "Ce tag est déjà pris. Essaie-en un autre."},
        {"already_in_club", "Tu fais déjà partie d'un club. Quitte-le d'abord."},
        {"already_member", "Tu fais déjà partie de ce club."},
        {"already_requested", "Ta demande est déjà en attente."},
        {"already_requesting", "Tu as déjà une demande en attente ailleurs. Annule-la d'abord."},
        {"not_in_club", "Tu n'as pas de club."},
        {"club_not_found", "Ce club n'existe plus."},
        {"club_full", "Ce club est complet."},
        {"club_closed", "Ce club n'accepte personne pour l'instant."},
        {"too_many_requests", "Ce club a trop de demandes en attente. Réessaie plus tard."},
        {"request_not_found", "Cette demande n'existe plus."},
        {"member_not_found", "Cette personne ne fait plus partie du club."},
        {"target_in_other_club", "Cette personne a déjà rejoint un autre club."},
        {"target_account_required", "Cette personne doit d'abord créer un compte pour devenir chef."},
        {"not_a_member", "Tu ne fais pas partie de ce club."},
        {"forbidden", "Tu n'as pas le droit de faire ça."},
        {"owner_must_transfer", "Tu es le chef : désigne un nouveau chef avant de partir."},
        {"invalid_message", "Ce message est vide ou trop long."},
        {"muted", "Tu es réduit au silence pour le moment."},
        {"suspended", "Ton compte est suspendu."},
        {"goal_not_reached", "Le club n'a pas encore atteint ce palier."},
        {"already_claimed", "Tu as déjà ouvert ce palier."},
        {"chest_expired", "Ce coffre n'est plus ouvrable."},
        {"invalid_code", "Ce code n'est pas valide : 5 caractères, sans 0, O, 1, I ni L."},
        {"code_not_found", "Aucun joueur n'a ce code. Vérifie-le auprès de celui qui t'invite."},
        {"own_code", "C'est ton propre code : donne-le à tes amis."},
        {"recruiter_without_club", "Ce joueur n'a plus de club. Demande-lui un nouveau lien."},
        {"rpc_failed", "Le serveur ne répond pas. Vérifie ta connexion."},
        {"socket_unavailable", "Le serveur ne répond pas. Vérifie ta connexion."},
    };
    const std::string text = _text_of(code, TEXTS);
    // A code that isn't in the table gets a general sentence, so the player isn't left with an
    // empty message when a new code turns up.
    return text.empty() ? tr("Une erreur est survenue. Réessaie.") : text;
}

std::string ClubManager::share_text(const ClubRecord& club)
{
    // Both links and the hint to search are built on the tag, so without one there is nothing to
    // share.
    if (club.tag.empty())
        return "";
    // An empty code means that the link names no recruiter; the end of the text then changes, too.
    const std::string code = ClubLink::normalize_ref(club.recruit_code), page = ClubLink::web_url(club.tag, code);
    // Prefers the web page and takes the app's own address only if there is no page.
    const std::string link = page.empty() ? ClubLink::app_url(club.tag, code) : page;
    // A club without a name is called by its tag. The second line is for friends who can't use the
    // link right away: it gives them the recruiter's code to enter or, without a code, the tag to
    // search for.
    return tr("Rejoins mon club « %s » [%s] sur Tamo Ludo 3D ! Touche le lien : %s",
               club.name.empty() ? club.tag : club.name, club.tag, link)
        + "\n"
        + (code.empty() ? tr("Ou cherche le tag %s dans « Clubs ».", club.tag)
                        : tr("Tu installes le jeu d'abord ? Entre mon code %s dans Clubs > J'ai un code.", code));
}
