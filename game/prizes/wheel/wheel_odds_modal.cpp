/*
 * Fills a dialog with the probabilities of one wheel, written as a list from top to bottom.
 * show_for() empties the list and rebuilds it from the definition it is given, so nothing from an
 * earlier wheel stays. The section builders append to content_box() through three small helpers,
 * which makes the order of the calls the order on screen. A part that the wheel doesn't have, such
 * as a guarantee or a video spin, leaves out its text.
 */
#include "game/prizes/wheel/wheel_odds_modal.h"
#include "engine/base/amount.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/table/nameplate/rarity_frame.h"
#include <set>

// Takes a fraction, not a percentage: 0.125 becomes 12.50 with two decimals. French puts a space
// before the sign.
std::string percent_text(double probability)
{
    return decimal_text(probability * 100, 2) + (locale().starts_with("fr") ? " %" : "%");
}

WheelOddsModal::WheelOddsModal()
{
    lay_out(440);
    hide();
    set_header("Chances");
    set_actions("Compris");
    primary_pressed.connect(this, &WheelOddsModal::dismiss);
}

void WheelOddsModal::show_for(const WheelPtr& wheel)
{
    // The helpers only append, so the rows of the previous call have to go first.
    content_box()->free_children();
    if (wheel)
        _add_odds(*wheel);
    else
        _add_text(tr("Aucune roue disponible pour le moment."), "BodyM");
    show();
    // Comes last, when the content that decides the panel's height is complete.
    _clamp_panel();
}

void WheelOddsModal::_add_odds(const FortuneWheelDefinition& wheel)
{
    _add_text(tr(wheel.display_name), "TitleM");
    if (!wheel.description.empty())
        _add_text(tr(wheel.description));
    _add_section("Chances par rareté");
    // The odds are in ten-thousandths: 1250 / 10'000.0 = 0.125, shown as 12.50%. The
    // floating-point divisor keeps the fraction.
    for (const auto& [rarity, bp] : wheel.rarity_odds)
        _add_row("", Rarity::display_name(rarity), bp / 10'000.0, rarity_color(rarity));
    if (wheel.pity_enabled)
        _add_guarantee(wheel);
    _add_rewards(wheel);
    if (wheel.rotation_length > 1)
        _add_text(tr("Le contenu de cette roue change chaque jour (%d variantes).", wheel.rotation_length));
    _add_duplicates(wheel);
    _add_spins(wheel);
    _add_text(
        tr("Les chances affichées sont exactement celles utilisées par le serveur pour chaque tour, hors garantie."),
        "Caption");
}

void WheelOddsModal::_add_guarantee(const FortuneWheelDefinition& wheel)
{
    const std::string rarity = Rarity::display_name(wheel.pity_target);
    _add_section("Garantie");
    // With a threshold of 10, the text promises the rarity within 10 spins: after 9 spins below
    // it, the tenth is guaranteed. Hence the threshold minus one.
    _add_text(tr("Au moins %s en %d tours maximum : si les %d tours précédents sont restés en dessous, le suivant est "
                 "garanti %s ou mieux.",
        rarity, wheel.pity_threshold, wheel.pity_threshold - 1, rarity));
    // One spin left, and also zero or less, reads as "the next spin", so the text with a number
    // starts at 2.
    _add_text(wheel.pity_remaining > 1 ? tr("Pour toi : garanti dans %d tours au plus.", wheel.pity_remaining)
                                       : tr("Pour toi : garanti au prochain tour."),
        "BodyM");
}

/// Rarest first.
void WheelOddsModal::_add_rewards(const FortuneWheelDefinition& wheel)
{
    _add_section("Récompenses possibles");
    // Goes through the segments once for each rarity instead of sorting them, so prizes of equal
    // rarity keep the wheel's order. This relies on the rarities being consecutive numbers.
    for (int rarity = Rarity::MYTHIC; rarity >= Rarity::COMMON; rarity--)
        for (const auto& segment : wheel.segments) {
            if (segment.rarity != rarity)
                continue;
            const Color color = rarity_color(rarity);
            // The jackpot is checked before the reward, as its slice stands for a whole pool:
            // first a row for the slice itself, then one for each prize in the pool with the
            // pool's own probability.
            if (segment.jackpot) {
                _add_row("", fmt::format("{} ({})", tr(wheel.jackpot_label), Rarity::display_name(rarity)),
                    segment.probability, color);
                // A transparent pip still takes up its width, so the pool's prizes line up with
                // the other rows but look subordinate to the jackpot.
                for (const auto& [reward, probability] : wheel.jackpot_pool)
                    _add_row(reward.icon_name(), reward.display_name(), probability, color.with_alpha(0));
            } else if (segment.reward) {
                _add_row(segment.reward->icon_name(), segment.reward->display_name(), segment.probability, color);
            }
        }
}

/// What a prize is converted to if the player already has it: one line for each rarity.
void WheelOddsModal::_add_duplicates(const FortuneWheelDefinition& wheel)
{
    std::vector<std::string> lines;
    // The insertion is the last condition, so a segment without a duplicate reward doesn't use up
    // its rarity. The first segment that qualifies speaks for its rarity; with two epic looks,
    // only the first adds a line.
    std::set<int> listed;
    for (const auto& segment : wheel.segments)
        if ((segment.jackpot || (segment.reward && segment.reward->is_item())) && segment.duplicate_reward
            && listed.insert(segment.rarity).second)
            lines.push_back(
                tr("%s : %s", Rarity::display_name(segment.rarity), segment.duplicate_reward->display_name()));
    if (lines.empty())
        return;
    _add_section("Déjà possédé ?");
    _add_text(tr("Un objet que tu possèdes déjà est converti automatiquement : ")
        + fmt::format("{}.", fmt::join(lines, ", ")));
}

void WheelOddsModal::_add_spins(const FortuneWheelDefinition& wheel)
{
    _add_section("Tours");
    // A source that gives no spins gets no line, so a count of 0 is never shown.
    if (const int count = wheel.free_per_day(); count > 0)
        _add_text(tr(count == 1 ? "%d tour gratuit par jour." : "%d tours gratuits par jour.", count));
    if (const int count = wheel.pass_per_day(); count > 0)
        _add_text(tr("Pass Premium : +%d tour par jour.", count));
    if (wheel.ad_enabled())
        _add_text(tr("Vidéo : +1 tour (%d par jour).", int32_in(wheel.ad, "dailyLimit")));
    if (wheel.premium_enabled)
        _add_text(tr("Tour premium : %d gemmes, mêmes chances que ci-dessus.", wheel.premium_cost_gems));
}

// ---------------------------------------------------------------------------------------------------------------------

void WheelOddsModal::_add_section(std::string_view title)
{
    content_box()->add<Control>().set_minimum_size({0, 4}); // some distance from the text above
    // Translated before it is put in capitals, because the translation is looked up by the
    // original spelling. The label must not translate the result again.
    auto& label = content_box()->add<Label>(upper(tr(title)), "TitleS");
    label.set_translated(false);
    label.override_theme("text", Tokens::color("accent_primary"));
}

void WheelOddsModal::_add_text(std::string text, std::string variation)
{
    auto& label = content_box()->add<Label>(std::move(text), std::move(variation));
    label.set_translated(false);
    label.set_wrap(true);
}

void WheelOddsModal::_add_row(const std::string& icon, std::string name, double probability, Color pip)
{
    constexpr float ROW_ICON = 28;
    auto& row = content_box()->add<Row>(8);
    row.add<ColorFill>(pip).set_minimum_size({6, ROW_ICON});
    if (!icon.empty())
        row.add<GlyphBox>(icon, ROW_ICON).set_vertical(Align::CENTER);
    auto& title = row.add<Label>(std::move(name), "BodyM");
    title.set_wrap(true);
    // The name takes the width that is left, which pushes the percentages to the right edge, and
    // wraps if it is too long.
    title.set_horizontal(Align::FILL, 1);
    auto& value = row.add<Label>(percent_text(probability), "TitleS");
    for (Label* label : {&title, &value})
        label->set_translated(false);
}
