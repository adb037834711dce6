/*
 * Turns changes in the missions' progress into notices during a match. On each `missions_updated`,
 * _compare checks the present progress against the last one seen, and collects missions that have
 * crossed a threshold or been completed. A timer for each of the two collections gathers what
 * arrives close together, then one Notice goes into a queue sorted by priority. _show_next takes
 * from that queue if the active seat isn't local and no notice is showing; it runs after each new
 * notice, when a turn ends and when a notice has finished.
 */
#include "game/prizes/missions/mission_feedback_layer.h"
#include "engine/scene/tree.h"
#include "game/interface/display/responsive.h"
#include "game/interface/settings/settings_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/prizes/missions/mission_feedback_tuning.h"
#include "game/prizes/missions/mission_notice.h"
#include "game/table/feedback/game_toast_layer.h"
#include "game/table/sound/audio_manager.h"

static constexpr char PROGRESS_SOUND[] = "sfx_mission_progress_pool";

MissionFeedbackLayer::MissionFeedbackLayer(GameToastLayer& toasts) : _toasts(toasts)
{
    set_name("MissionFeedbackLayer");
}

void MissionFeedbackLayer::ready()
{
    if (auto* audio = find_service<AudioManager>())
        audio->slot_gains_db[PROGRESS_SOUND] = MissionFeedbackTuning::shared().progress_sfx_gain_db;
    // Nothing is known yet, so this first call only records the present state; earlier progress
    // isn't announced.
    _compare();
    service<MissionManager>().missions_updated.connect(this, &MissionFeedbackLayer::_compare);
    _progress_pause.timeout.connect(this, &MissionFeedbackLayer::_announce_progress);
    _completion_pause.timeout.connect(this, &MissionFeedbackLayer::_announce_completed);
    service<SettingsManager>().mission_feedback_changed.connect(this, [this](bool is_on) {
        if (!is_on)
            _forget();
    });
    auto& events = service<GameEvents>();
    events.turn_ended.connect(this, &MissionFeedbackLayer::_show_next);
    // MissionManager counts the result on this same signal but defers `missions_updated`, so
    // `_is_over` is set before _compare sees that result. The queue is kept: notices already in it
    // can still appear.
    events.match_context_ended.connect(this, [this] {
        _is_over = true;
        _in_progress.clear();
        _completed.clear();
    });
    events.game_over.connect(this, &MissionFeedbackLayer::_forget);
}

void MissionFeedbackLayer::_forget()
{
    _in_progress.clear();
    _completed.clear();
    _queue.clear();
    if (_shown)
        _shown->queue_free();
}

std::vector<int> MissionFeedbackLayer::thresholds_for(int target)
{
    if (target <= 3)
        return {};
    // Both values are rounded up, and the later one stays below the target: 10 gives 5 and 8,
    // while 4 gives 2 and 3, as four fifths of 4 would round up to completion itself.
    const int half = (target + 1) / 2, late = std::min((4 * target + 4) / 5, target - 1);
    return late > half ? std::vector{half, late} : std::vector{half};
}

int MissionFeedbackLayer::crossed_threshold(int before, int now, int target)
{
    int crossed = 0;
    // The thresholds rise, so the last match is the highest: going from 4 to 8 of 10 crosses 5 and
    // 8 and returns 8. Starting at 5 doesn't cross 5 again.
    for (const int threshold : thresholds_for(target))
        if (before < threshold && threshold <= now)
            crossed = threshold;
    return crossed;
}

// ---------------------------------------------------------------------------------------------------------------------
// Comparing progress

void MissionFeedbackLayer::_compare()
{
    const bool is_enabled = !_is_over && service<SettingsManager>().mission_feedback_enabled
        && service<GameSetup>().missions_count_this_match();
    for (const Progress& now : service<MissionManager>().get_active_missions()) {
        const std::string& id = now.mission->id;
        const auto found = _known.find(id);
        const bool is_new = found == _known.end();
        const Progress before = is_new ? now : found->second;
        // Stored even while nothing may be announced, so that turning the setting on later doesn't
        // bring up old progress.
        _known.insert_or_assign(id, now);
        if (is_new || !is_enabled || before.claimed || now.claimed || before.count >= before.target_count)
            continue;
        if (now.count >= now.target_count) {
            _in_progress.erase(id);
            if (now.matches_left > 1) // this match alone isn't enough for the reward
                continue;
            _completed.push_back(now);
            _completion_pause.start(MissionFeedbackTuning::shared().completion_batch_window_sec);
        } else if (const int threshold = crossed_threshold(before.count, now.count, now.target_count)) {
            _in_progress.insert_or_assign(id, std::pair(now, threshold));
            _progress_pause.start(MissionFeedbackTuning::shared().coalesce_window_sec);
        }
    }
}

void MissionFeedbackLayer::_announce_progress()
{
    // A completion, the end of the match or _forget may have emptied the map since the timer
    // started.
    if (_in_progress.empty())
        return;
    Notice notice;
    for (const auto& [id, moved] : std::exchange(_in_progress, {})) {
        notice.missions.push_back(moved.first);
        notice.threshold = moved.second;
    }
    _enqueue(std::move(notice));
}

void MissionFeedbackLayer::_announce_completed()
{
    if (!_completed.empty())
        _enqueue({std::exchange(_completed, {}), true});
}

// ---------------------------------------------------------------------------------------------------------------------
// Notices

/// If there are too many notices, those about progress are dropped.
void MissionFeedbackLayer::_enqueue(Notice notice)
{
    // Equal priorities keep their order: with 2, 1 and 0 waiting, a new 1 goes before the 0.
    // Progress thus gathers at the back, where the loop below drops it; completed missions stay
    // even if the queue is then too long.
    const auto place =
        std::ranges::find_if(_queue, [&](const Notice& other) { return other.priority() < notice.priority(); });
    _queue.insert(place, std::move(notice));
    while (int(_queue.size()) > MissionFeedbackTuning::shared().max_queue && !_queue.back().is_done)
        _queue.pop_back();
    _show_next();
}

void MissionFeedbackLayer::_show_next()
{
    const bool is_own_turn = service<GameSetup>().is_local_seat(service<TurnManager>().active_player());
    if (_queue.empty() || is_own_turn)
        return;
    if (_shown) {
        // Completed missions needn't wait until a notice about progress has had its full time. The
        // handler of `finished` shows them.
        if (_shows_progress && _queue.front().is_done && MissionFeedbackTuning::shared().shorten_progress_on_completion)
            _shown->dismiss();
        return;
    }
    const Notice notice = std::move(_queue.front());
    _queue.erase(_queue.begin());
    _shows_progress = !notice.is_done;
    if (notice.is_done)
        _shown = _place().add<MissionCelebration>(notice.missions);
    else
        _shown = _place().add<MissionProgressChip>(notice.missions, notice.threshold);
    Sounds::play(!notice.is_done         ? PROGRESS_SOUND
            : notice.missions.size() > 1 ? "sfx_mission_combo"
                                         : "sfx_mission_complete");
    _shown->finished.connect(this, [this] {
        // Cleared first, or _show_next would take the old notice for one still showing.
        _shown = nullptr;
        _show_next();
    });
}

Column& MissionFeedbackLayer::_place()
{
    constexpr float BELOW_BAR = 72;
    const auto& tuning = MissionFeedbackTuning::shared();
    if (tuning.anchor == MissionFeedbackTuning::HAUT_DROITE)
        return _toasts.column();
    if (!_own_place) {
        _own_place = _toasts.add<Column>();
        _own_place->set_pointer_mode(PointerMode::IGNORE);
    }
    const bool is_low = tuning.anchor == MissionFeedbackTuning::BAS_CENTRE;
    const Sides safe = Responsive::safe_insets();
    // Measured again for each notice, as the end of the other column can move. With a safe inset
    // of 30 and a margin of 12, the top edge is at least 114.
    const float edge = is_low ? -safe.bottom - tuning.edge_margin
                              : std::max(safe.top + tuning.edge_margin + BELOW_BAR, _toasts.column().rect().end().y);
    _own_place->set_grow(Grow::BOTH, is_low ? Grow::START : Grow::END);
    _own_place->place(is_low ? anchors::BOTTOM : anchors::TOP, {0, edge, 0, edge});
    return *_own_place;
}
