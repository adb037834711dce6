#pragma once
#include "game/table/runner/hud/runner_die_tile.h"
#include "game/table/runner/hud/runner_race_strip.h"
#include "game/table/runner/hud/runner_standing.h"
#include "game/table/runner/hud/runner_timer_ring.h"

/// The player's console in a race: the clock, the dice of the cycle and the standings.
///
/// Below the board it is a row, beside the board a column. A fifth die replaces the player's place.
class RunnerConsole : public Control {
public:
    static constexpr int TILE_COUNT = 5;
    static constexpr float LARGEST_UNIT = 92, LARGEST_COLUMN_UNIT = 96, LEAST_UNIT = 40;

    RunnerConsole();
    /// `unit` is the side of a die. Returns the size that the console needs.
    Vec2 set_form(float unit, bool is_column);
    float unit() const { return _unit; }
    /// Returns the largest unit for a row that is `room` wide, or a column that is `room` high.
    static float unit_in(float room, bool is_column);
    void set_seat(int seat);
    /// Call with true when little time is left.
    void set_urgent(bool urgent);
    void show_extra_die(bool shown);

    RunnerRaceStrip& strip;
    RunnerTimerRing& ring;
    std::array<RunnerDieTile*, TILE_COUNT> tiles{};
    RunnerStanding& standing;

private:
    void draw(Canvas& canvas) override;
    Vec2 _arrange_row();
    Vec2 _arrange_column();

    float _unit = 0;
    int _seat = 0;
    bool _is_urgent = false;
    Control& _alarm;
    Tween _pulsing;
};
