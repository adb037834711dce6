#pragma once
#include "engine/base/random.h"
#include "engine/scene/timer.h"
#include "game/ludo/match/turns/turn_manager.h"

/// Plays the computer seats. Waits for a moment before each roll or move, as a person would.
class AiController : public Node {
public:
    static constexpr double MIN_THINK_TIME = 0.4;
    static constexpr double MAX_THINK_TIME = 0.8;

    void setup(TurnManager& turn_manager);
    /// Acts now if it is a computer seat's turn. Call it when a match begins; later turns are followed automatically.
    void check_current_turn();
    /// Makes the choices reproducible.
    void set_seed(std::uint64_t seed) { _random.set_seed(seed); }

private:
    void leave() override;
    void _think(void (AiController::*action)());
    void _act();
    void _roll();
    bool _use_item();
    void _select();
    void _on_presentation_busy_changed();
    void _on_seat_reclaimed(int seat);
    bool _is_on_turn() const;

    TurnManager* _turns = nullptr;
    GameSetup* _setup = nullptr;
    Random _random = Random::from_entropy();
    Timer _think_timer;
    void (AiController::*_pending_action)() = nullptr;
    bool _is_awaiting_idle = false;
};
