/*
 * Shows the dice of a drag as a row of faces joined by plus signs, in a panel that is kept within
 * given bounds. show_values rebuilds the row and sets the panel's size; place_badge then positions
 * it, and is needed again after new values because the size may differ.
 */
#include "game/table/board/hand/drag_die_badge.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/dice/die_face.h"

static constexpr float FACE_SIZE = 34, FACE_SIZE_MANY = 28;
static constexpr int MANY_FACES = 3;
static constexpr float PLUS_FONT_SIZE = 22, PLUS_FONT_SIZE_MANY = 18;
static constexpr float POP_FROM_SCALE = 0.7f;
static constexpr double POP_DURATION = 0.12;

static StyleBox _pill()
{
    StyleBox box = StyleBox::flat(Color::hex("#101A4EF0"), 16);
    box.border = Sides::all(1.5f);
    box.border_color = Color::hex("#FFD21F");
    box.shadow_size = 10;
    box.shadow_offset = {0, 3};
    box.shadow_color = {0, 0, 0, 0.35f};
    box.margin = Sides::all(6);
    return box;
}

DragDieBadge::DragDieBadge()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
    _panel.set_pointer_mode(PointerMode::IGNORE);
    _panel.override_theme("panel", _pill());
    hide();
}

void DragDieBadge::show_values(const DieValues& values)
{
    // Unchanged values return early, so repeated calls during a drag don't restart the pop.
    if (values == _values)
        return;
    _values = values;
    _pop.kill();
    _faces.free_children();
    set_visible(!values.empty());
    // Three dice or more get smaller faces and signs.
    const bool is_many = values.size() >= MANY_FACES;
    for (int i = 0; i < values.size(); i++) {
        if (i > 0) {
            auto& plus = _faces.add<Label>("+", "TitleM");
            plus.override_theme("text_size", is_many ? PLUS_FONT_SIZE_MANY : PLUS_FONT_SIZE);
            plus.set_translated(false);
        }
        _faces.add<DieFace>(values[i], is_many ? FACE_SIZE_MANY : FACE_SIZE);
    }
    _panel.set_size(get_badge_size());
    _panel.set_scale(POP_FROM_SCALE);
    _pop = tween(_panel).scale(1).over(POP_DURATION).curve(BACK_OUT);
}

void DragDieBadge::place_badge(Vec2 center, const Rect& bounds)
{
    const Vec2 size = get_badge_size();
    // If the badge is larger than the bounds, bounds.end() - size lies before their start. The
    // maximum keeps the clamp's range valid and aligns the badge with the top left.
    const Vec2 farthest = glm::max(bounds.position, bounds.end() - size);
    _panel.set_position(glm::clamp(center - size * 0.5f, bounds.position, farthest));
}
