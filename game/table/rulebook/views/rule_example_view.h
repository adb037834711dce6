#pragma once
#include "engine/base/flow.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/table/rulebook/views/rule_board_view.h"

class Box;
class Button;
class Column;
class Row;

/// An example that plays by itself at reading speed, or step by step. From the second time on, it plays in slow motion.
class RuleExampleView : public PanelBox {
public:
    explicit RuleExampleView(const RulebookExample& example);

    int current_index() const { return _board.current_index(); }
    int frame_count() const { return int(_board.frames().size()); }
    bool is_playing() const { return _is_playing; }
    void stop();

    // What the buttons below the example do
    void press_play(); ///< starts again if the example is at its end
    void press_next();
    void press_reset();

    /// Returns how long a caption stays after the pawns have moved. With reduced motion they jump, so this alone must
    /// be enough to read it.
    static double reading_seconds(const std::string& caption);

private:
    void ready() override;
    void _lay_out();
    Task<> _stay_in_sight();
    const RulebookFrame& _frame() const { return _board.frames()[std::size_t(current_index())]; }
    bool _is_over() const { return current_index() == frame_count() - 1; }
    double _show_frame(int index, bool animate);
    void _show_words(const RulebookFrame& frame);
    void _keep_room_for_words();
    void _refresh();
    Task<> _autoplay();

    Column& _column;
    Row& _header;
    Label& _slow_sign;
    Label& _step;
    Box& _stage; ///< everything that must be visible while the example plays
    RuleBoardView& _board;
    Column& _words;
    Label& _caption;
    Label& _conclusion;
    Row& _buttons;
    Button& _play_button;
    Button& _reset_button;
    Button& _next_button;
    Generation _runs;
    bool _is_playing = false;
    bool _is_slow = false;
};
