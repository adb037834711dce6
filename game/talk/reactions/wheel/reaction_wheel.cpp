/*
 * Lays out the reactions of the player's deck as a fan or a grid around a button, and lets the
 * player choose by tap or by drag. open stores the anchor and the bounds, then _rebuild makes one
 * cell for each slot and _lay_out places them, the card and the picker. The cells and the slots
 * share their indices, so both change together in _rebuild. A drag goes through begin_drag,
 * update_drag and end_drag, and may arm a throw that is released outside the cells. However the
 * wheel gets hidden, _end resets the drag, the hover, the picker and the throw.
 */
#include "game/talk/reactions/wheel/reaction_wheel.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/board/input_order.h"
#include "game/talk/reactions/reaction_deck.h"
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

// The fan spans 80 degrees up and down from the horizontal, so it opens to the right.
static constexpr float FAN_HALF_ANGLE = glm::radians(80.f);
static constexpr float CARD_WIDTH = 168;

// The centres of the outermost cells lie at the sine of the half angle above and below the middle.
// Half a cell and a margin are added at each end.
static float _fan_height()
{
    using Wheel = ReactionWheel;
    return 2 * (Wheel::FAN_RADIUS * std::sin(FAN_HALF_ANGLE) + Wheel::CELL_SIZE / 2) + 2 * Wheel::MARGIN;
}

/// Like std::clamp, but returns `least` if the range is empty.
static float _between(float value, float least, float most)
{
    return std::clamp(value, least, std::max(least, most));
}

ReactionWheel::ReactionWheel()
    : _card(add_part<PanelBox>(*this, "Card", "Surface2")),
      _column(_card.add<Margin>(Sides::both(8, 6)).add<Column>(4)),
      _head(_column.add<Box>(Box::ROW, 4.f)),
      _hint(add_part<Label>(_head, "Hint", "", "Caption")),
      _buttons(_head.add<Row>(0)),
      _edit(add_part<IconButton>(_buttons, "EditButton", "settings")),
      _legend(_column.add<Flow>(Vec2(10, 0)))
{
    constexpr float SWATCH = 14;
    place(anchors::FULL);
    // The wheel fills its parent but lets the pointer through. Its children take their own
    // presses, and _on_input sees those outside.
    set_pointer_mode(PointerMode::IGNORE);
    join_group(NavStack::SHEET_GROUP);
    hide();
    _hint.set_translated(false);
    _hint.set_wrap(true);
    _hint.set_vertical(Align::CENTER);
    _hint.set_horizontal(Align::FILL, 1);
    _legend.set_packing(Align::CENTER);
    for (const auto kind : {Reaction::STICKER, Reaction::THROW, Reaction::ANIM, Reaction::PHRASE}) {
        auto& entry = _legend.add<Row>(4);
        auto& swatch = entry.add<Drawn>([kind](Canvas& canvas) {
            // The swatch has the shape of the cells but is filled with the kind's colour, as the
            // usual fill is the same for all kinds.
            StyleBox box = ReactionLook::box_of(kind, SWATCH);
            box.fill = ReactionLook::color_of(kind);
            canvas.box(box, {{0, 0}, Vec2(SWATCH)});
        });
        swatch.set_minimum_size(Vec2(SWATCH));
        swatch.set_vertical(Align::CENTER);
        entry.add<Label>(Reaction{kind}.kind_name(), "Caption");
    }
    _buttons.set_packing(Align::CENTER);
    auto& all_stickers = add_part<IconButton>(_buttons, "TrayButton", "sticker");
    auto& close_button = add_part<IconButton>(_buttons, "CloseButton", "close");
    _edit.set_tooltip("Modifier mes réactions");
    _edit.set_toggle(true);
    all_stickers.set_tooltip("Mes stickers");
    close_button.set_tooltip("Fermer");
    for (IconButton* button : _buttons.all<IconButton>())
        button->set_focus_mode(FocusMode::NONE);
    all_stickers.pressed.connect([this] { tray_wanted.emit(); });
    close_button.pressed.connect(this, &ReactionWheel::close);
    _edit.toggled.connect(this, &ReactionWheel::_set_editing);
}

void ReactionWheel::ready()
{
    service<ReactionDeck>().deck_changed.connect(this, [this] {
        // A closed wheel can skip this, because open rebuilds the cells anyway.
        if (is_open())
            _rebuild();
    });
    shown_changed.connect(this, [this] {
        if (!is_shown())
            _end();
    });
    _picker.hint_changed.connect(this, &ReactionWheel::show_hint);
    _picker.shown_changed.connect(this, &ReactionWheel::_make_room);
    // _on_input takes a press outside by returning true, so it must run before the board gets the
    // event.
    constexpr int BEFORE_BOARD = input_order::DRAG + 10;
    tree().input().listen(
        *this, Input::FIRST, [this](const InputEvent& event) { return is_shown() && _on_input(event); }, BEFORE_BOARD);
}

// The anchor and the bounds must be stored first, since the layout reads them. _set_editing is
// called directly so that the picker is closed and the default hint set even if the edit button
// was already off.
void ReactionWheel::open(const Rect& anchor, const Rect& bounds)
{
    _anchor = anchor;
    _bounds = bounds;
    _edit.set_on(false);
    show();
    _set_editing(false);
    _rebuild();
}

// A new text can change the height of the card, and the grid lies below it, so everything is
// placed again.
void ReactionWheel::show_hint(const std::string& text)
{
    _hint.set_text(text);
    _lay_out();
}

/// Called whenever the wheel is hidden, for whatever reason.
void ReactionWheel::_end()
{
    _is_dragging = false;
    _hover(-1);
    _picker.hide();
    // Listeners get an empty key if a throw was armed, so that they can stop showing its aim.
    _arm("", {});
}

/// Closes the wheel after a press outside, which has no other effect. The button handles its own presses.
bool ReactionWheel::_on_input(const InputEvent& event)
{
    const Vec2 point = event.position;
    // _cell_at reaches a little beyond the edges of a cell, so a near miss doesn't close the
    // wheel. During a drag, end_drag decides when to close.
    if (!event.is_tap_down() || _is_dragging || _anchor.contains(point) || _cell_at(point) >= 0
        || (_card.is_visible() && _card.covers(point)) || (_picker.is_visible() && _picker.covers(point)))
        return false;
    close();
    return true;
}

// ---------------------------------------------------------------------------------------------------------------------
// Layout

void ReactionWheel::_rebuild()
{
    // The list is emptied before the old cells are freed, so that no index leads to a cell that is
    // going away.
    for (ReactionCell* cell : std::exchange(_cells, {}))
        cell->queue_free();
    _hovered = -1;
    _slots = service<ReactionManager>().get_slots();
    for (const ReactionSlot& slot : _slots) {
        auto& cell = add<ReactionCell>(slot, CELL_SIZE, slot.is_available);
        // The count before the cell is added is its index, which is also the index of its slot.
        cell.pressed.connect(this, [this, index = int(_cells.size())] { _press(index); });
        _cells.push_back(&cell);
    }
    // The new cells were added after the picker, so it is moved behind them in the order of
    // children to be drawn on top.
    _picker.move_to(*this);
    _lay_out();
}

/// Returns the y coordinate of the fan's centre, as close to the button as it fits.
float ReactionWheel::_fan_center() const
{
    const float half = _fan_height() / 2;
    // With half = 150, bounds from 0 to 400 and a button at 380, the centre is 250. uses_fan then
    // accepts the distance of 130 only if it is at most half the radius.
    return _between(_anchor.center().y, _bounds.position.y + half, _bounds.end().y - half);
}

/// Returns false if the fan doesn't fit, or would be too far from the finger.
bool ReactionWheel::uses_fan() const
{
    return _bounds.size.y >= _fan_height() && std::abs(_fan_center() - _anchor.center().y) <= FAN_RADIUS / 2;
}

// Chooses the form anew each time, then places the picker beside the finished wheel. Without cells
// it does nothing, as on the first opening, when the hint is set before _rebuild.
void ReactionWheel::_lay_out()
{
    if (_cells.empty())
        return;
    const bool is_fan = uses_fan();
    _head.set_direction(is_fan ? Box::COLUMN : Box::ROW);
    // The grid may have hidden the legend in an earlier layout, and its height has to count when
    // the card is measured.
    _legend.show();
    is_fan ? _lay_out_fan() : _lay_out_grid();
    Rect whole = _card.rect();
    for (const ReactionCell* cell : _cells)
        whole = whole.merged(cell->rect());
    _picker.stand_beside(whole, _anchor, _bounds);
    // This compares the final rectangles, so it has to come last.
    _make_room();
}

void ReactionWheel::_lay_out_fan()
{
    constexpr float BESIDE = 12;
    const Vec2 center{_anchor.center().x, _fan_center()};
    for (std::size_t i = 0; i < _cells.size(); i++) {
        // Five cells get the shares 0, 0.25, 0.5, 0.75 and 1, which makes angles of -80, -40, 0,
        // 40 and 80 degrees. As y grows downwards, the first cell is at the top. The check avoids
        // a division by zero for a single cell.
        const float share = _cells.size() > 1 ? float(i) / float(_cells.size() - 1) : 0;
        const float angle = FAN_HALF_ANGLE * (2 * share - 1);
        const Vec2 corner = center + FAN_RADIUS * Vec2(std::cos(angle), std::sin(angle)) - CELL_SIZE / 2;
        _cells[i]->place(anchors::TOP_LEFT, {corner.x, corner.y, corner.x + CELL_SIZE, corner.y + CELL_SIZE});
    }
    const Vec2 card = center + Vec2(FAN_RADIUS + CELL_SIZE / 2 + BESIDE, 0);
    // The card is placed with no height and grows both ways, so it stays centred on the middle of
    // the fan.
    _card.set_grow(Grow::END, Grow::BOTH);
    _card.place(anchors::TOP_LEFT, {card.x, card.y, card.x + CARD_WIDTH, card.y});
}

void ReactionWheel::_lay_out_grid()
{
    constexpr float BESIDE = 12;
    // Rounds up: with 4 columns, 8 cells take 2 rows and 9 take 3.
    const int rows = (int(_cells.size()) + GRID_COLUMNS - 1) / GRID_COLUMNS;
    const float step = CELL_SIZE + GAP;
    const float width = GRID_COLUMNS * step - GAP;
    // The legend is given up first when space is short. The card is measured again below because
    // it may have become lower.
    if (_card.height_for(width) + float(rows) * step > _bounds.size.y)
        _legend.hide();
    const float card = _card.height_for(width);
    // Each row counts with one gap, which is the one above it, so the space between the card and
    // the first row is included.
    const float height = card + float(rows) * step;
    // Place the grid next to the button. In portrait, the button is in a row with others, so the grid is below them.
    const bool is_upright = interface().size().y > interface().size().x;
    const float beside = _between(is_upright ? _anchor.end().y + GAP : _anchor.center().y - height / 2,
        _bounds.position.y + MARGIN, _bounds.end().y - MARGIN - height);
    // When the space below the button is too small, _between returns its least value, which could
    // push the grid off the screen. This moves it up until its end is a margin above the bottom.
    const float top = std::min(beside, interface().size().y - MARGIN - height);
    const float left = is_upright ? MARGIN : _anchor.end().x + BESIDE;
    _card.set_grow(Grow::END, Grow::END);
    _card.place(anchors::TOP_LEFT, {left, top, left + width, top + card});
    for (int i = 0; i < int(_cells.size()); i++) {
        const Vec2 corner{left + step * float(i % GRID_COLUMNS), top + card + GAP + step * float(i / GRID_COLUMNS)};
        _cells[std::size_t(i)]->place(
            anchors::TOP_LEFT, {corner.x, corner.y, corner.x + CELL_SIZE, corner.y + CELL_SIZE});
    }
}

/// Hides what the picker would cover.
void ReactionWheel::_make_room()
{
    // With the picker closed the rectangle is empty, so all parts count as free and are shown
    // again.
    const Rect covered = _picker.is_visible() ? _picker.rect() : Rect();
    const auto is_free = [&](const Control& part) { return part.rect().intersection(covered).is_empty(); };
    _card.set_visible(is_free(_card));
    for (std::size_t i = 0; i < _cells.size(); i++) {
        _cells[i]->set_visible(is_free(*_cells[i]));
        // The slot being replaced takes precedence over the hovered one.
        _cells[i]->set_marked(_picker.is_visible() && _picker.slot() == int(i) ? ReactionCell::CHANGING
                : _hovered == int(i)                                           ? ReactionCell::NEAR
                                                                               : ReactionCell::NONE);
    }
}

// Returns the nearest visible cell whose centre is at most half a cell plus 8 from the point, or
// -1. Cells hidden under the picker can't be hit.
int ReactionWheel::_cell_at(Vec2 point) const
{
    constexpr float FINGER = CELL_SIZE / 2 + 8;
    int nearest = -1;
    float least = FINGER;
    for (int i = 0; i < int(_cells.size()); i++) {
        const ReactionCell& cell = *_cells[std::size_t(i)];
        const float distance = glm::distance(cell.rect().center(), point);
        if (!cell.is_visible() || distance > least)
            continue;
        nearest = i;
        // Lowering the limit makes each later cell compete with the best one so far.
        least = distance;
    }
    return nearest;
}

void ReactionWheel::_hover(int cell)
{
    constexpr float LARGER = 1.15f;
    // Movements within the same cell end here, which saves a new layout for each of them. The
    // index must be stored before show_hint, because _make_room sets the marks from it.
    if (std::exchange(_hovered, cell) == cell)
        return;
    for (int i = 0; i < int(_cells.size()); i++) {
        _cells[std::size_t(i)]->set_scale(i == cell ? LARGER : 1);
        _cells[std::size_t(i)]->set_marked(i == cell ? ReactionCell::NEAR : ReactionCell::NONE);
    }
    // Leaving the cells keeps the last hint, unless update_drag replaces it.
    if (cell >= 0) {
        const ReactionSlot& slot = _slots[std::size_t(cell)];
        show_hint(filled("%s\n%s", tr(slot.label), tr(slot.kind_name())));
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Choosing

void ReactionWheel::_set_editing(bool editing)
{
    _picker.hide();
    show_hint(editing ? tr("Choisis une case à remplacer") : tr("Réactions"));
}

void ReactionWheel::_press(int cell)
{
    const ReactionSlot& slot = _slots[std::size_t(cell)];
    // During a drag the choice is made in end_drag, so a press must not send the reaction a second
    // time.
    if (_is_dragging)
        return;
    // Editing is checked first, so a slot can be replaced even if its reaction is unavailable.
    if (_edit.is_on()) {
        _picker.open(slot);
        // The picker may already be open for another slot, and then its visibility doesn't change,
        // so the marks are updated here.
        _make_room();
    } else if (slot.is_available)
        reaction_chosen.emit(slot.key());
    else
        show_hint(tr("Indisponible pour le moment"));
}

void ReactionWheel::begin_drag(const Rect& anchor, const Rect& bounds)
{
    open(anchor, bounds);
    _is_dragging = true;
    // This follows open, which sets the default hint.
    show_hint(tr("Glisse jusqu'à une réaction, puis relâche"));
}

void ReactionWheel::update_drag(Vec2 point)
{
    if (!_is_dragging)
        return;
    _aim = point;
    const int cell = _cell_at(point);
    _hover(cell);
    // An available throw is armed as soon as the finger reaches its cell, and stays armed when the
    // finger leaves or crosses other cells. Another available throw on the way replaces it.
    if (cell >= 0 && _slots[std::size_t(cell)].needs_target() && _slots[std::size_t(cell)].is_available)
        _arm(_slots[std::size_t(cell)].key(), _cells[std::size_t(cell)]->rect().center());
    if (cell < 0 && !_armed.empty())
        show_hint(tr("Glisse jusqu'à un adversaire, puis relâche"));
    queue_redraw();
}

// A release on an available cell chooses it, even if a throw is armed. One outside the cells
// releases the armed throw at that point, and one on an unavailable cell only closes the wheel.
void ReactionWheel::end_drag(Vec2 point)
{
    if (!_is_dragging)
        return;
    const int cell = _cell_at(point);
    // The throw, the cell and the key are read before close, because _end clears the armed throw.
    const std::string thrown = _armed;
    const std::string key = cell >= 0 && _slots[std::size_t(cell)].is_available ? _slots[std::size_t(cell)].key() : "";
    close();
    if (!key.empty())
        reaction_chosen.emit(key);
    else if (cell < 0 && !thrown.empty())
        throw_released.emit(thrown, point);
}

// Arms a throw, or disarms it with an empty key. The origin is updated each time, but listeners
// are told only when the key changes.
void ReactionWheel::_arm(const std::string& key, Vec2 origin)
{
    _origin = origin;
    if (std::exchange(_armed, key) != key)
        throw_aim_changed.emit(key);
    queue_redraw();
}

/// Draws a line from the throw to the finger.
void ReactionWheel::draw_over(Canvas& canvas)
{
    constexpr float LEAST = 24;
    // Close to the cell's centre the line would be too short to show a direction, so nothing is
    // drawn within 24 of it.
    if (_armed.empty() || glm::distance(_origin, _aim) < LEAST)
        return;
    const Color color = ReactionLook::color_of(Reaction::THROW);
    canvas.dashed_line(_origin, _aim, 3, 8, color);
    canvas.ring(_aim, 14, 3, color);
    canvas.disc(_aim, 4, color);
}
