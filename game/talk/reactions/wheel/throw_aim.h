#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/control.h"

class PlayerHUD;

/// Chooses the target of a throw: the name plates of possible targets glow, and a tap on a plate or a yard chooses the
/// seat.
class ThrowAim : public Control {
public:
    static constexpr double AIM_TIMEOUT_SEC = 6;

    explicit ThrowAim(PlayerHUD& hud);
    /// Returns the possible targets whose name plates are visible.
    std::vector<int> targets() const;
    /// The next tap chooses the target, unless it comes too late.
    void begin(std::string key);
    bool is_aiming() const { return !_key.empty(); }
    /// The throw and the chosen seat, or -1 if the tap has missed.
    Signal<std::string, int> aimed;

    /// Marks the players who can be hit, also while a throw is slid towards them.
    void show_halos(bool shown);
    /// Returns the target at that point, or -1.
    int seat_at(Vec2 point) const;

private:
    void ready() override;
    void process(double seconds) override;
    void draw(Canvas& canvas) override;
    bool _on_input(const InputEvent& event);
    int _yard_at(Vec2 point) const;
    void _end();

    PlayerHUD& _hud;
    std::string _key;
    std::int64_t _began_at_ms = 0;
    double _time = 0;
    Timer _timeout;
};
