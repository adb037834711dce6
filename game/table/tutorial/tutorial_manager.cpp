/*
 * Decides which tip appears and when. Events of the match are mapped to tip ids and join a queue;
 * a coroutine takes the first one once the board has caught up and nothing else occupies the
 * player, and hands it to the popup. When the popup closes, the current tip is cleared and the
 * next is sought. Tips dismissed for good are kept in a set that is loaded from the tutorial file
 * and saved on each change, while a separate set limits tips about events to one per match.
 */
#include "game/table/tutorial/tutorial_manager.h"
#include "engine/base/flow.h"
#include "engine/base/log.h"
#include "engine/files/config_file.h"
#include "engine/scene/timer.h"
#include "engine/scene/tree.h"
#include "engine/ui/layer.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/rule_help.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/table/hud/side_panel.h"
#include "game/table/tutorial/tutorial_file.h"
#include "game/table/tutorial/tutorial_popup.h"

static constexpr std::string_view SECTION = "concepts";

void TutorialManager::ready()
{
    const ConfigFile file(TUTORIAL_FILE);
    // Looks up just the ids in the table, so other keys in this section have no effect.
    for (const Concept& tip : Concept::all())
        if (bool_in(file.section(SECTION), tip.id))
            _dismissed.emplace(tip.id);

    _popup = &add<Layer>(OVERLAY_LAYER).add<TutorialPopup>();
    _popup->closed.connect(this, [this](const std::string& concept_id, bool dont_show_again) {
        // Must be cleared before the next tip is sought, because _show_next() returns at once
        // while there is a current one.
        _current = nullptr;
        if (dont_show_again) {
            _dismissed.insert(concept_id);
            _save();
        }
        concept_dismissed.emit(concept_id, dont_show_again);
        tree().defer(*this, [this] { _show_next(); }); // the tip's rule may be about to open
    });
    _popup->toast_moved.connect(this, [this] { lower_edge_changed.emit(); });
    _popup->rule_requested.connect(this, [](const std::string& topic) {
        if (auto* rules = find_service<RuleHelp>())
            rules->open(topic);
    });
    _follow_match();
}

// Occasions -----------------------------------------------------------------------------------------------------------

static std::string_view _concept_behind(std::string_view reason)
{
    if (reason == "path_blocked_by_barrier" || reason == "landing_blocked_enemy_barrier"
        || reason == "start_tile_blocked_by_enemy_barrier")
        return "barrier_block";
    if (reason == "needs_six_to_enter")
        return "needs_six_exit";
    // Empty means that no tip explains this reason; callers test for it.
    return reason == "needs_six_to_escape_capture" ? "needs_six_escape" : "";
}

void TutorialManager::_follow_match()
{
    auto& events = service<GameEvents>();
    // After leaving a match, its waiting tips are pointless.
    tree().scene_changed.connect(this, [this] {
        _queue.clear();
        confirm_current();
    });
    // The queue is emptied before the popup closes, so that closing doesn't bring up the next tip.
    events.game_over.connect(this, [this] {
        _queue.clear(); // there will be other occasions for these tips
        if (_popup->is_toast_showing())
            _popup->close();
    });
    events.move_blocked.connect(this, [this](const Pawn& pawn, const std::string& reason) {
        const std::string_view concept_id = _concept_behind(reason);
        if (!concept_id.empty() && service<GameSetup>().is_played_here(pawn.player))
            show_concept(concept_id);
    });
    // Also close the tip if the player rolls with a key.
    events.turn_state_changed.connect(this, [this](TurnState, TurnState state) {
        const int seat = service<TurnManager>().active_player();
        if (state == TurnState::ROLLING && _popup->is_toast_showing() && service<GameSetup>().is_played_here(seat))
            _popup->close();
    });
    // A tip about a refused move comes each time. A tip about an event comes only once in a match.
    const auto show_once = [this](int seat, std::string_view concept_id) {
        // The seat is tested first. Otherwise, an event of another player would use up the tip for
        // this match.
        if (service<GameSetup>().is_played_here(seat) && _shown_once.insert(concept_id).second)
            show_concept(concept_id);
    };
    events.game_started.connect(this, [this] {
        _shown_once.clear();
        // A question left open in the previous match mustn't hold back the tips of this one.
        _is_player_asked = false;
    });
    // A tip would cover a question about an item, so it comes back after the answer.
    const auto make_room = [this](int seat) {
        if (!service<GameSetup>().is_played_here(seat))
            return;
        // Set even if no tip is showing, as it also keeps _show_next() from opening one during the
        // question.
        _is_player_asked = true;
        if (!_popup->is_toast_showing())
            return;
        // Back to the front before closing, since the handler of the closed signal sets _current
        // to null.
        _queue.push_front(_current);
        _popup->close();
    };
    events.freestyle_choice_requested.connect(this, make_room);
    events.freestyle_portal_requested.connect(this, make_room);
    // Lowering the flag is enough, as a waiting _show_next() looks at it again every 0.3 seconds.
    const auto go_on = [this] { _is_player_asked = false; };
    events.freestyle_choice_resolved.connect(this, go_on);
    events.freestyle_portal_resolved.connect(this, go_on);
    events.turn_ended.connect(this, go_on); // the server may have answered while the connection was lost
    events.no_legal_move.connect(this, [show_once](int seat) {
        const std::string_view reason = service<TurnManager>().why_six_is_needed();
        if (!reason.empty())
            show_once(seat, _concept_behind(reason));
    });
    events.barrier_formed.connect(
        this, [show_once](const ShownPawn& pawn) { show_once(pawn.player, "barrier_formed_tip"); });
    events.pawn_entered_home.connect(
        this, [show_once](const ShownPawn& pawn) { show_once(pawn.player, "home_lane_tip"); });
    events.move_validated.connect(this, [show_once](const Pawn& pawn, int, const MoveResult& result) {
        if (result.capture)
            show_once(pawn.player, "capture_tip");
    });
}

bool TutorialManager::explains(std::string_view reason) const
{
    const std::string_view concept_id = _concept_behind(reason);
    // A tip that still waits in the queue counts as well.
    return !concept_id.empty() && is_showing(concept_id);
}

float TutorialManager::lower_edge() const
{
    // Only a toast that ends in the upper half counts. If the popup is 800 high, an edge at 120
    // yields 120, but one at 500 yields 0.
    const float edge = _popup->toast_rect().end().y;
    return edge < _popup->size().y / 2 ? edge : 0;
}

// Queue ---------------------------------------------------------------------------------------------------------------

void TutorialManager::show_concept(std::string_view concept_id)
{
    const Concept* found = Concept::find(concept_id);
    if (!found)
        return log_warning("TutorialManager: concept inconnu '{}'.", concept_id);
    // Refused moves can repeat quickly, so a tip that is already waiting or open isn't queued
    // twice.
    if (is_dismissed(concept_id) || is_showing(concept_id))
        return;
    _queue.push_back(found);
    _show_next();
}

void TutorialManager::withdraw(std::string_view concept_id)
{
    // A waiting tip just vanishes, while an open one goes through the popup, whose closed signal
    // leads on to the next.
    std::erase_if(_queue, [&](const Concept* waiting) { return waiting->id == concept_id; });
    if (_current && _current->id == concept_id && _popup->is_toast_showing())
        _popup->close();
}

bool TutorialManager::is_showing(std::string_view concept_id) const
{
    return (_current && _current->id == concept_id)
        || std::ranges::any_of(_queue, [&](const Concept* waiting) { return waiting->id == concept_id; });
}

// A SidePanel doesn't count, so tips can appear while one is on top. Without a NavStack, there is
// no sheet to wait for.
static bool _is_reading_sheet()
{
    const auto* nav = find_service<NavStack>();
    const Control* sheet = nav ? nav->topmost_sheet() : nullptr;
    return sheet && !dynamic_cast<const SidePanel*>(sheet);
}

/// The match is ahead of its board. A tip waits until the board shows what the tip is about, and until the player has
/// closed any sheet and answered any question. If the player leaves before, the tip is dropped.
Task<> TutorialManager::_show_next()
{
    // One waiting coroutine is enough: it reads the queue after its wait and so also finds the
    // tips that were added by calls that ended here.
    if (_current || _queue.empty() || _awaits_board)
        co_return;
    {
        const Raised waiting(_awaits_board);
        // Read before the wait, as the match may be gone afterwards. If none was open to begin
        // with, a failed wait doesn't empty the queue.
        const bool is_match_open = service<TurnManager>().board_manager();
        bool is_there = co_await service<TurnManager>().all_shown();
        while (is_there && (_is_player_asked || _is_reading_sheet())) {
            co_await seconds(0.3);
            // The match may have gone on behind the sheet or the question, so the board has to
            // catch up again after each pause.
            is_there = co_await service<TurnManager>().all_shown();
        }
        if (!is_there && is_match_open)
            _queue.clear();
    }
    // Tips may have been dismissed since they were queued.
    while (!_queue.empty() && is_dismissed(_queue.front()->id))
        _queue.pop_front();
    if (_queue.empty())
        co_return;
    _current = _queue.front();
    _queue.pop_front();
    // Chosen when the tip opens rather than when it is queued, so the text follows the rules in
    // force now.
    const std::string_view body = _current->body_by(service<TurnManager>().rules());
    _popup->open(std::string(_current->id), std::string(_current->title), std::string(body),
        std::string(_current->rule_topic), std::string(_current->icon));
    concept_shown.emit(std::string(_current->id));
}

void TutorialManager::confirm_current(bool dont_show_again)
{
    // The popup reports back through its closed signal, which clears _current and stores the
    // dismissal if wanted.
    if (_current)
        _popup->confirm(dont_show_again);
}

// Known tips ----------------------------------------------------------------------------------------------------------

void TutorialManager::_save() const
{
    ConfigFile file(TUTORIAL_FILE);
    // Writes false as well, as otherwise reset_all() would leave the old dismissals in the file.
    for (const Concept& tip : Concept::all())
        file.set(SECTION, tip.id, is_dismissed(tip.id));
    (void)file.save();
}

void TutorialManager::reset_all()
{
    _dismissed.clear();
    _save();
}

void TutorialManager::reset_for_tests()
{
    _queue.clear();
    _current = nullptr;
    _popup->hide();
    reset_all();
}
