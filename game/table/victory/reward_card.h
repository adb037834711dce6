#pragma once
#include "engine/base/amount.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/interface/widgets/motion/bump_on_change.h"
#include "game/interface/widgets/motion/container_cascade.h"

/// What a match has earned: coins, gems, experience, and a stamp for each achievement. The counters start at 0 and only
/// count up when `count_coins` and `count_others` are called.
class RewardCard : public PanelBox {
public:
    struct Rewards {
        int coins = 0, gems = 0;
        int tier = 0; ///< of the pass
        int xp_gained = 0;
        int xp_into = 0, xp_span = 1; ///< how far the player is into that tier, and how long the tier is
    };

    RewardCard();
    /// Hides everything that wasn't earned, and the whole card if there is nothing.
    void fill(const Rewards& rewards, const std::vector<std::string>& stamps);
    const Rewards& rewards() const { return _rewards; }

    void count_coins(int coins);
    /// Shows the coins that have arrived so far.
    void show_coins(int coins) { _coin_label.set_text(_amount(coins)); }
    void count_others();
    /// Shows everything without counting up.
    void show_all();

    const IconLabel& coin_label() const { return _coin_label; }
    /// The icon to celebrate: that of the coins, else of the gems; null if there are neither.
    Control* main_icon() const;
    bool has_stamps() const { return _stamps.is_visible(); }

private:
    static std::string _amount(int number) { return "+" + amount_text(number); }
    double _pass_ratio() const;

    Rewards _rewards;
    Column& _column = add<Margin>(12.f).add<Column>(8.f);
    Row& _counters = _column.add<Row>(24.f);
    IconLabel& _coin_label = _counters.add<IconLabel>("coin", "+0", "Numeric");
    IconLabel& _gem_label = _counters.add<IconLabel>("gem", "+0", "Numeric");
    BumpOnChange& _coin_bump = _coin_label.label().add<BumpOnChange>();
    BumpOnChange& _gem_bump = _gem_label.label().add<BumpOnChange>();
    ProgressTrack& _pass_bar = _column.add<ProgressTrack>();
    Label& _pass_caption = _column.add<Label>("", "Caption");
    Row& _stamps = add_part<Row>(_column, "Stamps", 8.f);

public:
    ContainerCascade& stamps_cascade = _stamps.add<ContainerCascade>();
};
