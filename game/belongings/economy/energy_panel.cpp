/*
 * Shows the energy, a countdown and the advertisements left today, and lets the player watch one
 * for more energy. The changing texts and the button are set in _refresh(), which reads the
 * manager anew each time. It is called by the manager's signals and, while the dialog is open, by
 * a timer each second. Closing only hides the panel, so that it can be opened again. _watch_ad()
 * waits for the advertisement and then claims the energy.
 */
#include "game/belongings/economy/energy_panel.h"
#include "engine/base/flow.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/belongings/economy/rewarded_ads.h"
#include "game/connections/online/analytics_manager.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/interface/widgets/kit/part.h"

static Label& _add_line(Node& parent, std::string name, std::string_view variation, std::string text = "")
{
    auto& line = add_part<Label>(parent, std::move(name), std::move(text), std::string(variation));
    line.set_text_align(HorizontalAlign::CENTER);
    line.set_wrap(true);
    return line;
}

// The initializer of _amount also calls lay_out(), so _amount has to stay declared before the
// other labels, which use content_box().
EnergyPanel::EnergyPanel()
    : _amount([this]() -> Label& {
          Box& column = lay_out(340);
          add_part<GlyphBox>(column, "EnergyIcon", "energy", 72.f).set_horizontal(Align::CENTER);
          return _add_line(column, "AmountLabel", "DisplayL");
      }()),
      _countdown(_add_line(*content_box(), "CountdownLabel", "BodyM")),
      _quota(_add_line(*content_box(), "QuotaLabel", "BodyS"))
{
    _amount.set_translated(false);
    set_header("Énergie");
    _add_line(
        *content_box(), "HelpLabel", "BodyS", "Chaque partie en ligne prend 1 énergie. Elle revient toute seule.");
    primary_pressed.connect(this, &EnergyPanel::_watch_ad);
    _next_second.timeout.connect(this, &EnergyPanel::_refresh);
}

void EnergyPanel::ready()
{
    auto& energy = service<EnergyManager>();
    energy.energy_changed.connect(this, &EnergyPanel::_refresh);
    energy.daily_ad_count_changed.connect(this, &EnergyPanel::_refresh);
    energy.max_energy_changed.connect(this, &EnergyPanel::_refresh);
}

void EnergyPanel::open()
{
    // Comes first, because _refresh() does nothing while the panel is hidden.
    show();
    _refresh();
    _next_second.start(1, true, Pace::REAL);
}

void EnergyPanel::_dismiss()
{
    _next_second.stop();
    hide();
}

void EnergyPanel::_refresh()
{
    if (!is_visible())
        return;
    find<Control>("EnergyIcon")->set_visible(Responsive::height_class() != DisplayMetrics::COMPACT);
    const auto& energy = service<EnergyManager>();
    const int left = energy.seconds_until_next_energy(), ads = energy.get_daily_ad_recharges_left();
    const bool is_full = energy.is_full(), has_ads = find_service<RewardedAds>() != nullptr;
    _amount.set_text(fmt::format("{} / {}", energy.get_energy(), energy.get_max_energy()));
    // For example, 3725 seconds are shown as 1:02:05.
    _countdown.set_text(is_full
            ? tr("ÉNERGIE MAX")
            : tr("+1 énergie dans %s", fmt::format("{}:{:02}:{:02}", left / 3600, left % 3600 / 60, left % 60)));
    _quota.set_visible(has_ads && !is_full);
    _quota.set_text(ads == 0 ? tr("Recharges pub du jour épuisées.")
            : ads == 1       ? tr("%d recharge pub disponible aujourd'hui", ads)
                             : tr("%d recharges pub disponibles aujourd'hui", ads));
    // Without a service for advertisements, no action is set up.
    if (!has_ads)
        return;
    set_actions("Regarder une pub", "", "play");
    primary_button()->set_visible(energy.can_recharge_via_ad());
    primary_button()->set_disabled(_is_watching);
}

Task<> EnergyPanel::_watch_ad()
{
    auto& energy = service<EnergyManager>();
    // Checks again, because the button only shows the state of the last refresh.
    if (_is_watching || !energy.can_recharge_via_ad())
        co_return;
    auto& analytics = service<AnalyticsManager>();
    analytics.log_event("energy_ad_started");
    {
        // While this is raised, the button is disabled and a second call returns at once.
        const Raised watching(_is_watching);
        _refresh();
        const bool has_seen_it = co_await service<RewardedAds>().watch(RewardedAds::ENERGY_TOPUP);
        // Made anew after each viewing, so that the manager doesn't take it for a repeat of the
        // one before.
        const std::string reference = fmt::format("energy_ad:{}", tree().clock().milliseconds());
        // The claim can still fail after a full viewing, for example if the energy became full in
        // the meantime.
        if (has_seen_it && energy.claim_energy_from_ad(reference))
            analytics.log_event("energy_ad_rewarded");
        else if (energy.get_daily_ad_recharges_left() == 0)
            analytics.log_event("energy_ad_limit_reached");
    }
    // Stands outside the block, since the button can only be enabled again once `watching` is
    // gone.
    _refresh();
}
