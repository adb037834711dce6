#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/belongings/looks/cosmetic_preview_modal.h"
#include "game/belongings/shop/purchase_modals.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/dialogs/sheet.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/progress_track.h"
#include "game/prizes/pass/hero_reward_card.h"
#include "game/prizes/pass/pass_tier_cell.h"
#include "game/prizes/pass/premium_value_panel.h"
#include "game/prizes/pass/prestige_panel.h"
#include "game/prizes/pass/reward_spotlight_modal.h"
#include "game/prizes/pass/season_preview_sheet.h"
#include "game/table/feedback/feedback_layer.h"
#include <deque>

class EconomyBar;

/// The season pass: the player's progress, the rewards of its tiers, and claiming them.
class BattlePassScreen : public Control, public BattlePassDoor {
public:
    static constexpr float HERO_PANE_LANDSCAPE_WIDTH = 300;

    BattlePassScreen();

    /// Returns which of the rewards that were claimed together gets the spotlight: the rarest one, and of equally rare
    /// ones a milestone or else the first. Returns nullopt if none is worth it.
    static std::optional<PassRewardPlace> best_spotlight_claim(const std::vector<PassRewardPlace>& claimed);

private:
    // Layout and content
    void ready() override;
    void resize() override { _lay_out(); }
    void _lay_out();
    void _place_art(float width, const Sides& margins);
    void _update_bar();
    void _draw_art(Canvas& canvas) const;
    void _refresh();
    void _refresh_buttons();
    void _refresh_objective();
    void _build_track();
    Task<> _furnish_gradually(std::vector<PassTierCell*> cells);
    void _center_current_tier(bool animate);
    void _preview(PassRewardPlace reward);

    // Actions
    void _toggle_wish(PassRewardPlace reward);
    Task<> _claim(PassRewardPlace reward);
    Task<> _claim_all();
    Task<> _claim_prestige();
    Task<> _buy_premium();
    EconomyBar* _counters() const;
    void _hold_coins();
    /// Lets the coins fly to their counter, which `_hold_coins` has stopped, and then notifies the player.
    void _bring_coins(Vec2 from, int coins, std::string title, std::string body);

    // Rewards that are revealed one after the other
    /// Returns false if the reward isn't worth a spotlight.
    bool _offer_spotlight(PassRewardPlace reward);
    void _open_next_spotlight();
    void _equip(const std::string& item_id);

    Panel& _ground = add<Panel>("Surface0");
    ScrollView& _pane = add<ScrollView>(); ///< on the left, in landscape
    Margin& _pane_frame = _pane.add<Margin>();
    ScrollView& _scroll = add<ScrollView>();
    Margin& _frame = _scroll.add<Margin>();
    Column& _column = _frame.add<Column>(12);

    Column& _head = _column.add<Column>(10);
    Drawn& _art = _head.add<Drawn>([this](Canvas& canvas) { _draw_art(canvas); });
    Control& _under_art = _head.add<Control>();
    Column& _titles = _head.add<Column>(0);
    Label& _title = _titles.add<Label>("", "DisplayL");
    Flow& _about = _titles.add<Flow>(Vec2(8, 0));
    Label& _tagline = _about.add<Label>("", "BodyS");
    Label& _days = _about.add<Label>("", "Caption");
    Column& _progress = _head.add<Column>(4);
    ProgressTrack& _xp = _progress.add<ProgressTrack>();
    Label& _xp_caption = _progress.add<Label>("", "Caption");
    Label& _solo_hint = _progress.add<Label>("", "Caption");
    Label& _objective = _progress.add<Label>("", "Caption");
    HeroRewardCard& _hero = _head.add<HeroRewardCard>();
    Button& _season = _hero.add<Button>("", "FlatButton");

    ScrollView& _track = _column.add<ScrollView>(ScrollView::HORIZONTAL);
    Row& _tiers = _track.add<Row>(8);
    PrestigePanel& _prestige = _column.add<PrestigePanel>();
    PremiumValuePanel& _value = _column.add<PremiumValuePanel>();

    PanelBox& _deck = add<PanelBox>();
    Box& _buttons = _deck.add<Box>(Box::COLUMN, 8.f);
    Button& _all = _buttons.add<Button>("", "CtaPrimary");
    NotificationBadge& _count = _all.add<NotificationBadge>();
    Button& _premium = _buttons.add<Button>("", "CtaSecondary");

    TopBar& _bar = add<TopBar>("");
    Sheet& _sheet = add<Sheet>(480.f);
    SeasonPreviewSheet& _season_preview = _sheet.content_slot().add<SeasonPreviewSheet>();
    CosmeticPreviewModal& _close_look = add<CosmeticPreviewModal>();
    PurchaseConfirmModal& _question = add<PurchaseConfirmModal>();
    InsufficientBalanceModal& _shortfall = add<InsufficientBalanceModal>();
    RewardSpotlightModal& _spotlight = add<RewardSpotlightModal>();
    FeedbackLayer& _feedback = add<FeedbackLayer>();

    std::shared_ptr<Texture> _picture;
    std::vector<PassTierCell*> _cells;
    std::deque<PassRewardPlace> _spotlight_queue;
    Tween _center_tween, _claim_all_pulse;
    Timer _hour;
    int _centered_tier = 0; ///< the tier that the track was last scrolled to
    bool _is_claiming_all = false, _is_claiming_prestige = false, _is_buying = false;
};
