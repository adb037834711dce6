/*
 * Shows the players and rules in a scrolling column, with a decision card beside it in landscape
 * or below it in portrait. A choice is first written to the GameSetup, then the refresh functions
 * read it back to update the cards, the rules panel and the summary. Derived screens add their
 * seats and supply show_seat() and mode_to_play(); the seats are first refreshed in ready().
 * Starting a match stores the mode and opens the match scene, which leaves the GameSetup as the
 * place where the choices are kept.
 */
#include "game/home/menus/setup/match_setup_screen.h"
#include "engine/scene/scenes.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "game/home/menus/setup/match_setup_kit.h"
#include "game/interface/display/responsive.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/rule_help_button.h"
#include "game/interface/widgets/kit/elevation.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/ludo/match/save_manager.h"

static constexpr float WIDEST = 880; ///< for comfortable reading

// Members are initialised in the order of their declaration, which is also the order in which the
// controls are added: the players come before the rules in the column, and the top bar comes after
// the content that scrolls under it.
MatchSetupScreen::MatchSetupScreen(std::string title, std::string players_subtitle)
    : _players(add_part<SetupSection>(_column, "PlayersSection", 1, "Joueurs", std::move(players_subtitle))),
      _top_bar(add_part<TopBar>(*this, "TopBar", std::move(title)))
{
    place(anchors::FULL);
    _content.place(anchors::FULL);
    _scroll.set_bar(true, true);
    ScreenFrame::cover(_scroll, _top_bar);
    _rules.rules_changed.connect(this, &MatchSetupScreen::refresh_summary);
    _rules.own_rules_opened.connect(this, [this](Control& first) {
        interface().lay_out(); // the new controls have no place yet
        MatchSetupKit::scroll_to_section(_scroll, first);
    });
    _summary.pill_pressed.connect(this, [this](const std::string& key) {
        // The keys are those that refresh_summary() gives to the pills. In a race, "rules" and
        // "win" both lead to the freestyle section.
        SetupSection& section = key == "players" ? _players
            : RulesSetupPanel::is_race()         ? _rules.freestyle_section()
            : key == "win"                       ? _rules.win_section()
                                                 : _rules.rules_section();
        MatchSetupKit::scroll_to_section(_scroll, section);
    });
    IconCatalog::decorate_button(_play_button, "Jouer", "play", 24);
    _play_button.pressed.connect(this, &MatchSetupScreen::_play);
    _top_bar.add_action(std::make_unique<RuleHelpButton>());
    ButtonJuice::attach(*this);
}

void MatchSetupScreen::ready()
{
    // This can't move to the constructor: it calls show_seat(), which is pure virtual until the
    // derived screen is constructed.
    refresh_seats();
    Responsive::bind(this, &MatchSetupScreen::_lay_out);
}

void MatchSetupScreen::_lay_out()
{
    const bool is_wide = Responsive::is_landscape();
    // The page scrolls under the bar and down to the lower edge of the screen.
    const float side = ScreenFrame::SCREEN_MARGIN;
    _content.set_margins({side, _top_bar.height(), side, 0});
    _layout.set_direction(is_wide ? Box::ROW : Box::COLUMN);
    // In landscape the column and the card share the width 3 to 2. _fit_summary() computes the
    // card's width from the same ratio, so both must change together.
    _scroll.set_horizontal(Align::FILL, is_wide ? 3 : 0);
    _scroll.set_vertical(Align::FILL, is_wide ? 0 : 1);
    _card_frame.set_horizontal(is_wide ? Align::FILL : Align::CENTER, is_wide ? 2 : 0);
    // In portrait the card fills the width up to WIDEST. With side margins of 20, a screen 600
    // wide gives 560, and one 1200 wide gives 880 instead of 1160.
    _card.set_minimum_size({is_wide ? 0 : std::min(size().x - 2 * side, WIDEST), 0});
    _card_frame.set_vertical(is_wide ? Align::CENTER : Align::FILL);
    Elevation::apply(_card, "Surface1", 2);
    _fit_summary();
}

/// Hides the summary in landscape if the buttons need its space.
void MatchSetupScreen::_fit_summary()
{
    // Shown before measuring, so that the card's height includes the summary, and one hidden in
    // landscape comes back in portrait.
    _summary.show();
    if (!Responsive::is_landscape())
        return;
    const Vec2 available = size() - Responsive::safe_insets().total() - Vec2(0, _top_bar.height());
    // The card's share of the row, 2 of 5 parts. With 1000 available, margins of 20 and a gap of
    // 16, this is 944 * 2 / 5 = 377.6.
    const float width = (available.x - 2 * ScreenFrame::SCREEN_MARGIN - _layout.gap()) * 2 / 5;
    const bool has_height = _card.height_for(width) <= available.y;
    _summary.set_visible(has_height && !Responsive::is_compact()); // the smallest phones lack the width
}

// Seats ---------------------------------------------------------------------------------------------------------------

void MatchSetupScreen::add_player_counts(Node& parent, std::string name)
{
    // The kit connects its own handler first. That one writes player_count, which refresh_seats()
    // then reads, so this relies on handlers running in the order of their connection.
    MatchSetupKit::add_player_counts(parent, std::move(name))
        .tab_selected.connect(this, &MatchSetupScreen::refresh_seats);
}

void MatchSetupScreen::add_seats(Node& parent, std::string hint)
{
    auto& list = add_part<Tray>(parent, "SeatList");
    if (!hint.empty())
        add_part<Label>(list.add<Margin>(Sides::both(14, 10)), "SeatsHint", std::move(hint), "BodyS").set_wrap(true);
    // Creates cards for seats out of play too, as refresh_seats() only shows or hides them. A
    // card's index in _seats must equal its seat, so a screen may call this only once.
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        auto& card = add_part<SeatCard>(list, fmt::format("Seat{}", seat), seat);
        card.override_theme("panel", StyleBox()); // the cards are on the background of the tray
        card.action_pressed.connect(this, [this, seat] { _swap(seat); });
        card.difficulty_selected.connect(this, [this, seat](int index) { _set_level(seat, index); });
        _seats.push_back(&card);
    }
}

void MatchSetupScreen::add_load_button()
{
    // The saves are checked only at this call. The button is also left out if no load screen is
    // registered.
    if (!scenes::exists(LOAD_SCENE) || service<SaveManager>().list_saves().empty())
        return;
    auto& load = add_part<Button>(_decision, "LoadGameButton", "", "CtaTertiary");
    IconCatalog::decorate_button(load, "Reprendre une partie", "save");
    load.pressed.connect(this, [] { service<NavStack>().push(std::string(LOAD_SCENE)); });
}

void MatchSetupScreen::_swap(int seat)
{
    // A reference, so the assignment below changes the GameSetup itself before the refresh reads
    // it.
    auto& type = setup().player_types[std::size_t(seat)];
    type = type == GameSetup::AI ? GameSetup::HUMAN : GameSetup::AI;
    Sounds::play_ui_toggle(type == GameSetup::AI);
    refresh_seats();
}

void MatchSetupScreen::_set_level(int seat, int index)
{
    setup().ai_difficulties[std::size_t(seat)] = MatchSetupKit::difficulty_value(index);
    // No seat changes its type here, so the derived screen and the summary are told without a full
    // refresh_seats().
    levels_changed();
    refresh_summary();
}

void MatchSetupScreen::refresh_seats()
{
    const Seats playing = setup().get_active_players();
    for (int seat = 0; seat < int(_seats.size()); seat++) {
        SeatCard& card = *_seats[std::size_t(seat)];
        card.set_visible(playing.contains(seat));
        // Hidden cards are updated as well, so they are current when a larger number of players
        // shows them.
        show_seat(card, seat, setup().player_types[std::size_t(seat)] == GameSetup::AI);
    }
    // Counts the people at the table: 4 players with 3 computer seats leave 1, which gives true;
    // with 2 computer seats it is false. A table of computers only also gives true.
    _rules.set_for_one_person(setup().player_count - MatchSetupKit::active_ai_seats().size() <= 1);
    levels_changed();
    refresh_summary();
}

void MatchSetupScreen::refresh_summary()
{
    const Seats computer = MatchSetupKit::active_ai_seats();
    _summary.set_pill("rules", "dice", _rules.preset_label());
    _summary.set_pill("win", "finish_flag", _rules.win_label());
    _summary.set_pill("players", computer.empty() ? "human" : "bot",
        MatchSetupKit::players_pill_text(setup().player_count, computer));
    // New pill texts can change the card's height, so the fit is checked again. Without a size
    // there is nothing to measure yet; resize() leads to the same check later.
    if (size().x > 0)
        _fit_summary();
}

void MatchSetupScreen::_play()
{
    setup().mode = mode_to_play();
    // Dropped before the match scene opens, so that a load requested earlier does not take the
    // place of the match set up here.
    service<SaveManager>().forget_pending_load();
    service<NavStack>().reset(std::string(NavStack::MATCH_SCENE));
}
