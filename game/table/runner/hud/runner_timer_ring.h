#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"
#include "game/interface/theme/ink.h"

/// The clock of a race: the time left in the open cycle, or until the next one.
///
/// Updated in every frame, but only redrawn if the difference is visible.
class RunnerTimerRing : public Control {
public:
    enum Mode { IDLE, RUNNING, WAITING };
    static constexpr Color CALM{0.62f, 0.92f, 0.25f}, HURRY = ink::GOLD, URGENT = ink::ALERT;
    static constexpr double HASTE = 4; ///< speed factor of the pulsing in the last seconds
    static constexpr int HURRY_MS = 5000, URGENT_MS = 3000; ///< time left when the colour changes

    RunnerTimerRing();
    void show_running(std::int64_t left_ms, std::int64_t total_ms);
    /// `gap_ms` is the length of the whole wait, `next_ms` the rest of it.
    void show_waiting(std::int64_t next_ms, std::int64_t gap_ms, std::string caption);
    void show_idle(std::string caption = "");

    Mode mode() const { return _mode; }
    float ratio() const { return _ratio; } ///< the arc's share of the circle
    int seconds() const { return _seconds; }
    const std::string& caption() const { return _caption; }
    bool is_urgent() const { return _mode == RUNNING && _left_ms > 0 && _left_ms <= URGENT_MS; }
    Color arc_color() const;
    /// Emitted once per second, with the seconds left.
    Signal<int> second_ticked;

private:
    void draw(Canvas& canvas) override;
    void _draw_arc(Canvas& canvas) const;
    void _draw_text(Canvas& canvas) const;
    void _show(Mode mode, std::int64_t left_ms, float ratio, int seconds, std::string caption);
    void _throb(bool throbs);
    float _radius() const { return std::min(size().x, size().y) / 2 - 2; }
    float _arc_width() const { return std::max(5.f, 0.2f * _radius()); }
    float _arc_radius() const { return _radius() - 3 - _arc_width() / 2 - 2; }

    Mode _mode = IDLE;
    std::int64_t _left_ms = 0;
    float _ratio = 0;
    int _seconds = 0;
    std::string _caption;
    int _last_second = -1; ///< shown in this cycle

    Control& _alarm;
    Control& _arc;
    Control& _text;
    float _drawn_ratio = 0;
    Color _color;
    Tween _bumping, _throbbing;
};
