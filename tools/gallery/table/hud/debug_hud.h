#pragma once
#include "engine/ui/containers.h"
#include "game/ludo/match/turns/turn_manager.h"
#include <chrono>

class BoardManager;
class ColorFill;
class Label;
class LongList;
class NumberField;

/// The developers' view of a match: its state, its events, and fields for choosing the next roll. F3 shows it.
class HUD : public Control {
public:
    HUD();
    void setup(BoardManager& board_manager, DiceSystem& dice_system);
    /// Updates the dice, the pawns and the forced roll.
    void refresh();

private:
    struct Line {
        std::string text;
        Color color;
    };

    void ready() override;
    void process(double seconds) override;
    void _log(std::string text, Color color = {});
    void _show_seat(int seat);
    void _show_offer(const Ids& pawn_ids);
    void _add_cell(std::string text, Color color = {});

    Weak<BoardManager> _board_manager;
    Weak<DiceSystem> _dice_system;
    std::vector<Line> _events;
    std::chrono::steady_clock::time_point _frame_began;
    double _frame_ms = 0; ///< how long the last frame took to create

    Column& _lines;
    Label& _frame;
    Row& _player;
    ColorFill& _swatch;
    Label& _seat;
    Label& _state;
    Label& _pool;
    Label& _offer;
    Row& _roll;
    NumberField& _first;
    NumberField& _second;
    Label& _forced;
    Grid& _pawns;
    LongList& _log_list;
};
