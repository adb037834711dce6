/*
 * Shows the earnings of a match in two phases. `fill` stores them, puts the counters and the bar
 * at zero and decides what is visible. Then `count_coins` and `count_others` animate towards the
 * stored values, or `show_all` writes them at once.
 */
#include "game/table/victory/reward_card.h"
#include "engine/base/translation.h"

RewardCard::RewardCard()
{
    set_name("RewardCard");
    override_theme("panel", theme_box("normal", "CardHighlight"));
    _counters.set_packing(Align::CENTER);
    _pass_caption.set_text_align(HorizontalAlign::CENTER);
    for (IconLabel* counter : {&_coin_label, &_gem_label})
        counter->set_icon_side(28);
    for (BumpOnChange* bump : {&_coin_bump, &_gem_bump}) {
        bump->count_up = true;
        bump->count_seconds = MotionPresets::COUNT_SECONDS;
    }
    // The stamps wait until the owner of the card starts this cascade, which is why it is public.
    stamps_cascade.trigger = ContainerCascade::MANUAL;
    stamps_cascade.celebration = true;
    stamps_cascade.effect = MotionPresets::STAMP;
    stamps_cascade.stagger = 0.24;
    stamps_cascade.tilt_min_deg = 2;
    stamps_cascade.tilt_max_deg = 5;
}

void RewardCard::fill(const Rewards& rewards, const std::vector<std::string>& stamps)
{
    _rewards = rewards;
    // `_pass_ratio` divides by the span, so it must be at least 1.
    _rewards.xp_span = std::max(rewards.xp_span, 1);
    // Written directly, because a normal text change would make the counter run to zero.
    _coin_bump.write_now(_amount(0));
    _gem_bump.write_now(_amount(0));
    _pass_bar.set_ratio(0, false);
    _coin_label.set_visible(rewards.coins > 0);
    _gem_label.set_visible(rewards.gems > 0);
    _counters.set_visible(rewards.coins > 0 || rewards.gems > 0);
    _pass_bar.set_visible(rewards.xp_gained > 0);
    _pass_caption.set_visible(rewards.xp_gained > 0);
    _pass_caption.set_text(tr("Pass · palier %d", rewards.tier));

    for (Label* stamp : _stamps.all<Label>())
        stamp->queue_free();
    for (const std::string& text : stamps) {
        auto& stamp = _stamps.add<Label>(text, "TitleS");
        stamp.set_horizontal(Align::FILL, 1);
        stamp.set_wrap(true);
        stamp.set_text_align(HorizontalAlign::CENTER);
        stamp.override_theme("outline_size", 6.f);
        stamp.override_theme("outline", Color::hex("#070C2A"));
    }
    _stamps.set_visible(!stamps.empty());
    // The caption needn't be asked, as it is visible exactly when the bar is.
    set_visible(_counters.is_visible() || _pass_bar.is_visible() || _stamps.is_visible());
}

double RewardCard::_pass_ratio() const
{
    // The conversion avoids an integer division: 30 of 120 gives 0.25, not 0. Experience beyond
    // the span fills the bar.
    return std::clamp(double(_rewards.xp_into) / _rewards.xp_span, 0.0, 1.0);
}

void RewardCard::count_coins(int coins)
{
    // Stored too, so that a later `show_all` writes this total. The label's visibility stays as
    // `fill` set it.
    _rewards.coins = coins;
    show_coins(coins);
}

void RewardCard::count_others()
{
    _gem_label.set_text(_amount(_rewards.gems));
    _pass_bar.set_ratio(_pass_ratio());
}

void RewardCard::show_all()
{
    _coin_bump.write_now(_amount(_rewards.coins));
    _gem_bump.write_now(_amount(_rewards.gems));
    _pass_bar.set_ratio(_pass_ratio(), false);
}

Control* RewardCard::main_icon() const
{
    for (IconLabel* counter : {&_coin_label, &_gem_label})
        if (counter->is_visible())
            return &counter->icon_rect();
    return nullptr;
}
