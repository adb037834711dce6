/*
 * Declares the widgets of the shop screen and the small state that its handlers share. The member
 * initializers build the tree in the order of declaration, and each widget is added to the screen
 * or to a parent declared above it. Moving a line can therefore change the layout or use a parent
 * that doesn't exist yet.
 */
#pragma once
#include "engine/scene/timer.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/belongings/looks/cosmetic_preview_modal.h"
#include "game/belongings/shop/daily_offer_banner.h"
#include "game/belongings/shop/purchase_modals.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/effects/celebration_fx.h"
#include "game/interface/widgets/kit/card_grid.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/loading_state.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/segmented_tabs.h"

class ShopItemCard;

/// The screen with everything that can be bought for coins and gems, one tab for each category.
class ShopScreen : public Control, public ShopDoor {
public:
    using Category = ShopItemDefinition::Category;
    ShopScreen();

private:
    void ready() override;
    void _show_tab(int tab);
    void _refresh();
    Task<> _fetch_state();
    ShopItemCard* _card_of(const std::string& id) const;

    void _press(const ShopItemDefinition& item);
    void _wear(const ShopItemDefinition& skin);
    // The strings are passed by value because the coroutine goes on after its caller has returned,
    // when a reference might no longer be valid.
    Task<> _buy(std::string id);
    Task<> _show_refusal(std::string id, std::string error);

    Panel& _ground = add<Panel>("Surface0");
    ScrollView& _scroll = add<ScrollView>();
    Margin& _frame = _scroll.add<Margin>();
    // The widgets below that are added to this column appear in the order of their declaration;
    // `_refresh` shows and hides several of them.
    Column& _column = _frame.add<Narrow>(880.f).add<Column>(16);
    SegmentedTabs& _tabs = _column.add<SegmentedTabs>();
    IconLabel& _offline = _column.add<IconLabel>("wifi_off", "Sans connexion, on regarde sans acheter.", "BodyS");
    DailyOfferBanner& _banner = _column.add<DailyOfferBanner>();
    LoadingState& _loading = _column.add<LoadingState>();
    EmptyState& _empty = _column.add<EmptyState>(
        "Rien ici pour le moment", "Repassez plus tard, le catalogue s'étoffe.", "shopping_bag");
    CardGrid& _grid = _column.add<CardGrid>(150.f, 12.f, 4);
    TopBar& _bar = add<TopBar>("Boutique");
    CelebrationFx& _confetti = add<CelebrationFx>();
    CosmeticPreviewModal& _preview = add<CosmeticPreviewModal>();
    PurchaseConfirmModal& _question = add<PurchaseConfirmModal>();
    InsufficientBalanceModal& _shortfall = add<InsufficientBalanceModal>();

    Timer _minute;
    // Replaced in `ready` by the category of the first tab that has items.
    Category _category = Category::DAILY_OFFER;
    std::string _previewed_id; ///< the item in the preview dialog
    // Set after a failed fetch, cleared by a successful one or a changed balance. It starts as
    // false so that the loading state comes before any note about the connection.
    bool _is_offline = false;
};
