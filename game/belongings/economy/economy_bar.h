#pragma once
#include "engine/ui/containers.h"
#include "game/belongings/economy/counter_pill.h"

/// The player's coins, gems and, if there is space, pass experience. Each pill opens the screen where it is spent.
///
/// Rewards can fly to the bar: call `lock…` before requesting them, `bump…` as each token arrives, and `unlock…` when
/// all have arrived or if there are none.
class EconomyBar : public Row {
public:
    explicit EconomyBar();
    /// If false, the bar only shows the amounts and ignores the pointer.
    void set_interactive(bool interactive);
    void set_show_pass(bool shown);

    void lock_coin_display() { _coins.lock(); }
    void bump_coin_display(int amount) { _coins.bump(amount); }
    void unlock_coin_display() { _coins.unlock(); }
    void lock_pass_display() { _pass.lock(); }
    void bump_pass_display(int amount) { _pass.bump(amount); }
    void unlock_pass_display() { _pass.unlock(); }
    Vec2 get_coin_target_global_position() const { return _coins.center(); }
    Vec2 get_gem_target_global_position() const { return _gems.center(); }
    Vec2 get_pass_target_global_position() const { return _pass.center(); }

private:
    void ready() override;
    void _lay_out();
    void _follow();

    CounterPill& _coins;
    CounterPill& _gems;
    CounterPill& _pass;
    bool _shows_pass = true;
};
