#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/button.h"

/// A button that shows an icon and an amount. It also reacts to touches just outside its edge.
class WalletPill : public Button {
public:
    explicit WalletPill(Icon icon);

protected:
    bool has_point(Vec2 point) const override;
};

/// A pill whose number runs to a new amount. While locked, it only rises by the tokens that arrive at it.
class CounterPill : public WalletPill {
public:
    static constexpr double COUNT_UP_DURATION = 0.6, BUMP_DURATION = 0.16;

    using WalletPill::WalletPill;
    /// Sets the amount without an animation.
    void start_at(int value);
    void follow(int value);

    // Each lock() needs an unlock()
    void lock() { _locks++; }
    void bump(int amount);
    void unlock();

private:
    void _count_to(int value, double seconds);
    void _write(double value);

    Tween _counting;
    int _value = 0; ///< the actual amount
    int _target = 0; ///< the amount at which the animation ends
    double _shown = 0;
    int _locks = 0;
};
