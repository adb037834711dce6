#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/dialogs/confirm_modal.h"
#include "game/interface/widgets/effects/celebration_fx.h"
#include "game/interface/widgets/kit/lamp.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/prizes/wheel/wheel_odds_modal.h"
#include "game/prizes/wheel/wheel_result_modal.h"
#include "game/prizes/wheel/wheel_spin_animator.h"
#include "game/prizes/wheel/wheel_view.h"

/// The wheel of fortune. It turns while the back end decides, and stops at the prize, which the player receives on
/// seeing it. Prizes that were won but not seen are revealed when the player returns.
class FortuneWheelScreen : public Control, public ConfirmsLeaving {
public:
    static constexpr std::string_view SCENE = "scenes/ui/fortune_wheel/fortune_wheel_screen";

    /// REQUESTING: speeds up and turns until the result is known. SUSPENSE: has stopped, but the prize isn't revealed
    /// yet.
    enum State { IDLE, REQUESTING, LANDING, SUSPENSE, REVEAL, AD };

    FortuneWheelScreen();
    State state() const { return _state; }
    const WheelView& wheel_view() const { return _wheel_view; }

    /// Does nothing: the player can't leave while the wheel turns.
    void confirm_leave() override { }

protected:
    void ready() override;
    void leave() override;
    void resize() override { _lay_out(); }
    void process(double seconds) override;

private:
    // Layout and labels
    void _lay_out();
    void _adopt_wheel();
    void _refresh_labels();
    void _refresh_spins(const FortuneWheelDefinition& wheel);
    void _refresh_guarantee(const FortuneWheelDefinition& wheel);
    void _refresh_controls();
    void _enter(State state);
    Task<> _get_online();
    Task<> _show_error(std::string error);

    // Spinning
    Task<> _spin();
    void _start_turning();
    void _land();
    void _tick(double seconds);
    void _stopped();
    Task<> _reveal();
    Task<> _light_winner(int index, int rarity);
    Task<> _celebrate_legend();
    void _flash_up(float peak);
    void _throw_confetti(int count);
    void _recover();
    void _result_closed();
    Task<> _watch_ad();

    WheelPtr _wheel; ///< as shown; it doesn't change during a spin
    State _state = IDLE;
    WheelSpinAnimator _animator;
    std::optional<WheelResult> _pending; ///< the result of the current spin
    std::string _pending_error;
    bool _recovered = false; ///< `_pending` was won earlier, but not seen
    int _last_tick_index = -1;
    double _tick_sound_budget = 0; ///< grows with time; a tick can be heard at 1
    Timer _label_timer;

    Panel& _ground = add<Panel>("Surface0");
    Margin& _content = add<Margin>();
    Box& _layout = _content.add<Box>(Box::COLUMN, 12.f);
    Column& _wheel_column = _layout.add<Column>(8);
    WheelView& _wheel_view = _wheel_column.add<WheelView>();
    Lamp& _lamp = _wheel_view.add<Lamp>(Lamp::WARM, 0.6f);
    Margin& _deck = _layout.add<Margin>();
    Column& _controls_column = _deck.add<Column>(6);

    Margin& _header = _wheel_column.add<Margin>();
    Row& _header_row = _header.add<Row>(10);
    Label& _wheel_title = _header_row.add<Label>("", "TitleM");
    PanelBox& _jackpot_chip = _header_row.add<PanelBox>();
    Label& _jackpot_label = _jackpot_chip.add<Label>("", "Caption");

    Label& _next_wheel_label = _controls_column.add<Label>("", "Caption");
    Column& _pity_box = _controls_column.add<Column>(6);
    ProgressTrack& _pity_track = _pity_box.add<ProgressTrack>();
    Label& _pity_label = _pity_box.add<Label>("", "Caption");
    Control& _gap = _controls_column.add<Control>();
    Label& _spin_counter_label = _controls_column.add<Label>("", "BodyM");
    Label& _info_label = _controls_column.add<Label>("", "BodyS");
    Button& _spin_button = _controls_column.add<Button>("", "CtaPrimary");
    Button& _ad_button = _controls_column.add<Button>("", "CtaTertiary");
    Button& _retry_button = _controls_column.add<Button>("", "CtaSecondary");

    TopBar& _top_bar = add<TopBar>("Roue de la fortune");
    Button& _odds_button = _top_bar.actions().add<Button>("Chances", "CtaTertiary");
    CelebrationFx& _fx_layer = add<CelebrationFx>();
    ColorFill& _flash = add<ColorFill>();
    Center& _banner_place = add<Center>();
    Label& _banner = _banner_place.add<Label>("", "DisplayL");
    WheelResultModal& _result_modal = add<WheelResultModal>();
    WheelOddsModal& _odds_modal = add<WheelOddsModal>();
    ConfirmModal& _message_modal = add<ConfirmModal>();
};
