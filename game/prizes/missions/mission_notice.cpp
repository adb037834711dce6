/*
 * Builds the notices that appear during a match, wait for a while and take themselves away. The
 * base constructor lays out icon, headline and accent stripe and starts the lifetime; the derived
 * constructors then fill `lines()`. `ready()` plays `come()`, and the timer or a caller reaches
 * `dismiss()`, which plays `go()`, emits `finished` and frees the notice. With reduced motion both
 * animations are skipped, and the notice appears and goes at once.
 */
#include "game/prizes/missions/mission_notice.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/effects/celebration_fx.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/kit/game_toast.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/prizes/missions/mission_feedback_tuning.h"

using Progress = MissionManager::Progress;

// Runs in the initialiser list, as `_lines` is a reference and has to be bound before the
// constructor's body. `PanelBox` is complete by then, so children can be added.
static Column& _beside_icon(PanelBox& notice, Color accent)
{
    auto& row = notice.add<Margin>(Sides::both(14, 10)).add<Row>(12);
    auto& icon = row.add<GlyphBox>("rewards", 28.f);
    icon.set_tint(accent);
    icon.set_vertical(Align::CENTER);
    auto& lines = row.add<Column>(2);
    lines.set_horizontal(Align::FILL, 1);
    return lines;
}

MissionNotice::MissionNotice(std::string_view accent, const std::string& headline, double lifetime)
    : PanelBox("Surface2"),
      _lines(_beside_icon(*this, Tokens::color(accent)))
{
    set_pointer_mode(PointerMode::IGNORE);
    set_horizontal(Align::END);
    auto& title = _lines.add<Label>(headline, "BodyM");
    title.override_theme("text", Tokens::color(accent));
    title.set_wrap(true);
    Elevation::apply(*this, "Surface2", 1, "radius_m");
    // Read after `Elevation::apply` and changed in its border alone, so the rest of the box in
    // force is kept.
    StyleBox box = theme_box("panel");
    box.border = {4, 0, 0, 0};
    box.border_color = Tokens::color(accent);
    override_theme("panel", box);
    _lifetime.timeout.connect(this, &MissionNotice::dismiss);
    _lifetime.start(lifetime, false, Pace::REAL);
}

void MissionNotice::enter()
{
    set_minimum_size({std::clamp(interface().size().x - GameToast::SIDE_GUTTER, 0.f, GameToast::MAX_WIDTH), 0});
}

void MissionNotice::ready()
{
    if (Motion::reduced())
        return;
    // Both kinds of `come()` animate the opacity to 1 but don't set where it starts, so it has to
    // be 0 before.
    set_opacity(0);
    _moving = come();
}

void MissionNotice::dismiss()
{
    // The timer and a caller may both dismiss the notice. The first call gets false and goes on; a
    // later one gets true and stops, so `finished` is emitted once.
    if (std::exchange(_is_dismissed, true))
        return;
    const auto end = [this] {
        finished.emit();
        queue_free();
    };
    // Stops an entrance that is still running, which would otherwise pull the opacity up while
    // `go()` pulls it down.
    _moving.kill();
    if (Motion::reduced())
        return end();
    _moving = go();
    _moving.finished().connect_once(this, end);
}

// ---------------------------------------------------------------------------------------------------------------------

std::string MissionProgressChip::threshold_headline(const Progress& mission, int threshold)
{
    const int left = std::max(mission.target_count - mission.count, 0);
    // Half is rounded up: a target of 5 gives 3, a target of 4 gives 2. At threshold 3 of 5 with a
    // count of 3, the headline says that 2 are left.
    if (threshold == (mission.target_count + 1) / 2)
        return tr("MOITIÉ FAITE — ENCORE %d", left);
    return left == 1 ? tr("PLUS QU'UNE !") : tr("PLUS QUE %d", left);
}

// `missions` must not be empty, as a list that isn't longer than 1 has its first entry read.
MissionProgressChip::MissionProgressChip(const std::vector<Progress>& missions, int threshold)
    : MissionNotice("accent_info",
          missions.size() > 1 ? tr("%d MISSIONS AVANCENT", missions.size())
                              : threshold_headline(missions[0], threshold),
          MissionFeedbackTuning::shared().progress_duration)
{
    std::vector<std::string> names;
    for (const Progress& progress : missions)
        names.push_back(tr(progress.mission->display_name));
    lines().add<Label>(fmt::format("{}", fmt::join(names, " · ")), "BodyS").set_wrap(true);
    if (missions.size() > 1)
        return;
    auto& row = lines().add<Row>();
    auto& bar = row.add<ProgressTrack>();
    bar.set_horizontal(Align::FILL, 1);
    bar.set_vertical(Align::CENTER);
    bar.set_ratio(double(missions[0].count) / missions[0].target_count, false);
    row.add<Label>(filled("%d / %d", missions[0].count, missions[0].target_count), "Caption");
}

static constexpr float SLIDE = 20;

Tween MissionProgressChip::come()
{
    set_visual_offset({0, -SLIDE});
    return tween(*this).opacity(1).offset({0, 0}).over(0.22).curve(SINE_OUT);
}

Tween MissionProgressChip::go()
{
    return tween(*this).opacity(0).offset({0, -SLIDE}).over(0.18).curve(SINE_IN);
}

static std::string _title_for(std::size_t missions)
{
    static constexpr const char* TITLES[] = {"MISSION ACCOMPLIE", "DOUBLE MISSION", "TRIPLE MISSION", "MULTI MISSION"};
    // One mission takes index 0, three take 2, and four or more share index 3. The count must be
    // at least 1, as 0 - 1 would wrap around.
    return tr(TITLES[std::min<std::size_t>(missions, 4) - 1]);
}

/// "+5 · +15 XP"
static std::string _amounts(const MissionDefinition& mission)
{
    const std::string coins = filled("+%d", mission.reward_coins);
    return mission.reward_xp > 0 ? coins + " · " + tr("+%d XP", mission.reward_xp) : coins;
}

MissionCelebration::MissionCelebration(const std::vector<Progress>& missions)
    : MissionNotice(missions.size() > 1 ? "accent_primary" : "accent_success", _title_for(missions.size()),
          missions.size() > 1 ? MissionFeedbackTuning::shared().combo_duration
                              : MissionFeedbackTuning::shared().completion_duration)
{
    const bool is_one = missions.size() == 1;
    for (const Progress& progress : missions) {
        const MissionDefinition& mission = *progress.mission;
        _total.coins += mission.reward_coins;
        _total.xp += mission.reward_xp;
        auto& row = lines().add<Row>(12);
        auto& name = row.add<Label>(mission.display_name, "BodyS");
        name.set_wrap(true);
        name.set_horizontal(Align::FILL, 1);
        if (!is_one)
            row.add<Label>(_amounts(mission), "BodyS");
    }
    if (is_one)
        lines().add<Label>(filled("%d / %d", missions[0].target_count, missions[0].target_count), "Caption");
    auto& reward = lines().add<Row>(12);
    if (!is_one)
        reward.add<Label>("TOTAL", "BodyM");
    // Holds the full total from the start, so it is right without the count-up too, which
    // `ready()` skips with reduced motion.
    _reward = reward.add<Label>(_total.text(), "BodyM");
    if (std::ranges::any_of(missions, [](const Progress& progress) { return progress.matches_left > 0; }))
        lines().add<Label>("À toi si la partie va jusqu'au bout.", "BodyS").set_wrap(true);
}

void MissionCelebration::ready()
{
    MissionNotice::ready();
    if (Motion::reduced())
        return;
    const auto count_up = [this](double part) {
        // Counts from 1 to the amount: 10 shows 1 at the start, 6 halfway and 10 at the end. The
        // minimum keeps an amount of 0 at 0, where the sum alone would start at 1.
        const auto share = [&](int amount) { return std::min(amount, 1 + int(std::lround(part * (amount - 1)))); };
        _reward->set_text(RewardSum{.coins = share(_total.coins), .xp = share(_total.xp)}.text());
    };
    tween(*this).value(0, 1, count_up).over(MissionFeedbackTuning::shared().reward_count_duration);
    if (!MissionFeedbackTuning::shared().enable_particles)
        return;
    auto& glints = add<CelebrationFx>();
    glints.set_floating(true);
    glints.place(anchors::FULL);
    // The effect was just added; laying out now makes sizes and positions current before the
    // glints are placed by them.
    interface().lay_out();
    glints.glints(center(), 12, size() * 0.5f);
}

Tween MissionCelebration::come()
{
    set_scale(0.7f);
    return tween(*this).opacity(1).scale(1).over(0.24).curve(BACK_OUT);
}

Tween MissionCelebration::go()
{
    return tween(*this).opacity(0).scale(0.9f).over(0.22).curve(SINE_IN);
}
