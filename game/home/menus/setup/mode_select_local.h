#pragma once
#include "game/home/menus/setup/match_setup_screen.h"

/// Sets up a match between people who pass one device around. Any seat can be left to the computer.
class ModeSelectLocal : public MatchSetupScreen {
public:
    static constexpr std::string_view SCENE = "scenes/ui/mode_select/mode_select_local";

    /// The seats that were chosen here last in this run, regardless of other matches since.
    inline static std::array<GameSetup::PlayerType, 4> chosen_seats{};

    ModeSelectLocal();

private:
    void show_seat(SeatCard& card, int seat, bool is_computer) override;
    GameSetup::Mode mode_to_play() const override;
    void levels_changed() override { chosen_seats = setup().player_types; }
};
