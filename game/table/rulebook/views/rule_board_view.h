#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/control.h"
#include "game/table/rulebook/views/rule_board_layout.h"

class DieFace;

/// Draws the steps of an example and animates the changes between them.
class RuleBoardView : public Control {
public:
    static constexpr double HOP_SECONDS = 0.16; ///< from cell to cell
    static constexpr double FLIGHT_SECONDS = 0.4; ///< of a pawn that is captured or set free
    static constexpr double BUMP_SECONDS = 0.5; ///< a move that is refused
    static constexpr double POP_SECONDS = 0.34; ///< a roll
    static constexpr double FADE_SECONDS = 0.25; ///< everything else

    explicit RuleBoardView(const RulebookExample& example);
    const std::vector<RulebookFrame>& frames() const { return _frames; }
    int current_index() const { return _index; }
    /// Shows a frame. `animate` starts from the previous frame, `slowness` times slower than usual. Returns the
    /// animation's length in seconds.
    double show_frame(int index, bool animate, double slowness = 1);

protected:
    float content_height(float width) const override;
    void resize() override;
    void draw(Canvas& canvas) override;
    void draw_over(Canvas& canvas) override;

private:
    using Places = std::array<std::optional<Vec2>, 16>; ///< of pawns, by their ids

    const RulebookFrame& _frame() const { return _frames[std::size_t(_index)]; }
    const RulebookAnimation& _anim() const { return _frame().anim; }
    void _set_progress(double progress);

    // Movement
    static double _duration_of(const RulebookAnimation& anim);
    static double _hops_duration(const RulebookAnimation& anim);
    /// Seconds since the start of the present frame.
    double _elapsed() const { return _progress * _duration_of(_anim()); }
    Places _places_in(const RulebookFrame& frame) const;
    Places _places_now() const;
    Vec2 _hopping(Vec2 from, Vec2 to) const;
    Vec2 _bumping(Vec2 from) const;
    void _arrange_dice();

    // Drawing
    void _draw_strip(Canvas& canvas) const;
    void _draw_yard(Canvas& canvas, const Rect& rect, int seat) const;
    void _draw_sanctuary(Canvas& canvas) const;
    void _draw_boxes(Canvas& canvas) const;
    void _draw_text(Canvas& canvas, const std::string& text, Vec2 corner) const;
    void _draw_path(Canvas& canvas) const;
    void _draw_refusal(Canvas& canvas) const;
    void _draw_pawns(Canvas& canvas) const;
    void _draw_shields(Canvas& canvas) const;
    void _cross_out_used_dice(Canvas& canvas) const;
    void _mark_roll(Canvas& canvas) const;

    std::vector<RulebookFrame> _frames;
    RuleBoardLayout _layout;
    std::vector<DieFace*> _dice;
    int _index = 0;
    double _progress = 1; ///< of the present frame's animation, 0 to 1
    Tween _movement;
};
