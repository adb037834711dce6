#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"
#include "game/table/board/table/ludo_board_layout.h"

/// The whole board from above. The player selects a zone by touching it, and a pawn can show the way from the yard to
/// the sanctuary.
class BoardOverviewView : public Control {
public:
    static constexpr float MAX_SIDE = 520;
    static constexpr double JOURNEY_STEP_SECONDS = 0.075;

    /// A place of RuleFacts, and the seat that owns it.
    struct Zone {
        std::string place; ///< empty for none
        int seat = 0;
        bool operator==(const Zone&) const = default;
    };

    BoardOverviewView();
    void select(std::string place, int seat = 0);
    /// For pages with less room than MAX_SIDE.
    void set_most_side(float side);
    const Zone& selected() const { return _selected; }
    Zone zone_at(Vec2 point) const;
    /// The centre of a cell, in the coordinates of `zone_at`.
    Vec2 point_of(Cell cell) const { return _at(Vec2(cell) + 0.5f); }

    void play_journey();
    void stop_journey();
    bool is_journey_running() const { return _journey.is_running(); }
    /// `steps` are counted from the start cell. Below 0 is the yard, after the last cell the sanctuary.
    static std::string_view journey_place_at(double steps);

    /// Emitted after the player has selected a zone.
    Signal<std::string, int> zone_selected;
    Signal<std::string> journey_place_changed;

protected:
    float content_height(float width) const override { return std::ceil(std::min(width, _most_side)); }
    void resize() override;
    void draw(Canvas& canvas) override;
    bool pointer_event(const InputEvent& event) override;

private:
    // In cells of the board, from its far left corner
    static Rect _yard(int seat);
    static Rect _dish(int seat); ///< where the pawns wait
    static Rect _prison(int seat);
    static Rect _sanctuary(int seat);

    Vec2 _at(Vec2 place) const { return _origin + place * _unit; }
    Rect _at(const Rect& rect) const { return {_at(rect.position), rect.size * _unit}; }

    void _draw_cell(Canvas& canvas, Cell cell, Color fill, bool is_lit = false) const;
    void _draw_ring(Canvas& canvas, bool is_lit) const;
    void _draw_yard(Canvas& canvas, int seat) const;
    void _draw_prison(Canvas& canvas, int seat, bool has_captive) const;
    void _draw_sanctuary(Canvas& canvas, int seat) const;
    void _draw_middle(Canvas& canvas) const;
    void _draw_selection(Canvas& canvas) const;
    void _light(Canvas& canvas, const Rect& rect, float radius) const;
    float _light_width() const { return std::max(std::floor(0.16f * _unit), 2.f); }

    Vec2 _traveller_place(double steps) const;
    void _travel_to(double steps);

    Zone _selected;
    float _most_side = MAX_SIDE;
    float _unit = 20; ///< the side of a cell
    Vec2 _origin{0};
    std::optional<Vec2> _pressed_at;
    Control& _traveller;
    Tween _journey;
    std::string _journey_place;
};
