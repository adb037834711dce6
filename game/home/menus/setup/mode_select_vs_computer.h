#pragma once
#include "game/home/menus/setup/match_setup_screen.h"

class Switch;
class Tray;

/// Sets up a match against the computer, with one difficulty for all its seats or one for each.
class ModeSelectVsComputer : public MatchSetupScreen {
public:
    static constexpr std::string_view SCENE = "scenes/ui/mode_select/mode_select_vs_computer";

    static constexpr std::array USUAL_SEATS{GameSetup::HUMAN, GameSetup::AI, GameSetup::AI, GameSetup::AI};
    /// The seats that were chosen here for the latest match against the computer.
    inline static std::array<GameSetup::PlayerType, 4> chosen_seats = USUAL_SEATS;

    ModeSelectVsComputer();

private:
    void show_seat(SeatCard& card, int seat, bool is_computer) override;
    GameSetup::Mode mode_to_play() const override { return GameSetup::VS_COMPUTER; }
    void levels_changed() override;
    void _add_levels();
    void _set_all_levels(int index);

    SegmentedTabs* _levels = nullptr;
    Tray* _per_seat_row = nullptr;
    Switch* _per_seat = nullptr;
};
