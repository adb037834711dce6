#pragma once
#include "engine/scene/tree.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/home/menus/home/menu_parallax_background.h"
#include "game/home/menus/setup/match_setup_summary.h"
#include "game/home/menus/setup/rules_setup_panel.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/seat_card.h"

/// Base class of the screens that set up a match on this device: the players, the rules, and the button that starts the
/// match. Each choice is written to the GameSetup at once.
class MatchSetupScreen : public Control {
public:
    static constexpr std::string_view LOAD_SCENE = "scenes/ui/load_game_screen";

    MatchSetupScreen(std::string title, std::string players_subtitle);

protected:
    void ready() override;

    /// Updates the card of a seat. Called for all seats after every change.
    virtual void show_seat(SeatCard& card, int seat, bool is_computer) = 0;
    virtual GameSetup::Mode mode_to_play() const = 0;
    /// Called when the computer's seats or their difficulties have changed.
    virtual void levels_changed() { }
    void refresh_seats();
    void refresh_summary();

    static GameSetup& setup() { return service<GameSetup>(); }
    /// Adds the hint and the cards of all seats. Only the cards of seats in play are visible.
    void add_seats(Node& parent, std::string hint = "");
    void add_player_counts(Node& parent, std::string name);
    /// Adds the button only if there is a saved match.
    void add_load_button();
    Column& players() const { return _players.body(); }

private:
    void resize() override { _lay_out(); }
    void _lay_out();
    void _fit_summary();
    void _swap(int seat);
    void _set_level(int seat, int index);
    void _play();

    MenuParallaxBackground& _background = add_part<MenuParallaxBackground>(*this, "Background");
    Margin& _content = add_part<Margin>(*this, "Content");
    Box& _layout = add_part<Box>(_content, "Layout", Box::COLUMN, 16.f);
    ScrollView& _scroll = add_part<ScrollView>(_layout, "SeatsScroll");
    Column& _column = add_part<Column>(_scroll.add<Narrow>(880.f).add<Margin>(Sides::both(0, 16)), "SeatsColumn", 28.f);
    SetupSection& _players;
    RulesSetupPanel& _rules = _column.add<RulesSetupPanel>();
    Margin& _card_frame = _layout.add<Margin>(Sides{0, 0, 0, 16});
    PanelBox& _card = add_part<PanelBox>(_card_frame, "DecisionCard", "Surface1");
    Column& _decision = _card.add<Margin>(16.f).add<Column>(12);
    MatchSetupSummary& _summary = _decision.add<MatchSetupSummary>();
    Button& _play_button = add_part<Button>(_decision, "PlayButton", "", "CtaPrimary");
    TopBar& _top_bar;
    std::vector<SeatCard*> _seats;
};
