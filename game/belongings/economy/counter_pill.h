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

/// A pill whose number counts up or down to a new amount.
///
/// While it is locked, new amounts aren't shown. Instead, the number rises with each token that flies to the pill.
class CounterPill : public WalletPill {
public:
    static constexpr double COUNT_UP_DURATION = 0.6, BUMP_DURATION = 0.16;

    using WalletPill::WalletPill;
    /// Sets the amount without an animation.
    void start_at(int value);
    /// Sets the amount and animates the number, unless the pill is locked.
    void follow(int value);

    void lock() { _locks++; }
    /// Adds the amount of a token that has arrived.
    void bump(int amount);
    /// Has to be called as often as lock(). The last call shows the actual amount.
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
