#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/control.h"

class PlayerHUD;

/// Whom something is thrown at: his plate shines, and a tap on it or on his yard names him.
class ThrowAim : public Control {
public:
    static constexpr double AIM_TIMEOUT_SEC = 6;

    explicit ThrowAim(PlayerHUD& hud);
    /// The seats whose plates are seen.
    std::vector<int> targets() const;
    /// Takes the next tap, if it comes soon enough.
    void begin(std::string key);
    bool is_aiming() const { return !_key.empty(); }
    /// What was to be thrown, and at which seat: -1 for nobody.
    Signal<std::string, int> aimed;

    /// Shows who can be hit, while something is drawn towards them.
    void show_halos(bool shown);
    /// -1 for none.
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
