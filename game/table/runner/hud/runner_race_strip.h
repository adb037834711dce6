#pragma once
#include "engine/ui/control.h"
#include "game/table/runner/controller/runner_controller.h"

/// The race as a track: how far each racer has come with all pawns, and who has arrived.
class RunnerRaceStrip : public Control {
public:
    RunnerRaceStrip();
    int local_seat = -1;
    void set_rows(const std::vector<RunnerController::Row>& rows);

private:
    struct Racer {
        float x = 0; ///< where it is shown: 0 at the start, 1 at the end
        float target = 0; ///< where `x` glides to
        int rank = 0; ///< 0 while racing
        bool departed = false; ///< has left the match
    };

    void process(double seconds) override;
    void draw(Canvas& canvas) override;
    void _draw_racers(Canvas& canvas) const;
    void _draw_racer(Canvas& canvas, int seat, Vec2 place, float radius) const;
    float _start() const { return 0.5f * size().y; }
    float _end() const { return size().x - 0.9f * size().y - 4; }

    std::map<int, Racer> _racers; ///< by seat
    Control& _tokens;
};
