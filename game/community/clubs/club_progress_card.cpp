/*
 * Shows a club's progress in one card: its level, this week's chests, chests left from last week,
 * and the best contributors. add_progress_card calls one function for each part, and those after
 * the level add nothing if they have no data. What is needed after building, such as the chests to
 * draw and the keys for the buttons, is copied from the record. Taps on chests go out through the
 * OpenChest callback, and the countdown reloads the club when the week ends.
 */
#include "game/community/clubs/club_progress_card.h"
#include "engine/base/amount.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/community/clubs/club_manager.h"
#include "game/community/clubs/club_page.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/shared/goods/economy_config.h"

using club_page::add_text;

namespace {

/// Draws the chests on the way to the last goal: closed, ready to be opened, or empty.
class ChestShelf final : public Control {
public:
    explicit ChestShelf(const std::vector<ClubChest>& chests) : _chests(chests)
    {
        set_minimum_size({0, CHEST});
        set_pointer_mode(PointerMode::IGNORE);
    }

private:
    static constexpr float CHEST = 44;

    void draw(Canvas& canvas) override;
    static void _draw_chest(Canvas& canvas, Vec2 corner, const ClubChest& chest, Color paint);

    const std::vector<ClubChest> _chests;
};

}

// Centres a chest where the track below reaches its goal, but keeps it inside the shelf. With
// goals of 100, 250 and 500 and a width of 300, the centres are at 60, 150 and 300, and the left
// edges at 38, 128 and 256, the last one clamped from 278. There must be at least one chest, which
// _add_week ensures.
void ChestShelf::draw(Canvas& canvas)
{
    static const Color PAINTS[] = {Color::hex("#CF7F45"), Color::hex("#C9D0E6"), Color::hex("#F2B62E")};
    const float last = float(std::max(1, _chests.back().goal));
    for (std::size_t i = 0; i < _chests.size(); i++) {
        const float at = std::min(1.f, float(_chests[i].goal) / last) * size().x;
        // The inner max keeps the upper limit from falling below 0 on a very narrow shelf, as
        // std::clamp needs ordered limits.
        const float left = std::clamp(at - CHEST / 2, 0.f, std::max(0.f, size().x - CHEST));
        _draw_chest(canvas, {left, 0}, _chests[i], PAINTS[std::min(i, std::size(PAINTS) - 1)]);
    }
}

// Uses a grid of 48 units, scaled to CHEST: the point (24, 25) ends up 22 to the right of the
// corner and about 22.9 below it. Later shapes cover earlier ones, so their order matters.
void ChestShelf::_draw_chest(Canvas& canvas, Vec2 corner, const ClubChest& chest, Color paint)
{
    constexpr float UNIT = CHEST / 48, EDGE = 2.2f;
    constexpr Color IVORY{1, 0.965f, 0.89f};
    if (chest.claimed)
        paint = paint.mixed(Color::hex("#233282"), 0.55f);
    const auto at = [&](float x, float y) { return corner + Vec2(x, y) * UNIT; };
    const auto part = [&](Vec2 from, Vec2 size, float radius, Color color) {
        canvas.rounded({at(from.x - EDGE, from.y - EDGE), (size + 2 * EDGE) * UNIT}, (radius + EDGE) * UNIT, ink::DARK);
        canvas.rounded({at(from.x, from.y), size * UNIT}, radius * UNIT, color);
    };
    // The raised lid leaves a gap above the body. The body is drawn after the coins and hides
    // their lower parts, so they seem to lie inside.
    if (chest.claimable) {
        part({6, 4}, {36, 12}, 6, paint.darkened(0.12f));
        for (const Vec2 coin : {Vec2(16, 20), Vec2(24, 16), Vec2(32, 20)}) {
            canvas.disc(at(coin.x, coin.y), 7.4f * UNIT, ink::DARK);
            canvas.disc(at(coin.x, coin.y), 5.4f * UNIT, ink::GOLD);
        }
    } else
        part({6, 9}, {36, 14}, 7, paint.lightened(0.08f));
    part({6, 22}, {36, 19}, 4, paint);
    canvas.rect({at(34, 22), Vec2(8, 19) * UNIT}, paint.darkened(0.2f));
    part({20, 20}, {8, 10}, 3, IVORY);
    canvas.disc(at(24, 25), 1.8f * UNIT, ink::DARK);
    canvas.rounded({at(10, chest.claimable ? 25.f : 12.f), Vec2(7, 3) * UNIT}, 1.5f * UNIT, IVORY.with_alpha(0.85f));
}

// ---------------------------------------------------------------------------------------------------------------------

static Column& _add_part(Tray& card)
{
    return card.add<Margin>(Sides{14, 10, 14, 10}).add<Column>(6);
}

static std::string _time_left(std::int64_t ends_at_ms)
{
    return ClubManager::time_left_text(ends_at_ms, Tree::current().clock().unix_milliseconds());
}

static void _add_level(Tray& card, const ClubRecord& club)
{
    const ClubProgress& progress = *club.progress;
    // With level_floor 1000, next_level_at 1500 and total 1200, the track shows 200 / 500 = 0.4,
    // while the text shows the totals, 1200 / 1500. At the highest level, the difference is 0 or
    // less, and the track is filled without dividing by it.
    const int points_of_level = progress.next_level_at - progress.level_floor;
    const bool is_highest = points_of_level <= 0;
    auto& part = _add_part(card);
    add_text(part, tr("NIVEAU %d", progress.level), "Section");
    club_page::add_track(
        part, is_highest ? 1 : double(progress.total - progress.level_floor) / points_of_level, is_highest);
    add_text(part,
        is_highest ? tr("Niveau maximum  ·  %d points", amount_text(progress.total))
                   : tr("%d / %d points pour le niveau %d", amount_text(progress.total),
                         amount_text(progress.next_level_at), progress.level + 1));
    add_text(part,
        tr("Cote du club : %d  ·  Rang de la semaine : %s", club.prestige.value_or(0),
            club.rank_week > 0 ? fmt::format("#{}", club.rank_week) : "—"));
}

// Tests claimed first, as an opened chest has to say so whatever its other flags are. With
// active_min 5 and my_counted 3, a reached chest asks for 2 more games. With goal 500 and pool
// 420, an unreached one asks for 80 points. The lower limit of 1 avoids asking for 0 or less.
static std::string _state_of(const ClubChest& chest, const ClubWeek& week)
{
    if (chest.claimed)
        return tr_context("coffre", "Ouvert");
    if (chest.claimable)
        return tr("Ouvrir");
    if (chest.tier == ClubRules::CHIEF_TIER)
        return chest.reached ? tr("Joue %d parties", chest.active_min) : tr("Or : %d pts", chest.goal);
    return chest.reached ? tr("Joue %d de plus", std::max(1, week.active_min - week.my_counted))
                         : tr("Encore %d pts", std::max(1, chest.goal - week.pool));
}

static void _add_chest(Tray& card, const ClubWeek& week, const ClubChest& chest, const OpenChest& open)
{
    const bool is_chief = chest.tier == ClubRules::CHIEF_TIER;
    std::string reward = ClubManager::reward_text(chest.reward);
    if (is_chief)
        reward = trimmed(tr("%s  (%d actif%s)", reward, chest.active_count, chest.active_count > 1 ? "s" : ""));
    auto& row = card.add<Margin>(Sides{14, 8, 14, 8}).add<Row>(8);
    auto& texts = row.add<Column>(0);
    texts.set_horizontal(Align::FILL, 1);
    texts.set_vertical(Align::CENTER);
    add_text(texts,
        is_chief ? tr("Prime du chef  ·  à l'or")
                 : tr("%s  ·  %d pts", ClubManager::tier_label(chest.tier), chest.goal),
        "BodyM");
    add_text(texts, reward, "Caption");
    auto& button = row.add<Button>(_state_of(chest, week),
        chest.claimed         ? "CtaTertiary"
            : chest.claimable ? "CtaPrimary"
                              : "CtaSecondary");
    button.set_minimum_size({150, 44});
    button.override_theme("text_size", 16.f);
    button.set_vertical(Align::CENTER);
    button.set_disabled(!chest.claimable);
    // The handler runs after this function has returned, so it copies the callback, week and tier.
    // The week's key tells last week's chest from this week's. Disabling the button first blocks a
    // second tap.
    button.pressed.connect(&button, [&button, open, key = week.week, tier = chest.tier] {
        button.set_disabled(true);
        open(key, tier);
    });
}

/// Updates the text every minute. When the new week begins, reloads the club.
static Task<> _count_down_week(Label& line, int points, std::int64_t ends_at_ms)
{
    constexpr double MINUTE = 60;
    const Clock& clock = Tree::current().clock();
    do {
        line.set_text(tr("%d points  ·  remise à zéro dans %s", amount_text(points), _time_left(ends_at_ms)));
        const double seconds_left = double(ends_at_ms - clock.unix_milliseconds()) / 1000;
        // With 90 seconds left, this waits 60 and then 31, so it wakes a second after the end. If
        // the end has already passed, it waits a full minute, which keeps an outdated end time
        // from causing one reload right after another.
        co_await seconds(seconds_left > 0 ? std::min(MINUTE, seconds_left + 1) : MINUTE, Pace::REAL);
    } while (clock.unix_milliseconds() < ends_at_ms);
    service<ClubManager>().refresh_async();
}

static void _add_week(Tray& card, const ClubProgress& progress, const OpenChest& open)
{
    const ClubWeek& week = progress.week;
    if (week.chests.empty())
        return;
    // The last goal fills the track, so that the track and the shelf above it have the same scale.
    // It is at least 1 because it is a divisor.
    const int goal = std::max(1, week.chests.back().goal);
    auto& part = _add_part(card);
    add_text(part, "COFFRE DE LA SEMAINE", "Section");
    _count_down_week(add_text(part, ""), week.pool, progress.week_ends_at_ms);
    auto& progress_to_chests = part.add<Column>(0);
    progress_to_chests.add<ChestShelf>(week.chests);
    club_page::add_track(progress_to_chests, double(week.pool) / goal, week.pool >= goal);
    add_text(part,
        week.active ? tr("Tu es actif cette semaine (%d parties comptées).", week.my_counted)
                    : tr("Parties comptées pour toi : %d / %d. Seules les parties en ligne (rapide, classée, "
                         "événement) contre au moins un joueur d'un autre club comptent.",
                          week.my_counted, week.active_min));
    const auto& pay = MatchPay::shared();
    add_text(part,
        tr("Une partie compte si tu y joues au moins %d tours, et %d par jour au plus.", pay.least_turns,
            pay.paid_a_day),
        "Caption");
    for (const ClubChest& chest : week.chests)
        _add_chest(card, week, chest, open);
    if (week.chief)
        _add_chest(card, week, *week.chief, open);
}

// Lists just the chests that can still be opened. _add_chest copies what its button needs, so the
// list can be local.
static void _add_former_week(Tray& card, const ClubWeek& week, const OpenChest& open)
{
    std::vector<ClubChest> waiting;
    std::ranges::copy_if(week.chests, std::back_inserter(waiting), &ClubChest::claimable);
    if (week.chief && week.chief->claimable)
        waiting.push_back(*week.chief);
    if (waiting.empty())
        return;
    auto& part = _add_part(card);
    add_text(part, "COFFRE DE LA SEMAINE DERNIÈRE", "Section");
    add_text(part, "À ouvrir avant lundi 00:00 (UTC).");
    for (const ClubChest& chest : waiting)
        _add_chest(card, week, chest, open);
}

static void _add_best(Tray& card, const ClubRecord& club)
{
    const std::vector<ClubContribution>& best = club.progress->top;
    if (best.empty())
        return;
    auto& part = _add_part(card);
    add_text(part, "MEILLEURS CONTRIBUTEURS DE LA SEMAINE", "Section");
    for (std::size_t i = 0; i < best.size(); i++) {
        // Someone who has left the club can still be among the best, so the id may match no
        // member.
        const auto member = std::ranges::find(club.members, best[i].user_id, &ClubMember::user_id);
        add_text(part,
            tr("%d.  %s  —  %d pts", i + 1, member == club.members.end() ? tr("Ancien membre") : member->display_name,
                best[i].points));
    }
}

void add_progress_card(Node& page, const ClubRecord& club, const OpenChest& open)
{
    if (!club.progress)
        return;
    auto& card = page.add<Tray>(14.f);
    card.set_variation("Surface1");
    _add_level(card, club);
    _add_week(card, *club.progress, open);
    if (club.progress->prev_week)
        _add_former_week(card, *club.progress->prev_week, open);
    _add_best(card, club);
}
