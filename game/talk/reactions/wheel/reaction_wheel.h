#pragma once
#include "engine/ui/containers.h"
#include "game/interface/widgets/dialogs/abilities.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/talk/reactions/reaction_manager.h"
#include "game/talk/reactions/wheel/reaction_cell.h"
#include "game/talk/reactions/wheel/reaction_picker.h"

class Label;

/// The player's eight reactions, next to the button that opens them: as a fan around it if there is enough height, or
/// else as a grid. The player taps a reaction, or slides to it without letting go. An object to throw can be slid on
/// to the player at whom it is aimed. The wheel only reports the choice and sends nothing itself.
class ReactionWheel : public Control, public Closable, public Openable {
public:
    static constexpr float CELL_SIZE = 60, FAN_RADIUS = 176, GAP = 6, MARGIN = 8;
    static constexpr int GRID_COLUMNS = 4;

    ReactionWheel();
    /// Opens the wheel around `anchor`, within `bounds`. Both are in interface coordinates.
    void open(const Rect& anchor, const Rect& bounds);
    void close() override { hide(); }
    bool is_open() const override { return is_visible(); }
    void show_hint(const std::string& text);
    Signal<std::string> reaction_chosen; ///< key
    /// The player wants to see all stickers.
    Signal<> tray_wanted;

    // Choosing by sliding from the button without letting go; points are in interface coordinates
    void begin_drag(const Rect& anchor, const Rect& bounds);
    void update_drag(Vec2 point);
    void end_drag(Vec2 point);
    bool is_dragging() const { return _is_dragging; }
    /// A throw was released outside the wheel, at that point.
    Signal<std::string, Vec2> throw_released;
    /// The throw that is being aimed, or "" when that ends.
    Signal<std::string> throw_aim_changed;

    const std::vector<ReactionCell*>& cells() const { return _cells; }
    bool uses_fan() const;

private:
    void ready() override;
    void _end();
    void draw_over(Canvas& canvas) override;
    bool _on_input(const InputEvent& event);

    void _rebuild();
    void _lay_out();
    float _fan_center() const;
    void _lay_out_fan();
    void _lay_out_grid();
    void _make_room();
    int _cell_at(Vec2 point) const;
    void _hover(int cell);
    void _arm(const std::string& key, Vec2 origin);
    void _press(int cell);
    void _set_editing(bool editing);

    Rect _anchor, _bounds;
    std::vector<ReactionSlot> _slots;
    std::vector<ReactionCell*> _cells;
    int _hovered = -1;
    bool _is_dragging = false;
    std::string _armed; ///< the throw that is being aimed
    Vec2 _origin{0}, _aim{0}; ///< ends of the line from that throw to the finger

    PanelBox& _card;
    Column& _column;
    Box& _head;
    Label& _hint;
    Row& _buttons;
    IconButton& _edit;
    Flow& _legend; ///< only shown if there is room
    ReactionPicker& _picker = add<ReactionPicker>();
};
