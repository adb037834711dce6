#include "game/home/menus/setup/mode_select_vs_computer.h"
#include "engine/base/translation.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/switch.h"
#include "game/home/menus/setup/match_setup_kit.h"
#include "game/interface/widgets/kit/segmented_tabs.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/ludo/rules/player_palette.h"

ModeSelectVsComputer::ModeSelectVsComputer()
    : MatchSetupScreen("Contre l'ordinateur",
          "Toi contre l'ordinateur : choisis la taille de la table et le niveau de tes adversaires.")
{
    // After a match against the computer, the seats stay as they were.
    if (std::exchange(setup().mode, GameSetup::VS_COMPUTER) != GameSetup::VS_COMPUTER)
        chosen_seats = USUAL_SEATS;
    setup().player_types = chosen_seats;
    MatchSetupKit::add_caption(players(), "SeatCountCaption", "NOMBRE DE JOUEURS");
    add_player_counts(players(), "SeatCountTabs");
    _add_levels();
    MatchSetupKit::add_caption(players(), "SeatsCaption", "AUTOUR DU PLATEAU");
    add_seats(players());
    add_load_button();
}

void ModeSelectVsComputer::_add_levels()
{
    static constexpr char PER_SEAT[] = "Régler chaque adversaire séparément";
    MatchSetupKit::add_caption(players(), "DifficultyCaption", "NIVEAU DE L'ORDINATEUR");
    _levels = &add_part<SegmentedTabs>(players(), "DifficultyTabs", MatchSetupKit::difficulty_labels());
    _levels->set_fill(true);
    _levels->set_background(true);
    _levels->tab_selected.connect(this, &ModeSelectVsComputer::_set_all_levels);

    _per_seat_row = &add_part<Tray>(players(), "PerSeatRow");
    auto& choice = _per_seat_row->add<Margin>(Sides{14, 0, 8, 0}).add<Row>(8);
    choice.set_minimum_size({0, 48});
    auto& text = choice.add<Label>(PER_SEAT, "BodyS");
    text.set_wrap(true);
    text.set_horizontal(Align::FILL, 1);
    _per_seat = &add_part<Switch>(choice, "PerSeatToggle");
    _per_seat->set_vertical(Align::CENTER);
    _per_seat->set_tooltip(PER_SEAT);
    const Seats computer = MatchSetupKit::active_ai_seats();
    _per_seat->set_on(computer.size() > 1 && MatchSetupKit::common_difficulty(computer) < 0);
    _per_seat->toggled.connect(this, [this] { refresh_seats(); });
}

void ModeSelectVsComputer::_set_all_levels(int index)
{
    setup().ai_difficulties.fill(MatchSetupKit::difficulty_value(index));
    refresh_seats();
}

void ModeSelectVsComputer::levels_changed()
{
    chosen_seats = setup().player_types;
    const Seats computer = MatchSetupKit::active_ai_seats();
    _levels->set_selected(MatchSetupKit::common_difficulty(computer));
    for (int i = 0; i < _levels->tab_count(); i++)
        _levels->set_tab_disabled(i, computer.empty());
    _per_seat_row->set_visible(computer.size() > 1);
}

void ModeSelectVsComputer::show_seat(SeatCard& card, int seat, bool is_computer)
{
    const std::string color = PlayerPalette::shared().player_name(seat);
    card.set_seat(seat, is_computer ? tr("IA · %s", color) : tr("Toi"),
        tr(is_computer ? "%s · ordinateur" : "%s · humain", color));
    card.set_state(is_computer ? "bot" : "human", is_computer ? "IA" : "Humain");
    card.set_action("swap", tr("Confier ce siège à %s", tr(is_computer ? "un humain" : "l'ordinateur")));
    if (is_computer && _per_seat->is_on())
        card.set_difficulty(MatchSetupKit::difficulty_labels(), MatchSetupKit::difficulty_short_labels(),
            MatchSetupKit::difficulty_index(setup().difficulty_for(seat)));
    else
        card.set_difficulty({}, {});
}
