/*
 * Draws rows whose reward can be claimed and decides when they react to a press.
 * `MissionRow::setup()` derives a state from the mission's progress and fills texts, bar and
 * reward. `set_state()` restyles the row for it, while `_refresh()` combines state, claim in
 * progress and reward text into what is visible and pressable. A press merely emits
 * `claim_pressed`: the owner makes the claim and brackets it with `set_claim_in_progress()`.
 */
#include "game/prizes/missions/mission_row.h"
#include "engine/base/amount.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/icons/currency_icons.h"
#include "game/interface/theme/ingredients.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/prizes/missions/mission_evaluator.h"
#include "game/prizes/missions/reward_text.h"

static const Color TAKE = Color::hex("#6EDC2A"), TAKE_EDGE = Color::hex("#3FA316");

static StyleBox _pill(Color fill, float depth)
{
    StyleBox box = paper(fill, ink::DARK, depth);
    box.round(999).border = Sides::all(2);
    return padded(std::move(box), Sides::both(18, 5));
}

/// Returns the ground of a row in that state.
static StyleBox _card(ClaimRow::CardState state, bool is_down)
{
    const Sides room = Sides::both(0, 4);
    if (state == ClaimRow::CLAIMED)
        return padded(bordered(ink::WHITE.with_alpha(0.14f), ink::WHITE.with_alpha(0.35f), 16, 2), room);
    // `is_down` counts in this state alone, as `_refresh()` makes rows in the others ignore the
    // pointer.
    if (state == ClaimRow::CLAIMABLE)
        return padded(paper(is_down ? TAKE.darkened(0.06f) : TAKE, TAKE_EDGE, is_down ? 1 : 4), room);
    return padded(paper(ink::WHITE), room);
}

/// On green rows, secondary texts are dark, too.
static std::shared_ptr<const Theme> _on_green()
{
    // Built at the first call as a copy, so the theme of `on_paper()` stays as it is, and shared
    // by the green rows from then on.
    static const auto theme = [] {
        auto green = std::make_shared<Theme>(*on_paper());
        for (const char* role : {"BodyS", "Caption", "RowTag"})
            green->type(role).color("text", ink::DARK);
        return green;
    }();
    return theme;
}

// The members are initialised in the order of their declaration: the halo is added to the button
// and the amount to the reward box, so button and box have to stay declared before them.
ClaimRow::ClaimRow()
    : _claim(add_part<Button>(find<Column>("Texts")->add<Margin>(Sides{0, 6, 0, 4}), "ClaimButton", "Réclamer")),
      _halo(_claim.add<ClaimHalo>()),
      _reward(add_part<PanelBox>(row(), "RewardBox")),
      _amount(_reward.add<IconLabel>("", "", "Numeric")),
      _pop(add<TweenOnce>())
{
    title_label().set_cut(false);
    title_label().set_wrap(true);
    progress().set_thick(true);
    _claim.set_horizontal(Align::START);
    _claim.override_theme("normal", _pill(ink::WHITE, 3));
    _claim.override_theme("hover", _pill(ink::WHITE, 3));
    _claim.override_theme("pressed", _pill(ink::WHITE.darkened(0.06f), 1));
    for (const char* color : {"text", "text_pressed"})
        _claim.override_theme(color, ink::DARK);
    _claim.override_theme("text_size", 16.f);
    _halo.max_pulses = 8;
    _reward.set_vertical(Align::CENTER);
    _amount.set_icon_side(22);
    _amount.set_gap(4);
    _amount.label().override_theme("text_size", 18.f);
    for (Button* button : std::initializer_list<Button*>{this, &_claim})
        button->pressed.connect(this, [this] { claim_pressed.emit(); });
    // `set_state()` returns early if the state is unchanged, and `_state` starts as RUNNING.
    // Another value here makes the next call go through and set the boxes and the theme.
    _state = CLAIMED;
    set_state(RUNNING);
}

void ClaimRow::set_state(CardState state)
{
    if (std::exchange(_state, state) == state)
        return;
    for (const char* box : {"normal", "hover", "pressed", "disabled"})
        override_theme(box, _card(state, box == std::string_view("pressed")));
    set_theme(state == CLAIMED ? nullptr : state == CLAIMABLE ? _on_green() : on_paper());
    progress().set_state(state == CLAIMED ? ProgressTrack::COMPLETE : ProgressTrack::RUNNING);
    StyleBox box = StyleBox::flat(Color::hex(state == CLAIMABLE ? "#A8F264" : "#E3EEFF"), 12);
    box.border = Sides::all(2);
    box.border_color = ink::DARK;
    _reward.override_theme("panel", padded(std::move(box), Sides::both(10, 4)));
    _refresh();
}

void ClaimRow::set_claim_in_progress(bool in_progress)
{
    _is_claiming = in_progress;
    _refresh();
}

void ClaimRow::_refresh()
{
    const bool is_claimable = _state == CLAIMABLE && !_is_claiming;
    // Hides the margin around the button, not just the button, so that its 6 above and 4 below
    // take no room either.
    _claim.parent()->set_visible(is_claimable);
    _halo.set_active(is_claimable);
    set_pointer_mode(is_claimable ? PointerMode::STOP : PointerMode::IGNORE);
    set_focus_mode(is_claimable ? FocusMode::KEYBOARD : FocusMode::NONE);
    _reward.set_visible(_state != CLAIMED && !_amount.text().empty());
}

void ClaimRow::set_reward(Icon icon, int amount)
{
    _amount.icon_rect().set_icon(std::move(icon));
    _amount.icon_rect().show();
    // An empty text is the sign by which `_refresh()` hides the box, so the text has to be set
    // before that call.
    _amount.set_text(amount > 0 ? amount_text(amount) : "");
    _refresh();
}

Vec2 ClaimRow::get_reward_source_global_position() const
{
    // Claimed rows hide the box, so a caller who wants its centre has to ask before the state
    // changes.
    return _reward.is_visible() ? _reward.center() : center();
}

// ---------------------------------------------------------------------------------------------------------------------

/// A match that the others leave at once doesn't count, so a mission completed in it is only paid after the next match.
static std::string _matches_left(int count)
{
    return count == 1 ? tr("Encore une partie jusqu'au bout") : tr("Encore %d parties jusqu'au bout", count);
}

/// Says where the mission counts and what it pays. Either text may be empty.
static std::string _compose_subtitle(const std::string& where, const std::string& reward)
{
    return where + (where.empty() || reward.empty() ? "" : " · ") + reward;
}

void MissionRow::setup(const MissionManager::Progress& progress, bool animate)
{
    const MissionDefinition& mission = *progress.mission;
    const RewardSum reward{.coins = mission.reward_coins, .xp = mission.reward_xp};
    const CardState state = progress.claimed ? CLAIMED : progress.is_claimable() ? CLAIMABLE : RUNNING;
    // With 5 of 5 counted but matches still to play, the row stays RUNNING, and its subtitle tells
    // how many matches are left in place of the reward.
    const bool only_lacks_matches =
        !progress.claimed && progress.count >= progress.target_count && !progress.is_claimable();
    set_row(mission.display_name,
        only_lacks_matches ? _matches_left(progress.matches_left)
                           : _compose_subtitle(MissionEvaluator::where_caption(mission), reward.text()),
        progress.claimed ? "" : filled("%d / %d", progress.count, progress.target_count));
    set_icon_name(progress.claimed ? "check" : "target");
    // On narrow screens, this tag would break the title's words, and the button says the same.
    const bool says_claimable = state == CLAIMABLE && !Responsive::is_narrow();
    set_tag(state == CLAIMED ? "Réclamée" : says_claimable ? "À réclamer" : "");
    set_state(state);
    // A claimed mission gets a full bar whatever its count. The maximum with 1 avoids dividing by
    // a target of 0.
    ListRow::set_progress(progress.claimed ? 1 : double(progress.count) / std::max(progress.target_count, 1), animate);
    // The box shows one kind of reward: coins if there are some, otherwise XP. If both are 0, the
    // box is hidden.
    if (mission.reward_coins > 0)
        set_reward(CurrencyIcons::coin(), mission.reward_coins);
    else
        set_reward(CurrencyIcons::xp(), mission.reward_xp);
}
