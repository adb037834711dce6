/*
 * Turns tournament data and short codes (errors, statuses, phases, item ids) into sentences ready
 * to display. Most functions look a code up in a local table of French source texts through
 * `_text_of`, or branch on it, then fill in numbers, amounts and local times. An empty string or
 * list means there is nothing to say, and callers here rely on that to fall through to the next
 * text. The bracket functions build on each other: `_idle_line` feeds `_round_line`, which feeds
 * `_phase_lines` and then `bracket_lines`. Nothing is kept between calls, but times are read
 * through the current tree's clock.
 */
#include "engine/base/amount.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "game/connections/online/matches/join_refusal.h"
#include "game/prizes/tournaments/community_tournaments.h"

// The functions of `CommunityTournaments` that return texts for the player.

using Texts = std::span<const std::pair<std::string_view, const char*>>;

/// Returns the text in the player's language, or "" if there is none for the key.
static std::string _text_of(std::string_view key, Texts texts)
{
    // The projection compares just the keys. If a key appeared twice in a table, the first entry
    // would win.
    const auto found = std::ranges::find(texts, key, &Texts::element_type::first);
    // Translation happens here, after a match, so the tables can stay constexpr and hold the
    // untranslated source texts.
    return found == texts.end() ? "" : tr(found->second);
}

// Dates and hours both pass through this conversion, so a moment's day and time can't come from
// different time zones.
static LocalTime _local(std::int64_t unix_seconds)
{
    return Tree::current().clock().local_at(unix_seconds);
}

// Day first, padded to two digits: 5 March 2025 gives "05/03/2025".
static std::string _date(std::int64_t unix_seconds)
{
    const LocalTime at = _local(unix_seconds);
    return filled("%02d/%02d/%d", at.day, at.month, at.year);
}

// Pads both parts, so five past nine gives "09:05".
static std::string _hour(std::int64_t unix_seconds)
{
    const LocalTime at = _local(unix_seconds);
    return filled("%02d:%02d", at.hour, at.minute);
}

// Puts the separator between parts, not after the last one; an empty list gives "".
static std::string _joined(const std::vector<std::string>& parts, std::string_view separator)
{
    return fmt::format("{}", fmt::join(parts, separator));
}

// ---------------------------------------------------------------------------------------------------------------------
// Errors

std::string CommunityTournaments::error_text(std::string_view code)
{
    // These two texts are named because several codes share them: four codes lead to NO_BANNER and
    // two to SMALL_BANNER.
    static constexpr const char *NO_BANNER =
                                    "Cette image ne peut pas servir de bannière. Choisis une image large (PNG, JPEG ou "
                                    "WebP).",
                                *SMALL_BANNER =
                                    "Cette image est trop petite pour une bannière (300 x 100 pixels au moins).";
    // Limits such as 3 to 40 characters, 15 minutes or 300 x 100 pixels are written into the texts
    // rather than filled in. If a limit changes, its sentence and the translations of that
    // sentence must change too.
    static constexpr std::pair<std::string_view, const char*> TEXTS[] = {
        {"offline", "Connecte-toi à Internet pour continuer."},
        {"feature_disabled", "Les événements sont momentanément indisponibles."},
        {"rate_limited", "Trop d'actions d'un coup. Réessaie dans un moment."},

        {"not_eligible", "Tu ne peux pas encore créer de tournoi."},
        {"too_many_active", "Tu as déjà le nombre maximum de tournois en cours."},
        {"public_not_allowed", "Les tournois publics se débloquent au niveau Organisateur."},
        {"invalid_name", "Le nom doit faire entre 3 et 40 caractères."},
        {"invalid_description", "La description est trop longue (200 caractères maximum)."},
        {"forbidden_text", "Le nom ou la description contient un mot ou un lien interdit."},
        {"invalid_schedule", "Dates du tournoi invalides."},
        {"invalid_size", "Nombre de joueurs invalide."},
        {"fee_not_allowed", "Le droit d'entrée en pièces se débloque au niveau Organisateur."},
        {"invalid_fee", "Choisis un droit d'entrée proposé (50, 200 ou 1 000 pièces)."},
        {"invalid_format", "Format de tournoi inconnu."},
        {"format_not_allowed", "L'élimination directe et le suisse se débloquent au niveau Organisateur."},
        {"bracket_start_too_soon",
            "Un tournoi à élimination ou suisse commence au plus tôt dans 15 minutes (check-in). Choisis « Dans 1 "
            "heure » ou « Demain »."},

        {"not_found", "Aucun tournoi ne correspond à ce code."},
        {"full", "Ce tournoi est complet."},
        {"ended", "Ce tournoi est terminé."},
        {"insufficient_funds", "Tu n'as pas assez de pièces pour le droit d'entrée."},
        {"hardly_played", "Joue d'abord trois parties en ligne jusqu'au bout."},
        {"organizer_cannot_leave", "L'organisateur ne peut pas quitter son tournoi : il peut l'annuler."},
        {"forbidden", "Action réservée à l'organisateur."},
        {"event_not_member", "Inscris-toi au tournoi avant de jouer."},
        {"already_reported", "Tu as déjà signalé ce tournoi. Merci, on regarde."},

        {"checkin_not_open", "Le check-in ouvre 15 minutes avant le début."},
        {"checkin_closed", "Le check-in est fermé : le tournoi a commencé."},

        {"invalid_link", "Mets le lien complet de ta chaîne ou de ta page (il commence par https://)."},
        {"invalid_followers", "Indique ton nombre d'abonnés en chiffres."},
        {"invalid_place", "Indique ta ville et ton pays (2 à 40 caractères)."},
        {"already_pending", "Ta demande est déjà en attente. Tamo Ludo te répond bientôt."},
        {"retry_later", "Tu pourras refaire une demande 30 jours après le refus."},
        {"already_partner", "Tu es déjà Partenaire Tamo Ludo."},

        {"cash_disabled", "Les paiements en argent ne sont pas encore ouverts."},
        {"invalid_payment_name", "Écris le nom du compte Flooz ou T-Money (3 à 60 lettres)."},
        {"invalid_phone", "Écris un numéro togolais à 8 chiffres (par exemple 90 00 00 00)."},
        {"invalid_operator", "Choisis Flooz ou T-Money."},

        {"partner_only", "Seuls les Partenaires Tamo Ludo peuvent proposer un sponsor."},
        {"invalid_sponsor_name", "Le nom du sponsor doit faire entre 2 et 40 caractères."},
        {"invalid_banner", NO_BANNER},
        {"invalid_banner_size", NO_BANNER},
        {"unsupported_format", NO_BANNER},
        {"corrupt", NO_BANNER},
        {"banner_too_small", SMALL_BANNER},
        {"too_small", SMALL_BANNER},
        {"banner_too_large", "Cette image est trop lourde. Choisis une image plus simple."},
    };
    // Kept out of the table because it needs a translation context, and `_text_of` translates
    // without one.
    if (code == "invalid_request")
        return tr_context("tournoi", "Demande invalide.");
    // This table has priority over `join_refusal_text`, which has priority over the general
    // sentence. A code that neither knows therefore still gives the player a message.
    if (const std::string text = _text_of(code, TEXTS); !text.empty())
        return text;
    const std::string refusal = join_refusal_text(code);
    return refusal.empty() ? tr("Une erreur est survenue. Réessaie dans un instant.") : refusal;
}

// Which reasons are looked at depends on the level. A suspended organiser gets that single reason,
// a player without a level can get up to three at once, and an organiser can get just the limit on
// running tournaments. An empty list means that none of these conditions applies.
std::vector<std::string> CommunityTournaments::blocking_reasons(const OrganizerProfile& profile)
{
    if (profile.level == "BLOCKED")
        return {tr("Ton droit d'organiser des tournois est suspendu.")};
    std::vector<std::string> reasons;
    // An empty level counts as "NONE", so a profile without a level is explained like that of a
    // player who can't organise yet.
    if (profile.level == "NONE" || profile.level.empty()) {
        if (!profile.not_sanctioned)
            reasons.push_back(tr("Une sanction est en cours sur ton compte."));
        // The required value comes first and the current one second: a minimum of 7 days and an
        // account of 3 days give "au moins 7 jours (il en a 3)". The running tournaments text
        // below has the opposite order, current then maximum.
        if (!profile.account_age_ok)
            reasons.push_back(tr("Ton compte doit avoir au moins %d jours (il en a %d).", profile.min_account_age_days,
                profile.account_age_days));
        if (!profile.games_ok)
            reasons.push_back(tr("Termine au moins %d parties en ligne (%d pour l'instant).", profile.min_games_played,
                profile.games_played));
    } else if (!profile.can_create)
        reasons.push_back(
            tr("Tu as déjà %d tournoi(s) en cours (maximum %d).", profile.active_count, profile.max_active));
    return reasons;
}

// ---------------------------------------------------------------------------------------------------------------------
// Tournaments

std::string CommunityTournaments::status_text(std::string_view status)
{
    // Any status other than "ACTIVE" and "UPCOMING", even an empty one, reads as finished. The
    // context lets "En cours" be translated for tournaments separately from its other uses.
    return status == "ACTIVE"  ? tr_context("tournoi", "En cours")
        : status == "UPCOMING" ? tr("À venir")
                               : tr("Terminé");
}

std::string CommunityTournaments::format_label(std::string_view format)
{
    // Each choice pairs a label (`first`) with a format key (`second`). An unknown key takes the
    // label of the first choice, so the end iterator is never dereferenced.
    const auto found = std::ranges::find(FORMAT_CHOICES, format, &Choice<std::string_view>::second);
    return tr((found == std::end(FORMAT_CHOICES) ? *FORMAT_CHOICES : *found).first);
}

std::string CommunityTournaments::format_explanation(std::string_view format)
{
    // Unlike `format_label`, an unknown format has no fallback here and gives "".
    static constexpr std::pair<std::string_view, const char*> FORMAT_EXPLANATIONS[] = {
        {"ARENA", "Arène : chacun joue quand il veut pendant toute la durée, chaque partie rapporte des points."},
        {"ELIMINATION",
            "Élimination directe : tours à heure fixe, 1 contre 1, le perdant sort. Check-in 15 minutes avant."},
        {"SWISS",
            "Suisse : tours à heure fixe, 1 contre 1, contre un joueur qui a autant de points que toi, jamais deux "
            "fois "
            "le même. Check-in 15 minutes avant."},
    };
    return _text_of(format, FORMAT_EXPLANATIONS);
}

std::string CommunityTournaments::podium_label(std::string_view item_id)
{
    // The labels are tied to positions in PODIUM_ITEMS: 0 is the champion, 1 the finalist, 2 the
    // podium. Reordering that array would swap the titles.
    static constexpr std::pair<std::string_view, const char*> PODIUM_LABELS[] = {
        {PODIUM_ITEMS[0], "Champion de tournoi"}, {PODIUM_ITEMS[1], "Finaliste de tournoi"},
        {PODIUM_ITEMS[2], "Podium de tournoi"}};
    return _text_of(item_id, PODIUM_LABELS);
}

// Says why the player has no match to play now, or returns "" if there is one. The tests go from
// the widest reason to the narrowest, and `my_match` is dereferenced after the test that it is
// set. `_round_line` depends on this.
static std::string _idle_line(const TournamentBracket& bracket)
{
    // This code isn't in the table of `error_text`, so its text comes from `join_refusal_text` or,
    // failing that, the general sentence.
    if (!bracket.in_bracket)
        return CommunityTournaments::error_text("bracket_not_checked_in");
    if (bracket.eliminated)
        return tr("Tu es éliminé. Merci d'avoir joué !");
    if (!bracket.my_match)
        return tr("En attente du prochain tour.");
    const TournamentBracket::Match& match = *bracket.my_match;
    // Must come before the test for a finished match: "BYE" is also a non-empty outcome and would
    // otherwise be announced as a match that was played.
    if (match.outcome == "BYE" || match.opponent_id.empty())
        return tr("Exempt ce tour : tu passes sans jouer.");
    // An outcome is known but the round is still running for others, so the end of this match's
    // time slot is given as the start of the next round.
    if (!match.outcome.empty())
        return tr("Partie de ce tour terminée. Prochain tour à %s.", _hour(match.ends_at));
    return "";
}

// "" has two meanings here: the bracket isn't running, or the player has a match waiting. A caller
// that must tell them apart has to look at the phase.
std::string CommunityTournaments::why_no_match(const TournamentBracket& bracket)
{
    return bracket.phase == "RUNNING" ? _idle_line(bracket) : "";
}

/// Returns what the player has to do in this round.
static std::string _round_line(const TournamentBracket& bracket)
{
    // An empty idle line guarantees that `my_match` is set, which makes the dereference below
    // valid. A name made of blanks is replaced by "un joueur".
    if (std::string idle = _idle_line(bracket); !idle.empty())
        return idle;
    const std::string opponent = trimmed(bracket.my_match->opponent_name);
    return tr("Ton adversaire : %s. Touche « Jouer » pour ta partie.", opponent.empty() ? tr("un joueur") : opponent);
}

// Gives the lines for the current phase, and none for a phase it doesn't know, in which case
// `bracket_lines` shows just its heading.
static std::vector<std::string> _phase_lines(const TournamentBracket& bracket)
{
    if (bracket.phase == "SCHEDULED")
        return {tr("Check-in à partir de %s (15 minutes avant le début).", _hour(bracket.checkin_opens_at))};
    // Both variants take one time, the start of the tournament, because that is also when check-in
    // ends. Whichever is chosen must keep a single placeholder.
    if (bracket.phase == "CHECKIN")
        return {tr(bracket.checked_in ? "Tu es bien là. Début à %s."
                                      : "Check-in ouvert : touche « Je suis là » avant %s, sinon tu ne joues pas.",
                    _hour(bracket.starts_at)),
            tr("%d joueur(s) présent(s)", bracket.checked_in_count)};
    if (bracket.phase == "FINISHED")
        return {tr("Tableau terminé.")};
    if (bracket.phase != "RUNNING")
        return {};
    // The first line is about the round and the second about the player, for example "Tour 2 / 5 ·
    // fin du tour à 18:30" and then the opponent or the reason for waiting.
    std::vector<std::string> lines{
        tr("Tour %d / %d · fin du tour à %s", bracket.round, bracket.total_rounds, _hour(bracket.round_ends_at)),
        _round_line(bracket)};
    // Points decide the pairings in the Swiss format; in direct elimination a loss puts the player
    // out, so no total is shown.
    if (bracket.format == "SWISS")
        lines.push_back(tr("Tes points : %d", bracket.my_points));
    return lines;
}

std::vector<std::string> CommunityTournaments::bracket_lines(const TournamentBracket& bracket)
{
    std::vector<std::string> lines{tr("%s · tours de %d min", format_label(bracket.format), bracket.round_minutes)};
    // `_phase_lines` returns a temporary list that lives until the loop ends, so its strings can
    // be moved instead of copied.
    for (std::string& line : _phase_lines(bracket))
        lines.push_back(std::move(line));
    // Takes the first three standings in the order received, without sorting. The printed number
    // is each entry's own rank, so tied players can show the same one.
    std::vector<std::string> first;
    for (const TournamentBracket::Standing& line : bracket.standings)
        if (first.size() < 3)
            first.push_back(fmt::format("{}. {}", line.rank, line.display_name));
    // Standings are left out before the first round, even if the bracket already contains some.
    if (!first.empty() && (bracket.phase == "RUNNING" || bracket.phase == "FINISHED"))
        lines.push_back(_joined(first, " · "));
    return lines;
}

// The same condition under which `_phase_lines` asks the player to touch « Je suis là ».
bool CommunityTournaments::can_check_in(const TournamentBracket& bracket)
{
    return bracket.phase == "CHECKIN" && !bracket.checked_in;
}

// Puts the invitation, the link and the code on separate lines. Without a link its line is
// dropped, and the code still lets friends join.
std::string CommunityTournaments::share_text(std::string_view name, std::string_view code, std::string_view link)
{
    std::vector<std::string> lines{tr("Rejoins mon tournoi « %s » sur Tamo Ludo !", name)};
    if (!link.empty())
        lines.emplace_back(link);
    lines.push_back(tr("Code : %s", code));
    return _joined(lines, "\n");
}

// ---------------------------------------------------------------------------------------------------------------------
// Stakes

std::string CommunityTournaments::stake_summary_text(const TournamentStake& stake)
{
    // No fee means a free tournament, which has no pot to announce.
    return stake.entry_fee > 0
        ? tr("Droit d'entrée : %d pièces · cagnotte %d pièces", amount_text(stake.entry_fee), amount_text(stake.pot))
        : "";
}

std::string CommunityTournaments::stake_prizes_text(const TournamentStake& stake)
{
    // The prizes must be ordered from first place down, since the position alone selects the
    // label. Prizes beyond the third are not shown, and a shorter list shows just the places it
    // has.
    static constexpr const char* PLACES[] = {"1er", "2e", "3e"};
    if (stake.entry_fee <= 0 || stake.prizes.empty())
        return "";
    std::vector<std::string> prizes;
    for (std::size_t i = 0; i < std::min(stake.prizes.size(), std::size(PLACES)); i++)
        prizes.push_back(fmt::format("{} {}", tr(PLACES[i]), amount_text(stake.prizes[i])));
    // "%%" prints one percent sign. Prizes of 900, 540 and 360 with a rake of 10 give "1er 900 ·
    // 2e 540 · 3e 360 pièces (10 % pour Tamo Ludo)".
    return tr("%s pièces (%d %% pour Tamo Ludo)", _joined(prizes, " · "), stake.rake_percent);
}

std::string CommunityTournaments::stake_rules_text(int min_qualified)
{
    // The shares and the percentage kept are part of the sentence; `min_qualified` is the one
    // value filled in. Changing the split means changing this text and its translations.
    return tr("La cagnotte va aux 3 premiers joueurs qualifiés (50 %%, 30 %%, 20 %%), moins 10 %% pour Tamo Ludo. "
              "Remboursé si le tournoi est annulé, retiré, ou s'il y a moins de %d joueurs qualifiés. Quitter avant le "
              "début rembourse ; après, non.",
        min_qualified);
}

std::string CommunityTournaments::stake_result_text(const TournamentStake& stake)
{
    // Before settlement neither the prize nor a refund is final, so nothing is said.
    if (!stake.settled)
        return "";
    // Every mode except "REFUND" counts as a payout. A player without a prize learns that the pot
    // went to the top three.
    if (stake.mode != "REFUND")
        return stake.my_prize > 0 ? tr("Tu as gagné %d pièces !", amount_text(stake.my_prize))
                                  : tr("Cagnotte versée aux 3 premiers.");
    static constexpr std::pair<std::string_view, const char*> REASONS[] = {
        {"cancelled", "Tournoi annulé : droits d'entrée remboursés."},
        {"delisted", "Tournoi retiré : droits d'entrée remboursés."}};
    const std::string reason = _text_of(stake.reason, REASONS);
    // Any reason missing from the table, including an empty one, is presented as too few qualified
    // players.
    return reason.empty() ? tr("Pas assez de joueurs qualifiés : droits d'entrée remboursés.") : reason;
}

std::string CommunityTournaments::join_button_text(const TournamentStake& stake)
{
    // The price appears just while it is still owed. A free tournament and a player who has
    // already paid both get the plain label.
    const bool costs = stake.entry_fee > 0 && !stake.has_paid;
    return costs ? tr("M'inscrire (%d pièces)", amount_text(stake.entry_fee)) : tr("M'inscrire");
}

// ---------------------------------------------------------------------------------------------------------------------
// For organisers

std::string CommunityTournaments::level_label(std::string_view level)
{
    static constexpr std::pair<std::string_view, const char*> LEVEL_LABELS[] = {{"BLOCKED", "Organisation suspendue"},
        {"FRIENDS", "Tournois entre amis"}, {"ORGANIZER", "Organisateur"}, {"PARTNER", "Partenaire Tamo Ludo"}};
    // "NONE", an empty level and unknown levels all end up as « Pas encore organisateur », in line
    // with `blocking_reasons`.
    const std::string label = _text_of(level, LEVEL_LABELS);
    return label.empty() ? tr("Pas encore organisateur") : label;
}

std::vector<std::pair<std::string, int>> CommunityTournaments::fee_choices(const OrganizerProfile& profile)
{
    // Free entry is put in first by hand, which is why fees of zero or less are skipped below: {0,
    // 50, 200} gives free, 50 and 200, without a second free entry. The number in each pair is the
    // raw fee.
    std::vector<std::pair<std::string, int>> choices{{tr("Gratuit"), 0}};
    for (const int fee : profile.entry_fees)
        if (fee > 0)
            choices.emplace_back(tr("%d pièces", amount_text(fee)), fee);
    return choices;
}

std::vector<CommunityTournaments::Choice<std::string_view>> CommunityTournaments::format_choices(
    const OrganizerProfile& profile)
{
    std::vector<Choice<std::string_view>> choices;
    // Loops over FORMAT_CHOICES rather than the profile's list, so the order on screen stays fixed
    // and keys without a label are dropped.
    for (const auto& choice : FORMAT_CHOICES)
        if (std::ranges::find(profile.formats, choice.second) != profile.formats.end())
            choices.push_back(choice);
    // Keeps the result from being empty, so a caller can rely on having a first choice.
    if (choices.empty())
        choices.push_back(FORMAT_CHOICES[0]);
    return choices;
}

std::string CommunityTournaments::tier_progress_text(int qualified, int next_tier, int payout_tier)
{
    // A negative count means that it isn't known yet. This has to be tested first, or the number
    // would be printed.
    if (qualified < 0)
        return tr("Joueurs qualifiés : comptés à la fin");
    // No next tier means there is no target left to show after a slash.
    if (next_tier <= 0)
        return tr("%d joueurs qualifiés · palier %d atteint", qualified, payout_tier);
    // With 120 qualified players, a next tier of 500 and tier 100 reached, this gives "120 / 500
    // joueurs qualifiés · palier 100 atteint".
    if (payout_tier > 0)
        return tr("%d / %d joueurs qualifiés · palier %d atteint", qualified, next_tier, payout_tier);
    return tr("%d / %d joueurs qualifiés", qualified, next_tier);
}

std::string CommunityTournaments::tier_reward_text(int gems, std::string_view item_id)
{
    // These labels start in lower case because they are used inside a longer sentence, such as the
    // one in `_payout_line`.
    static constexpr std::pair<std::string_view, const char*> TIER_REWARD_LABELS[] = {
        {"id_frame_organizer", "cadre Organisateur"}, {"id_badge_organizer", "badge Organisateur"},
        {"id_title_grand_organizer", "titre Grand organisateur"}};
    std::vector<std::string> parts;
    if (gems > 0)
        parts.push_back(tr("%d gemmes", gems));
    if (!item_id.empty()) {
        const std::string label = _text_of(item_id, TIER_REWARD_LABELS);
        // An item without a label is shown by its id, so that the reward isn't left out. With both
        // parts the result reads "50 gemmes + badge Organisateur".
        parts.push_back(label.empty() ? std::string(item_id) : label);
    }
    return _joined(parts, " + ");
}

// "PAID" doesn't end the matter for the player, who still has to claim the reward, so that line
// says what it contains and where to find it. Statuses not named here read as a payment in
// progress.
static std::string _payout_line(const TierReward& reward)
{
    if (reward.status == "PAID")
        return tr("Palier %d : %s, à réclamer dans Récompenses", reward.tier,
            CommunityTournaments::tier_reward_text(reward.gems, reward.item_id));
    if (reward.status == "REFUSED")
        return tr("Palier %d : refusé par Tamo Ludo", reward.tier);
    return tr(reward.status == "HELD" ? "Palier %d : vérification par Tamo Ludo" : "Palier %d : versement en cours",
        reward.tier);
}

// Lists the rewards that already have an entry, then announces those that are reached but have
// none yet.
std::vector<std::string> CommunityTournaments::payout_lines(
    const std::vector<TierReward>& entries, int payout_tier, std::int64_t payout_at, bool delisted)
{
    std::vector<std::string> lines;
    for (const TierReward& reward : entries)
        lines.push_back(_payout_line(reward));
    // A delisted tournament promises no further rewards, and without a date there is nothing to
    // announce.
    if (delisted || payout_at <= 0)
        return lines;
    // With `payout_tier` 1000 and an entry for tier 100, this adds lines for 500 and 1000. The
    // search prevents a tier from appearing twice. A new tier has to be added to this list to be
    // announced.
    for (const int tier : {100, 500, 1000, 5000})
        if (tier <= payout_tier && std::ranges::find(entries, tier, &TierReward::tier) == entries.end())
            lines.push_back(tr("Palier %d : récompense versée à partir du %s", tier,
                fmt::format("{} {}", _date(payout_at), _hour(payout_at))));
    return lines;
}

std::string CommunityTournaments::sponsor_status_text(const SponsorProposal& sponsor)
{
    static constexpr std::pair<std::string_view, const char*> TEXTS[] = {
        {"PENDING", "Sponsor « %s » : en attente de validation par Tamo Ludo"},
        {"ACCEPTED", "Sponsor « %s » : validé, affiché sur la fiche et la carte"},
        {"REFUSED", "Sponsor « %s » : refusé"}};
    // The table's texts still contain "%s" after translation, so the name is inserted as a second
    // step.
    const std::string text = filled(_text_of(sponsor.status, TEXTS), sponsor.name), reason = trimmed(sponsor.reason);
    // The reason is shown for refusals alone, and one made of blanks is dropped rather than
    // leaving empty brackets.
    return sponsor.status == "REFUSED" && !reason.empty() ? fmt::format("{} ({})", text, reason) : text;
}

// A pending or refused application takes priority over `can_apply`. The invitation to apply is for
// the remaining statuses, and those who can't apply get "".
std::string CommunityTournaments::partner_status_text(const PartnerApplication& application)
{
    if (application.status == "PENDING")
        return tr("Ta demande pour devenir Partenaire est en attente. Tamo Ludo vérifie ton lien.");
    if (application.status == "REFUSED") {
        // The refusal grows sentence by sentence: the reason and the retry date are each added if
        // they are set, with a space in front.
        std::string text = tr("Ta demande n'a pas été retenue.");
        if (const std::string reason = trimmed(application.reason); !reason.empty())
            text += " " + tr("Motif : %s.", reason);
        if (application.retry_at > 0)
            text += " " + tr("Nouvelle demande possible à partir du %s.", _date(application.retry_at));
        return text;
    }
    return application.can_apply ? tr("Tu es Organisateur : demande à devenir Partenaire Tamo Ludo (1 000 joueurs, 5 "
                                      "tournois à la fois, mis en avant).")
                                 : "";
}

// Drops the sign, so an amount stored as negative, such as a debit, is shown as a plain sum.
std::string CommunityTournaments::fcfa_text(std::int64_t amount)
{
    return tr("%s FCFA", amount_text(std::abs(amount)));
}

std::string CommunityTournaments::cash_rules_text(const CashPayouts& payouts)
{
    // The tiers of 1 000 and 5 000 are written in the text and must stay matched with `for_1000`
    // and `for_5000`. The arguments follow the order of the placeholders.
    return tr("En plus des gemmes : %s au palier 1 000 joueurs qualifiés, %s au palier 5 000. Envoyé par Tamo Ludo sur "
              "Flooz ou T-Money, %d jours après la fin du tournoi, frais payés par Tamo Ludo. Au plus %s par mois.",
        fcfa_text(payouts.for_1000), fcfa_text(payouts.for_5000), payouts.delay_days,
        fcfa_text(payouts.monthly_cap_fcfa));
}

std::string CommunityTournaments::payment_details_text(const std::optional<CashPayouts::Details>& details)
{
    // The comparison serves as an index: "FLOOZ" gives false, so 0, and any other operator gives
    // 1. CASH_OPERATOR_CHOICES must therefore keep Flooz in first position.
    return details
        ? tr("Paiement à : %s · %s %s", details->name, CASH_OPERATOR_CHOICES[details->operator_id != "FLOOZ"].first,
              details->phone_masked)
        : tr("Donne ton nom et ton numéro Flooz ou T-Money pour être payé. Aucune pièce d'identité n'est demandée.");
}

static std::string _cash_state(const CashReward& reward)
{
    if (reward.status == "TO_PAY")
        return tr("à payer : Tamo Ludo va te l'envoyer");
    if (reward.status == "PAID")
        return reward.transaction_ref.empty() ? tr("payé") : tr("payé (référence %s)", reward.transaction_ref);
    if (reward.status == "REFUSED") {
        // A delisted tournament explains the refusal by itself and hides any written reason.
        const std::string reason = reward.reason == "delisted" ? tr("tournoi retiré") : trimmed(reward.refuse_reason);
        return reason.empty() ? tr("refusé") : tr("refusé (%s)", reason);
    }
    // Reached by every status not handled above. A date is promised if one is set; otherwise the
    // reward is described as being checked.
    return reward.available_at > 0 ? tr("en attente, dû à partir du %s", _date(reward.available_at))
                                   : tr("en attente : vérification par Tamo Ludo");
}

// Gives one line per reward, in the order received: the tier and amount, then the payment state.
std::vector<std::string> CommunityTournaments::cash_lines(const std::vector<CashReward>& entries)
{
    std::vector<std::string> lines;
    for (const CashReward& reward : entries)
        lines.push_back(fmt::format(
            "{} · {}", tr("Palier %d : %s", reward.tier, fcfa_text(reward.amount_fcfa)), _cash_state(reward)));
    return lines;
}
