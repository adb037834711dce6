#pragma once
#include "engine/base/flow.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/widgets/effects/celebration_fx.h"
#include "game/interface/widgets/effects/claim_halo.h"
#include "game/interface/widgets/effects/screen_flash.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/motion/tween_once.h"
#include "game/table/feedback/reward_fx_spawner.h"
#include "game/table/victory/match_company.h"
#include "game/table/victory/match_highlights.h"
#include "game/table/victory/opponent_list.h"
#include "game/table/victory/result_layout.h"
#include "game/table/victory/reward_card.h"
#include "game/table/victory/spotlight.h"
#include "game/table/victory/victory_header.h"
#include "game/table/victory/victory_podium.h"
#include <set>

/// The end of every match: who has won, the highlights, the rewards, and a button for a rematch.
///
/// The screen stays hidden until the match is over. Then it presents the result as a show: a moment of slow motion, the
/// title, the podium place by place. A press anywhere skips to the end of the show. Players who have turned animations
/// off see the end immediately.
class VictoryScreen : public Control {
public:
    static constexpr float PANEL_WIDTH = 420, PANEL_GUTTER = 8, PANEL_MARGIN = 14;

    VictoryScreen();
    /// Where the winner's pawn is copied from.
    Weak<PawnController> pawn_controller;
    /// How much the last result was celebrated.
    VictoryIntensity::Level intensity_level() const { return _result.level; }
    /// From left to right: the most important last.
    std::vector<PanelBox*> highlight_cards() const { return _highlights.all<PanelBox>(); }
    /// Shows these rewards instead of those that the screen has found itself. See RewardCard::Rewards.
    void set_rewards(int coins, int gems, int tier, int xp_gained, int xp_into, int xp_span);

    bool is_sequence_running() const { return _sequence.is_running(); }
    void skip_to_end();

    // The sounds of the show, by slot or file. An empty one is silent.
    std::string sfx_anticipation = "sfx_xp_gain_pool";
    std::string sfx_jingle = "sfx_victory", sfx_jingle_long = "sfx_victory", sfx_crowd;
    std::string sfx_defeat = "sfx_defeat";
    std::string sfx_step = "sfx_ui_toggle_on_pool", sfx_land = "sfx_barrier_formed", sfx_stamp = "sfx_stamp";

private:
    // victory_screen.cpp: content and buttons
    void ready() override;
    void resize() override;
    void leave() override { _cancel_sequence(); }
    void _on_match_context_started();
    void _note_departure(int seat, const std::string& reason);
    void _on_game_over(const Seats& ranking);
    Task<> _appear();
    void _fit_to_screen();
    void _fit_to_page();
    /// What the match has added to the player's progress.
    struct Gain {
        int missions_completed = 0, tiers_crossed = 0;
    };
    Gain _measure_progress_during_match() const;
    void _build_highlights();
    void _add_highlight_card(const MatchHighlights::Card& moment);
    void _fill_reward_card(const Gain& gain);
    void _refresh_event_skip_notice();
    void _refresh_double_button();
    Task<> _on_double_pressed();
    /// Where the main button leads.
    enum class Next { HOME, REMATCH, SEARCH, SAME_MATCH };
    Next _next() const;
    void _refresh_actions();
    void _on_primary_pressed();
    void _go_home();

    // victory_show.cpp: the show
    Task<> _play_sequence();
    void _prepare_sequence();
    void _lead_to(const Control& first, const Control& last);
    void _scroll_to(float offset);
    Task<> _hold_breath();
    void _set_pace(double pace);
    void _dim(float opacity, double opacity_seconds, float hole, double hole_seconds, Curve hole_curve);
    void _play_impact();
    void _rest_board();
    void _wake_board();
    void _enter_panel();
    void _on_title_landed();
    void _mix_palette();
    void _burst_from_title();
    void _burst_from_sides();
    void _shower();
    void _sparkle();
    void _fire_cannons();
    void _on_podium_item_landed(int index, Control* item);
    void _celebrate_winner_landing();
    void _on_highlight_landed(int index, Control* item);
    void _on_stamp_landed(int index, Control* item);
    Task<> _play_rewards();
    void _celebrate_reward();
    void _wave_at(Vec2 place, Color color, float radius);
    void _reveal_actions();
    void _cancel_sequence();
    void _snap_to_result();
    bool _on_press(const InputEvent& event);
    bool _is_catching_presses();
    Color _camp_light() const;
    const VictoryIntensity::Profile& _profile() const { return VictoryIntensity::profile(_result.level); }
    std::array<ContainerCascade*, 6> _cascades();

    VictoryResult _result;
    MatchHighlights _highlights_counter;
    std::int64_t _scene_entered_at = 0; ///< in seconds; 0 if the player hasn't seen the whole match
    Seats _departed; ///< seats that left before the match was over
    bool _is_decided = false; ///< the server has sent the result, which the board may not have shown yet
    std::string _last_departure;
    struct Progress {
        std::set<std::string> missions;
        int tier = 0;
    };
    std::optional<Progress> _progress_at_start; ///< of this match; empty if unknown

    // The show
    Generation _appearances;
    Task<> _sequence;
    Tween _timeline, _scrim_tween, _panel_tween, _scrolling;
    bool _are_actions_revealed = false;
    bool _is_time_dilated = false;
    bool _is_board_at_rest = false;
    std::int64_t _finished_at = -1'000'000, _pressed_at = 0; ///< milliseconds: end of the show, and last press

    // From the back to the front
    Spotlight& _scrim = add<Spotlight>();
    CelebrationFx& _fx_back = add_part<CelebrationFx>(*this, "FxBack");
    Control& _frame = add<Control>(); ///< enlarges its content on large tablets
    Margin& _stage = _frame.add<Margin>(PANEL_GUTTER);
    Column& _stage_column = _stage.add<Column>(PANEL_GUTTER);
    ScrollView& _scroll = add_part<ScrollView>(_stage_column, "Scroll");
    Column& _panel_column = _scroll.add<Column>();
    PanelBox& _panel = add_part<PanelBox>(_panel_column, "Panel", "Surface1");
    Margin& _panel_margin = _panel.add<Margin>(PANEL_MARGIN);
    ResultLayout& _layout = _panel_margin.add<ResultLayout>(12.f);
    VictoryHeader& _header = _layout.add<VictoryHeader>();
    VictoryPodium& _podium = _layout.add<VictoryPodium>();
    Column& _rest = _layout.add<Column>(12.f);
    Row& _highlights = add_part<Row>(_rest, "Highlights", 8.f);
    RewardCard& _reward_card = _rest.add<RewardCard>();
    Button& _double_button = add_part<Button>(_rest, "DoubleButton", "", "CtaSecondary");
    Label& _event_notice = add_part<Label>(_rest, "EventSkipNotice", "", "Caption");
    OpponentList& _opponents = _rest.add<OpponentList>();
    // Always visible, however long the page above is
    Row& _actions = add_part<Row>(_stage_column, "Actions", 8.f);
    Button& _menu_button = add_part<Button>(_actions, "MenuButton");
    IconButton& _chat_button = add_part<IconButton>(_actions, "ChatButton", "chat");
    Button& _primary_cta = add_part<Button>(_actions, "PrimaryCta", "", "CtaPrimary");
    ClaimHalo& _cta_halo = _primary_cta.add<ClaimHalo>();
    TweenOnce& _cta_pop = _primary_cta.add<TweenOnce>();
    CelebrationFx& _fx_front = add_part<CelebrationFx>(*this, "FxFront");
    ShockwaveRing& _impact_wave = add_part<ShockwaveRing>(*this, "ImpactWave");
    RewardFxSpawner& _token_spawner = add<RewardFxSpawner>();
    ScreenFlash& _flash = add<ScreenFlash>();

    ContainerCascade& _highlights_cascade = _highlights.add<ContainerCascade>();
    ContainerCascade& _reward_cascade = _rest.add<ContainerCascade>();
    ContainerCascade& _tail_cascade = _stage_column.add<ContainerCascade>();
};
