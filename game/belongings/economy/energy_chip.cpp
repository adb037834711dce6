#include "game/belongings/economy/energy_chip.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/layer.h"
#include "game/belongings/economy/energy_manager.h"
#include "game/belongings/economy/energy_panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/currency_icons.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/interface/widgets/motion/motion_presets.h"
#include "game/interface/widgets/motion/sounds.h"

EnergyChip::EnergyChip() : WalletPill(CurrencyIcons::energy())
{
    set_name("EnergyChip");
    pressed.connect(this, &EnergyChip::_open_panel);
    _next_refresh.timeout.connect(this, &EnergyChip::_refresh);
}

void EnergyChip::ready()
{
    auto& energy = service<EnergyManager>();
    energy.energy_changed.connect(this, &EnergyChip::_refresh);
    energy.max_energy_changed.connect(this, &EnergyChip::_refresh);
    energy.energy_consumed.connect(this, [this] {
        Motion::error_shake(*this, false);
        _flash({1, 0.55f, 0.2f});
    });
    energy.energy_recharged.connect(this, [this](int, const std::string& source) {
        _flash({1, 0.8f, 0.3f});
        if (source == "ad")
            Sounds::play("sfx_reward_claim");
    });
    Responsive::bind(this, &EnergyChip::_refresh);
}

/// Deletes the panel only now, not when the chip leaves the tree: turning the phone only moves the chip, and the panel
/// may still have to pay for an advertisement.
EnergyChip::~EnergyChip()
{
    if (_panel)
        _panel->parent()->queue_free();
}

std::string EnergyChip::short_duration(int seconds)
{
    const int hours = seconds / 3600, minutes = seconds % 3600 / 60;
    if (hours > 0)
        return tr("%dh", hours + (minutes >= 30));
    return minutes > 0 ? tr("%dm", minutes) : tr("%ds", std::max(0, seconds));
}

/// The service announces each minute. Only the last two minutes are counted here, second by second.
void EnergyChip::_refresh()
{
    const auto& energy = service<EnergyManager>();
    const int left = energy.seconds_until_next_energy();
    const std::string amount = fmt::format("{}/{}", energy.get_energy(), energy.get_max_energy());
    // On the narrowest phones, only the panel shows the time.
    set_text(left > 0 && !Responsive::is_narrow() ? amount + " · " + short_duration(left) : amount);
    if (left > 0 && left <= 120)
        _next_refresh.start(1, false, Pace::REAL);
}

void EnergyChip::_flash(Color tint)
{
    if (Motion::reduced())
        return;
    MotionPresets::pop(
        *this, {.rotation_deg = 0, .up_seconds = 0.1, .down_seconds = 0.18, .up = BACK_OUT, .down = BACK_IN});
    _tinting.kill();
    _tinting = tween(*this).tint(tint).over(0.1).then().tint(Color(1, 1, 1)).over(0.18);
}

void EnergyChip::_open_panel()
{
    if (!_panel)
        _panel = &tree().root().add<Layer>(EnergyPanel::LAYER).add<EnergyPanel>();
    _panel->open();
}
