/*
 * Shows the missions of one period at a time and carries a claim from the press to the reward.
 * `_choose()` empties the list for a new tab, `_refresh()` matches rows to missions by id, and
 * `_sort()` puts claimed ones last; `missions_updated` repeats the latter two. `_claim()` is a
 * coroutine, so the list may change while it waits. Meanwhile `_held` keeps the row in its place,
 * and the locked counters wait for the coins and XP that `_celebrate()` sends.
 */
#include "game/prizes/missions/missions_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/interface.h"
#include "game/belongings/economy/wallet.h"
#include "game/interface/display/notices.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/prizes/missions/reward_text.h"
#include "game/prizes/season/battle_pass_manager.h"
#include "game/table/sound/audio_manager.h"

using Period = MissionDefinition::Period;

MissionsScreen::MissionsScreen()
{
    place(anchors::FULL);
    _ground.place(anchors::FULL);
    _lamp.place(anchors::TOP_WIDE, {0, 60, 0, 460});
    _scroll.place(anchors::FULL);
    _feedback.place(anchors::FULL);
    _feedback.configure_burst(18, 90, 0.25);
    // A tab's index is cast to `Period` and also picks the text in `NOTHING`, so all three must
    // have the same order.
    _tabs.set_tabs({"Quotidiennes", "Hebdomadaires", "Saison", "Défis"});
    _tabs.set_short_tabs({"Jour", "Semaine", "Saison", "Défis"});
    _tabs.set_fill(true);
    _tabs.tab_selected.connect(this, &MissionsScreen::_choose);
    _bar.set_show_wallet(true);
    ScreenFrame::apply(&_frame, &_bar);
    ButtonJuice::attach(*this);
}

/// Opens the tab where something can be claimed, preferably that of today, and scrolls to it.
void MissionsScreen::ready()
{
    AudioManager::choose(AudioManager::RECOMPENSES);
    auto& missions = service<MissionManager>();
    std::optional<Period> first;
    for (const auto& progress : missions.get_active_missions())
        if (progress.is_claimable() && (!first || progress.mission->period == MissionDefinition::DAILY))
            first = progress.mission->period;
    _tabs.set_selected(first.value_or(MissionDefinition::DAILY));
    _choose(_tabs.selected());
    tree().defer(*this, [this] {
        for (const ClaimRow* row : _column.all<ClaimRow>())
            if (row->card_state() == ClaimRow::CLAIMABLE)
                return _scroll.reveal(*row, 16);
    });
    missions.missions_updated.connect(this, &MissionsScreen::_refresh);
    _minute.timeout.connect(this, &MissionsScreen::_refresh_header);
}

void MissionsScreen::_choose(int period)
{
    static constexpr std::pair<const char*, const char*> NOTHING[] = {
        {"Rien à faire aujourd'hui", "De nouvelles missions arrivent à minuit."},
        {"Aucune mission hebdomadaire", "Aucune mission hebdomadaire active pour le moment."},
        {"Aucune mission de saison", "Aucune mission de saison active pour le moment."},
        {"Aucun défi", "Aucun défi permanent pour le moment."}};
    _period = Period(period);
    _empty.set_title(NOTHING[period].first);
    _empty.set_message(NOTHING[period].second);
    // `_rows` points into the list, so both are emptied together; `_refresh()` would otherwise set
    // up rows that have been freed.
    _list.free_children();
    _rows.clear();
    _held.clear();
    _refresh_header();
    _refresh();
}

void MissionsScreen::_refresh_header()
{
    const LocalTime now = tree().clock().local();
    // At 21:30, 1440 - 1260 - 30 leaves 150 minutes, shown as 2 h 30.
    const int left = 24 * 60 - now.hour * 60 - now.minute;
    // Adds the full days after today: weekday 3 at 21:30 gives 2 + 4 * 24 = 98 hours, shown as 4 j
    // 2 h. Weekday 0 adds none, so the week ends with that day.
    const int week_hours = left / 60 + (7 - now.weekday) % 7 * 24; // until unclaimed rewards are gone
    _header.set_text(_period == MissionDefinition::DAILY ? tr("MISSIONS DU JOUR · %d h %02d", left / 60, left % 60)
            : _period == MissionDefinition::WEEKLY
            ? tr("MISSIONS DE LA SEMAINE · %d j %d h", week_hours / 24, week_hours % 24)
            : _period == MissionDefinition::SEASON ? tr("MISSIONS DE SAISON")
                                                   : tr("DÉFIS PERMANENTS"));
    _minute.start(60 - now.second, false, Pace::REAL);
}

void MissionsScreen::_refresh()
{
    std::map<std::string, MissionRow*> former = std::exchange(_rows, {});
    for (const auto& progress : service<MissionManager>().get_active_missions()) {
        if (progress.mission->period != _period)
            continue;
        const std::string& id = progress.mission->id;
        // An unknown id gives null here and gets a new row below. What is left in `former` after
        // the loop has no active mission any more.
        MissionRow*& row = _rows[id] = former[id];
        former.erase(id);
        const bool is_known = row;
        if (!is_known) {
            row = &_list.add<MissionRow>();
            row->claim_pressed.connect(this, [this, id] { _claim(id); });
        }
        row->setup(progress, is_known);
    }
    for (const auto& [id, row] : former) // the mission has expired
        row->queue_free();
    _empty.set_visible(_rows.empty());
    _sort(false);
}

void MissionsScreen::_sort(bool animate)
{
    std::vector<MissionRow*> order;
    // Two passes over the catalogue: first the rows not yet claimed or still held, then the
    // claimed ones, each group in catalogue order.
    for (const bool claimed : {false, true})
        for (const MissionDefinition& mission : MissionCatalog::shared().all())
            if (const auto row = _rows.find(mission.id); row != _rows.end()
                && claimed == (row->second->card_state() == ClaimRow::CLAIMED && !_held.contains(mission.id)))
                order.push_back(row->second);
    std::vector<float> before;
    for (std::size_t i = 0; i < order.size(); i++) {
        before.push_back(order[i]->position().y);
        _list.move_child(*order[i], int(i));
    }
    if (!animate || !Motion::loops())
        return;
    interface().lay_out();
    for (std::size_t i = 0; i < order.size(); i++)
        if (const float offset = before[i] - order[i]->position().y; offset != 0) {
            // A row that moved from 0 to 200 gets an offset of -200, so it seems to stand still
            // and then slides to its new place.
            order[i]->set_visual_offset({0, offset});
            tween(*order[i]).offset({0, 0}).over(0.25).curve(BACK_OUT);
        }
}

// ---------------------------------------------------------------------------------------------------------------------
// Claiming a reward

EconomyBar* MissionsScreen::_counters() const
{
    const auto* wallet = dynamic_cast<const Wallet*>(_bar.wallet());
    return wallet ? &wallet->economy_bar() : nullptr;
}

// Takes the id by value, since a refresh may free the row, and with it the handler's copy, while
// the coroutine waits.
Task<> MissionsScreen::_claim(std::string id)
{
    constexpr double CLAIM_HOLD_SEC = 0.9; // the mission keeps its place for this long
    _rows[id]->set_claim_in_progress(true);
    // Read before the claim, which may hide the reward box and raise the tier.
    const Vec2 from = _rows[id]->get_reward_source_global_position();
    const int tier = service<BattlePassManager>().get_current_tier_index();
    // Has to precede the claim: an update that arrives during the wait sorts the rows, too.
    _held.insert(id);
    EconomyBar* counters = _counters();
    // What is locked here has to be unlocked later: `_celebrate()` does so when coins and XP have
    // arrived, and the branch for claims that aren't new does it at once.
    if (counters) {
        counters->lock_coin_display();
        counters->lock_pass_display();
    }
    const auto claim = co_await service<MissionManager>().claim_reward_async(id);
    // Looked up again, as the mission may have expired or the tab changed during the wait; `[]`
    // would insert a null row.
    if (const auto row = _rows.find(id); row != _rows.end())
        row->second->set_claim_in_progress(false);
    if (claim.is_new) {
        _celebrate(*MissionCatalog::shared().find(id), from, tier);
        co_await seconds(CLAIM_HOLD_SEC);
    } else if (counters) {
        counters->unlock_coin_display();
        counters->unlock_pass_display();
    }
    if (!claim.ok)
        tell_claim_failure(claim.error);
    _held.erase(id);
    _sort(true);
}

void MissionsScreen::_celebrate(const MissionDefinition& mission, Vec2 from, int tier_before)
{
    if (const auto row = _rows.find(mission.id); row != _rows.end())
        row->second->celebrate();
    Sounds::play("sfx_reward_claim");
    const RewardSum reward{.coins = mission.reward_coins, .xp = mission.reward_xp, .item = mission.reward_item_id};
    // Wait until the coins have arrived: the notice would cover the counters.
    const auto notify = [text = reward.text()] {
        service<Notices>().notify_local("Mission accomplie", text, "MISSION");
    };
    EconomyBar* counters = _counters();
    if (!counters)
        return notify();
    _feedback.spawn_coin_reward(
        from, counters->get_coin_target_global_position(), mission.reward_coins,
        [counters](int share) { counters->bump_coin_display(share); },
        [counters, notify] {
            counters->unlock_coin_display();
            notify();
        });
    _feedback.spawn_xp_reward(
        from, _pass.bar_center(), mission.reward_xp, [counters](int share) { counters->bump_pass_display(share); },
        [counters, tier_before] {
            counters->unlock_pass_display();
            // `tier_before` dates from before the claim, so the sound marks a tier reached since
            // then, once the XP has landed.
            if (service<BattlePassManager>().get_current_tier_index() > tier_before)
                Sounds::play("sfx_tier_up");
        });
}
