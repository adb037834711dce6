#pragma once
#include "engine/base/flow.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/match_preferences.h"
#include "game/ludo/match/turns/match_presenter.h"
#include "game/ludo/match/turns/presentation_event.h"
#include <deque>

/// Shows what was decided, one event after another, on the board and through the playback signals of GameEvents.
///
/// A burst of events makes one busy time: one `presentation_busy_changed` at its start, one at its end. Without a
/// presenter every event is shown in no time, within the call that brought it.
class TurnPresentationQueue : public Object {
public:
    TurnPresentationQueue(GameEvents& events, const MatchPreferences& preferences)
        : _events(events),
          _preferences(preferences)
    {
    }

    void setup(MatchPresenter* presenter) { _presenter = presenter; }
    /// The first event begins to play within this call.
    void enqueue(PresentationEvent event);
    /// What waits has been missed. Unless it is little, it is announced at once, and the board shows where it has led.
    void catch_up(const PawnList& pawns);
    /// Forgets all that waits; what is under way announces nothing any more.
    void reset();

    bool is_busy() const { return _is_busy; }
    /// A pawn is being moved.
    bool is_motion_playing() const { return _is_motion_playing; }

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
    std::size_t _missed = 0; ///< how many of them
    PawnList _outcome; ///< of those
    Generation _matches;
    /// Where the last forced move of a variant ended, -1 off the ring.
    int _last_forced_cell = -1;
    bool _is_busy = false;
    bool _is_motion_playing = false;
    bool _is_consuming = false;
};
