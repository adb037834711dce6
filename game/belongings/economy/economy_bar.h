#pragma once
#include "engine/ui/containers.h"
#include "game/belongings/economy/counter_pill.h"

/// The player's coins and gems, and the experience of his pass where there is room. Each leads to where it is spent.
///
/// Rewards fly to it: `lock…` before they are asked for, `bump…` as each token lands, `unlock…` when all have, or when
/// nothing came.
class EconomyBar : public Row {
public:
    explicit EconomyBar();
    /// False: it only shows, and the pointer goes through.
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
