#pragma once
#include "engine/base/flow.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_preferences.h"
#include "game/ludo/match/turns/match_presenter.h"
#include "game/ludo/match/turns/presentation_event.h"
#include <deque>

/// Plays the decisions of the turn engine one after another: on the board, and as the "shown" signals of GameEvents.
///
/// The queue is busy from the first event until none is left, and emits `presentation_busy_changed` once at the start
/// and once at the end. Without a presenter, events take no time and are played within the call of enqueue().
class TurnPresentationQueue : public Object {
public:
    TurnPresentationQueue(GameEvents& events, const MatchPreferences& preferences)
        : _events(events),
          _preferences(preferences)
    {
    }

    void setup(MatchPresenter* presenter) { _presenter = presenter; }
    /// If the queue is empty, the event begins to play within this call.
    void enqueue(PresentationEvent event);
    /// Call when this device has missed the events in the queue. Unless there are only a few, their signals are emitted
    /// at once and the board moves the pawns straight to the places in `pawns`.
    void catch_up(const PawnList& pawns);
    /// Removes all events. The one that is playing emits no more signals.
    void reset();

    bool is_busy() const { return _is_busy; }
    /// True while a pawn is being moved.
    bool is_motion_playing() const { return _is_motion_playing; }
    Signal<> motion_started;

private:
    Task<> _consume();
    Task<> _skip_missed();
    Task<> _play(RollEvent roll);
    Task<> _play(MoveEvent move);
    Task<> _play(ExtraCaptureEvent extra);
    Task<> _play(CaptiveReleaseEvent release);
    Task<> _play(UndoEvent undo);
    Task<> _play(FreestyleEvents freestyle);
    void _announce_landing(const MoveEvent& move, const ShownPawn& pawn);
    Task<> _show_capture(CaptureInfo capture);
    Task<> _show_forced_move(Json event);
    Task<> _show_forced_capture(Json event);

    GameEvents& _events;
    const MatchPreferences& _preferences;
    Weak<MatchPresenter> _presenter;
    std::deque<PresentationEvent> _queue;
    std::size_t _missed = 0; ///< the number of events at the front of the queue that were missed
    PawnList _outcome; ///< the pawns after the missed events
    Generation _matches;
    /// The ring cell where the last forced move of a variant ended, -1 if it left the ring.
    int _last_forced_cell = -1;
    bool _is_busy = false;
    bool _is_motion_playing = false;
    bool _is_consuming = false;
};
