/*
 * Builds two cards: one tells a recruited player how far away their gift is, the other lists the
 * players they have recruited themselves. Both turn record values into text and get the wording of
 * rewards and remaining times from ClubManager. add_recruits_card() draws the fixed part first;
 * once there is a reply, _add_answer() adds the totals and a row per recruit through
 * _add_recruit(). Nothing is kept between calls, so new data needs a newly built card.
 */
#include "game/community/clubs/club_recruits_card.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_page.h"
#include "game/connections/online/player_identity.h"
#include "game/interface/widgets/kit/tray.h"

using club_page::add_text;

static std::string _time_left(const ClubRecruit& recruit)
{
    // Both times are Unix milliseconds. The text is fixed when the card is built and doesn't count
    // down by itself.
    return ClubManager::time_left_text(recruit.expires_at_ms, Tree::current().clock().unix_milliseconds());
}

void add_gift_card(Node& page, const ClubRecruit& me)
{
    const std::string gift = ClubManager::reward_text(me.gift);
    const std::string recruiter = me.recruiter_name.empty() ? tr("ton parrain") : me.recruiter_name;
    auto& card = club_page::add_card(page, "Surface2");
    add_text(card, "TON CADEAU DE BIENVENUE", "Section");
    if (me.status == "validated") {
        add_text(card,
            tr("Cadeau débloqué (%s) : récupère-le dans Récompenses. %s a aussi reçu sa prime.", gift, recruiter));
        return;
    }
    if (me.status == "rejected") {
        add_text(card, "Ce téléphone sert déjà à un autre compte du même parrain : pas de cadeau.");
        return;
    }
    if (me.status == "expired") {
        add_text(card, "Les 30 jours sont passés : le cadeau n'est plus disponible.");
        return;
    }
    // A status other than the three above, even an empty one, is treated as pending. The lower
    // limit of 1 prevents a division by zero below.
    const int needed = std::max(1, me.games_needed);
    add_text(card,
        tr("Joue %d parties en ligne dans ce club pour débloquer ton cadeau (%s) et la prime de %s.", needed, gift,
            recruiter));
    // Converted first, as integer division would give 0 until the goal is reached: 3 games of 5
    // make 0.6.
    club_page::add_track(card, double(me.games) / needed);
    add_text(card,
        tr("%d / %d parties  ·  %d / %d adversaires différents  ·  reste %s", me.games, needed, me.opponents,
            me.opponents_needed, _time_left(me)));
    add_text(card,
        "Comptent : les parties rapides, classées ou d'événement contre au moins un joueur d'un autre club, 24 h après "
        "ton entrée.",
        "Caption");
}

// ---------------------------------------------------------------------------------------------------------------------

static void _add_recruit(Tray& card, const ClubRecruit& recruit)
{
    auto& part = card.add<Margin>(Sides{14, 10, 14, 10}).add<Column>(4);
    auto& header = part.add<Row>(8);
    auto& name = header.add<Label>(recruit.name.empty() ? tr(PlayerIdentity::UNKNOWN_NAME) : recruit.name, "BodyM");
    // The name is a player's own text or has already gone through tr(), so the label must not
    // translate it.
    name.set_translated(false);
    name.set_cut(true);
    name.set_horizontal(Align::FILL, 1);
    header.add<Label>(ClubManager::recruit_status_label(recruit.status, recruit.prime_skipped), "Caption")
        .set_vertical(Align::CENTER);
    const std::string prime = ClubManager::reward_text(recruit.prime);
    if (recruit.status == "pending") {
        add_text(part,
            tr("%d / %d parties  ·  %d / %d adversaires  ·  reste %s", recruit.games, recruit.games_needed,
                recruit.opponents, recruit.opponents_needed, _time_left(recruit)));
        add_text(part, tr("Prime prévue : %s%s", prime, recruit.star ? tr("  (recrue de choc)") : ""), "Caption");
    } else if (recruit.status == "validated" && recruit.prime_paid)
        add_text(part, tr("Prime : %s, à récupérer dans Récompenses.", prime));
    // Asked for whatever the status is; an empty note adds no line.
    if (const std::string note = ClubManager::recruit_note(recruit); !note.empty())
        add_text(part, note, "Caption");
}

static void _add_answer(Tray& card, Column& part, const ClubRecruits& loaded)
{
    constexpr std::size_t RECRUITS_SHOWN = 20;
    if (!loaded.ok) {
        add_text(part, ClubManager::map_error(loaded.error));
        return;
    }
    add_text(part,
        tr("Validées : %d  ·  Primes cette semaine : %d / %d", loaded.validated, loaded.week_paid, loaded.weekly_cap));
    if (loaded.recruits.empty())
        add_text(part, "Personne pour l'instant. Partage ton lien : chaque recrue apparaît ici.");
    // Of 35 recruits, the first 20 get a row, in the order of the reply. The totals above come
    // from the reply itself, so this limit doesn't lower them.
    for (std::size_t i = 0; i < std::min(loaded.recruits.size(), RECRUITS_SHOWN); i++)
        _add_recruit(card, loaded.recruits[i]);
}

void add_recruits_card(
    Node& page, const ClubRecord& club, const std::optional<ClubRecruits>& loaded, std::function<void()> invite)
{
    // Until the reply is there, a default ClubRecruits supplies the rewards for the text: 150
    // coins and 15 gems for the recruiter, 100 and 5 for the new player. The temporary lives as
    // long as the reference.
    const ClubRecruits& recruits = loaded ? *loaded : ClubRecruits();
    // Checked before the tray is added, so that no empty card is left on the page.
    if (recruits.error == "feature_disabled")
        return;
    auto& card = page.add<Tray>(14.f);
    card.set_variation("Surface1");
    auto& part = card.add<Margin>(14.f).add<Column>(8);
    add_text(part, "MES RECRUES", "Section");
    // The club record's code is used until the reply brings one. With neither, the line is left
    // out.
    const std::string& code = recruits.code.empty() ? club.recruit_code : recruits.code;
    if (!code.empty())
        add_text(part, tr("Ton code : %s", code), "TitleM");
    add_text(part,
        tr("Un nouveau joueur qui entre par ton lien et joue %d parties en ligne te rapporte %s (x1,5 s'il en gagne "
           "4) ; lui reçoit %s.",
            ClubRules::RECRUIT_GAMES_NEEDED, ClubManager::reward_text(recruits.prime),
            ClubManager::reward_text(recruits.gift)));
    add_text(
        part, "Seul compte son premier club : un joueur déjà passé par un club ne peut plus être recruté.", "Caption");
    club_page::add_button(part, "Copier mon lien d'invitation", "CtaSecondary").pressed.connect(&card, invite);
    if (loaded)
        _add_answer(card, part, *loaded);
    else
        add_text(part, "Chargement de tes recrues…");
}
