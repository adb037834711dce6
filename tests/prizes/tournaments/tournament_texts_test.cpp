/*
 * Checks the French texts that `CommunityTournaments` builds from stakes, brackets, organiser
 * profiles and rewards. Most tests change one value at a time in the same object, so the earlier
 * values remain and show which condition takes precedence. Tests that print times create a tree
 * first and set its clock's zone, as the texts use local time.
 */
#include "engine/scene/tree.h"
#include "game/prizes/tournaments/community_tournaments.h"
#include <gtest/gtest.h>

using Tournaments = CommunityTournaments;

static std::string _all(const std::vector<std::string>& lines)
{
    return fmt::format("{}", fmt::join(lines, " | "));
}

TEST(CommunityTournaments, DescribeThePrizes)
{
    // The prizes are 50, 30 and 20 % of what is left after the 10 % share: 1000 - 100 = 900 gives
    // 450, 270 and 180. The fourth prize must not be printed.
    TournamentStake stake{.entry_fee = 50, .pot = 1000, .prizes = {450, 270, 180, 99}};
    EXPECT_EQ(Tournaments::stake_summary_text(stake), "Droit d'entrée : 50 pièces · cagnotte 1\u00a0000 pièces");
    EXPECT_EQ(Tournaments::stake_prizes_text(stake), "1er 450 · 2e 270 · 3e 180 pièces (10 % pour Tamo Ludo)");
    EXPECT_EQ(Tournaments::join_button_text(stake), "M'inscrire (50 pièces)");
    EXPECT_EQ(Tournaments::stake_result_text(stake), "");
    stake.has_paid = true;
    EXPECT_EQ(Tournaments::join_button_text(stake), "M'inscrire") << "coming back costs nothing";
    // With fewer prizes the list just gets shorter.
    stake.prizes.resize(2);
    EXPECT_EQ(Tournaments::stake_prizes_text(stake), "1er 450 · 2e 270 pièces (10 % pour Tamo Ludo)");

    stake = {.settled = true}; // also if the back end sent no fee
    EXPECT_EQ(Tournaments::stake_result_text(stake), "Cagnotte versée aux 3 premiers.");
    // `my_prize` stays set in the steps below. A refund takes precedence over it, and the reason
    // `cancelled` changes the refund's wording.
    stake.my_prize = 450;
    EXPECT_EQ(Tournaments::stake_result_text(stake), "Tu as gagné 450 pièces !");
    stake.mode = "REFUND";
    EXPECT_EQ(Tournaments::stake_result_text(stake), "Pas assez de joueurs qualifiés : droits d'entrée remboursés.");
    stake.reason = "cancelled";
    EXPECT_EQ(Tournaments::stake_result_text(stake), "Tournoi annulé : droits d'entrée remboursés.");
    // Joined together, the two texts are empty only if both are, as they must be without a fee.
    EXPECT_EQ(Tournaments::stake_summary_text(stake) + Tournaments::stake_prizes_text(stake), "");
    EXPECT_EQ(Tournaments::join_button_text(stake), "M'inscrire");
    EXPECT_NE(Tournaments::stake_rules_text(6).find("(50 %, 30 %, 20 %), moins 10 % pour"), std::string::npos);
}

TEST(CommunityTournaments, DescribeWhatToDoInARound)
{
    Tree tree;
    tree.clock().set_zone_minutes(60);
    // Times are seconds since 1970, shown one hour ahead: 0 becomes 01:00 and 900 becomes 01:15.
    // An opening time of 0 is thus a real time here.
    TournamentBracket bracket{.format = "SWISS", .phase = "SCHEDULED", .checkin_opens_at = 0, .starts_at = 900};
    const auto lines = [&] { return _all(Tournaments::bracket_lines(bracket)); };
    EXPECT_EQ(lines(), "Suisse · tours de 30 min | Check-in à partir de 01:00 (15 minutes avant le début).");
    EXPECT_FALSE(Tournaments::can_check_in(bracket));
    bracket.phase = "CHECKIN";
    EXPECT_TRUE(Tournaments::can_check_in(bracket));
    bracket.checked_in = true;
    bracket.checked_in_count = 5;
    EXPECT_EQ(lines(), "Suisse · tours de 30 min | Tu es bien là. Début à 01:15. | 5 joueur(s) présent(s)");
    EXPECT_FALSE(Tournaments::can_check_in(bracket));

    bracket.phase = "RUNNING";
    bracket.round = 2;
    bracket.total_rounds = 4;
    // 1800 seconds are 00:30 UTC, so the round ends at 01:30 local time.
    bracket.round_ends_at = 1800;
    bracket.my_points = 3;
    // Four players are ranked, but the line stops after the third.
    bracket.standings = {{1, "Awa"}, {2, "Max"}, {3, "?"}, {4, "Zoé"}};
    const std::string head = "Suisse · tours de 30 min | Tour 2 / 4 · fin du tour à 01:30 | ",
                      foot = " | Tes points : 3 | 1. Awa · 2. Max · 3. ?";
    // `checked_in` is still true from above, so it is `in_bracket` that decides whether a player
    // takes part once the rounds run.
    EXPECT_EQ(lines(), head + "Tu n'as pas fait le check-in : tu ne joues pas ce tournoi." + foot);
    bracket.in_bracket = true;
    EXPECT_EQ(lines(), head + "En attente du prochain tour." + foot);
    using Match = TournamentBracket::Match;
    // No opponent id means a bye, and so does the outcome `BYE` even with an id. A blank name is
    // replaced by "un joueur", and another outcome means that the match is over.
    const std::pair<Match, const char*> matches[] = {
        {{"", "", "", 0}, "Exempt ce tour : tu passes sans jouer."},
        {{"BYE", "x", "", 0}, "Exempt ce tour : tu passes sans jouer."},
        {{"", "x", " Awa ", 0}, "Ton adversaire : Awa. Touche « Jouer » pour ta partie."},
        {{"", "x", " ", 0}, "Ton adversaire : un joueur. Touche « Jouer » pour ta partie."},
        {{"WIN", "x", "Awa", 1800}, "Partie de ce tour terminée. Prochain tour à 01:30."},
    };
    for (const auto& [match, text] : matches) {
        bracket.my_match = match;
        EXPECT_EQ(lines(), head + text + foot);
    }
    // The won match is still set, but being eliminated takes precedence over it.
    bracket.eliminated = true;
    EXPECT_EQ(lines(), head + "Tu es éliminé. Merci d'avoir joué !" + foot);
    // At the end the round and the player's points disappear, while the first three remain.
    bracket.phase = "FINISHED";
    EXPECT_EQ(lines(), "Suisse · tours de 30 min | Tableau terminé. | 1. Awa · 2. Max · 3. ?");
}

TEST(CommunityTournaments, ExplainWhyAPlayerCannotOrganise)
{
    OrganizerProfile profile;
    EXPECT_EQ(_all(Tournaments::blocking_reasons(profile)),
        "Ton compte doit avoir au moins 7 jours (il en a 0). | Termine au moins 20 parties en ligne (0 pour "
        "l'instant).");
    // Fulfilled conditions leave no reason to show, even though `can_create` is still false.
    profile.account_age_ok = profile.games_ok = true;
    EXPECT_TRUE(Tournaments::blocking_reasons(profile).empty());
    profile.level = "ORGANIZER";
    profile.active_count = 3;
    EXPECT_EQ(_all(Tournaments::blocking_reasons(profile)), "Tu as déjà 3 tournoi(s) en cours (maximum 1).");
    // `can_create` overrules the count of running tournaments, but not the level `BLOCKED` below.
    profile.can_create = true;
    EXPECT_TRUE(Tournaments::blocking_reasons(profile).empty());
    profile.level = "BLOCKED";
    EXPECT_EQ(_all(Tournaments::blocking_reasons(profile)), "Ton droit d'organiser des tournois est suspendu.");

    // Codes without a text of their own share one general message, so the raw code doesn't reach
    // the player.
    for (const char* unknown : {"network_error", "server_error", "", "what?"})
        EXPECT_EQ(Tournaments::error_text(unknown), "Une erreur est survenue. Réessaie dans un instant.");
    EXPECT_EQ(Tournaments::error_text("bracket_bye"), "Tu es exempt ce tour : tu passes sans jouer.");
    EXPECT_EQ(Tournaments::error_text("insufficient_funds"), "Tu n'as pas assez de pièces pour le droit d'entrée.");
}

TEST(CommunityTournaments, DescribeTheOrganisersReward)
{
    Tree tree;
    tree.clock().set_zone_minutes(0);
    // The arguments are the count, the next tier and the tier reached. A count of -1 means not
    // counted yet, and a next tier of 0 means that there is none above.
    EXPECT_EQ(Tournaments::tier_progress_text(-1, 500, 100), "Joueurs qualifiés : comptés à la fin");
    EXPECT_EQ(Tournaments::tier_progress_text(6000, 0, 5000), "6000 joueurs qualifiés · palier 5000 atteint");
    EXPECT_EQ(Tournaments::tier_progress_text(120, 500, 100), "120 / 500 joueurs qualifiés · palier 100 atteint");
    EXPECT_EQ(Tournaments::tier_progress_text(12, 100, 0), "12 / 100 joueurs qualifiés");

    // One day after the start of 1970 is 02/01/1970. Tier 100 is paid and tier 500 is reached, so
    // one line reports the reward and the other its date. With 1000 reached and nothing paid there
    // are three lines; the last flag removes those still to be paid.
    const std::vector<TierReward> paid{{100, 50, "id_badge_organizer", "PAID"}};
    EXPECT_EQ(_all(Tournaments::payout_lines(paid, 500, 86'400, false)),
        "Palier 100 : 50 gemmes + badge Organisateur, à réclamer dans Récompenses | Palier 500 : récompense versée à "
        "partir du 02/01/1970 00:00");
    EXPECT_EQ(Tournaments::payout_lines({}, 1000, 86'400, false).size(), 3u);
    EXPECT_EQ(Tournaments::payout_lines(paid, 1000, 86'400, true).size(), 1u);

    // The sign is dropped: -5000 is shown as an amount of 5000.
    EXPECT_EQ(Tournaments::fcfa_text(-5000), "5\u00a0000 FCFA");
    EXPECT_EQ(Tournaments::fcfa_text(0), "0 FCFA");
    // The refusal shows the text for `delisted` rather than the note "non", and an empty status
    // counts as pending.
    EXPECT_EQ(_all(Tournaments::cash_lines({{1000, 5000, "REFUSED", "", "non", "delisted", 0},
                  {1000, 5000, "PAID", "T1", "", "", 0}, {1000, 5000, "", "", "", "", 86'400}})),
        "Palier 1000 : 5\u00a0000 FCFA · refusé (tournoi retiré) | Palier 1000 : 5\u00a0000 FCFA · payé (référence T1) "
        "| Palier 1000 : 5\u00a0000 FCFA · en attente, dû à partir du 02/01/1970");
    EXPECT_EQ(Tournaments::sponsor_status_text({"Rose", "REFUSED", " floue "}), "Sponsor « Rose » : refusé (floue)");
    EXPECT_EQ(Tournaments::sponsor_status_text({"Rose", "", ""}), "");
    EXPECT_EQ(Tournaments::partner_status_text({true, true, "REFUSED", "trop jeune", 86'400}),
        "Ta demande n'a pas été retenue. Motif : trop jeune. Nouvelle demande possible à partir du 02/01/1970.");
}

TEST(CommunityTournaments, InvitationsAreShort)
{
    EXPECT_EQ(Tournaments::share_text("Chez Mamie", "ABC234", "https://x/?c=ABC234"),
        "Rejoins mon tournoi « Chez Mamie » sur Tamo Ludo !\nhttps://x/?c=ABC234\nCode : ABC234");
    // A name with a placeholder must come out unchanged, so it mustn't be used as a format.
    // Without a link its line is left out.
    EXPECT_EQ(Tournaments::share_text("%s", "ABC234", ""), "Rejoins mon tournoi « %s » sur Tamo Ludo !\nCode : ABC234");
}
