#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/widgets/button.h"

/// A sign and what there is of it, in a well of its own. A finger may hit it a little beside.
class WalletPill : public Button {
public:
    explicit WalletPill(Icon icon);

protected:
    bool has_point(Vec2 point) const override;
};

/// One that runs after the number that it counts. While something flies to it, it is locked: then it rises by what
/// lands there.
class CounterPill : public WalletPill {
public:
    static constexpr double COUNT_UP_DURATION = 0.6, BUMP_DURATION = 0.16;

    using WalletPill::WalletPill;
    /// At once, without a word.
    void start_at(int value);
    void follow(int value);

    // Whoever locks it unlocks it
    void lock() { _locks++; }
    void bump(int amount);
    void unlock();

private:
    void _count_to(int value, double seconds);
    void _write(double value);

    Tween _counting;
    int _value = 0; ///< the true one
    int _target = 0; ///< of the count
    double _shown = 0;
    int _locks = 0;
};
