#include "engine/ui/widgets/long_list.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/scroll_view.h"
#include <numeric>

/// Rows are created at this distance from the view, so that their photos have been loaded when they become visible.
static constexpr double NEAR = 400;
/// Rows are only freed beyond this distance, so that scrolling to and fro doesn't create them again.
static constexpr double FAR = 800;
static constexpr float FIRST_GUESS = 60;
/// The greatest height of the list. Beyond it, positions would be too imprecise for smooth scrolling, so the heights of
/// unseen rows are guessed lower.
static constexpr double HIGHEST = 1e6;

LongList::LongList(MakeRow make_row, float gap) : _make_row(std::move(make_row)), _gap(gap)
{
    entered.connect(this, [this] {
        if (auto* view = above<ScrollView>()) {
            view->scrolled.connect(this, &LongList::_update_rows);
            view->range_changed.connect(this, &LongList::_update_rows);
        }
    });
    shown_changed.connect(this, [this] {
        _anchor_y = 0; // the view may have scrolled meanwhile
        content_changed();
    });
}

// Changes of the data -------------------------------------------------------------------------------------------------

void LongList::reset(int count)
{
    _lengths.assign(std::size_t(std::max(count, 0)), FIRST_GUESS);
    _total = double(FIRST_GUESS) * this->count();
    _anchor = 0;
    _length_above = 0;
    _has_guessed = false;
    _renumber([](int) { return -1; });
}

void LongList::insert(int row, int count)
{
    row = std::clamp(row, 0, this->count());
    count = std::max(count, 0);
    const float guess = _lengths.empty() ? FIRST_GUESS : std::round(float(_total / this->count()));
    _lengths.insert(_lengths.begin() + row, std::size_t(count), guess);
    _total += double(guess) * count;
    const auto* view = above<ScrollView>();
    if (row < _anchor || (row == _anchor && view && (view->follows_end() || _height_above_view(*view) > 0))) {
        _anchor += count;
        _grow_above(double(guess) * count);
    }
    _renumber([=](int old) { return old < row ? old : old + count; });
}

void LongList::remove(int row, int count)
{
    row = std::clamp(row, 0, this->count());
    count = std::clamp(count, 0, this->count() - row);
    // If the anchor is removed, the next row takes its place, but begins no higher than the view.
    if (_anchor >= row && _anchor < row + count)
        _move_view(std::min(spot().y, 0.f));
    const auto first = _lengths.begin() + row;
    const auto end = first + count;
    const int gone_above = std::clamp(_anchor - row, 0, count);
    _anchor -= gone_above;
    _grow_above(-std::accumulate(first, first + gone_above, 0.0));
    _total -= std::accumulate(first, end, 0.0);
    _lengths.erase(first, end);
    _renumber([=](int old) { return old < row ? old : old < row + count ? -1 : old - count; });
}

void LongList::change(int row, int count)
{
    _renumber([=](int old) { return old < row || old >= row + count ? old : -1; });
}

/// Renumbers the existing rows and frees those for which `number_of` returns −1.
template <class Number> void LongList::_renumber(Number number_of)
{
    std::vector<Weak<Control>> leaving;
    for (auto& [old, control] : std::exchange(_rows, {})) {
        const int row = number_of(old);
        if (row < 0)
            leaving.push_back(control);
        else
            _rows[row] = control;
    }
    _changes++;
    content_changed();
    // Has to run before the layout, which would limit the offset to a range that is only guessed.
    if (is_in_tree())
        tree().defer_once(*this, "rows", [this] { _update_rows(); });
    // Comes last, since freeing rows runs game code, which may use the list.
    for (const auto& control : leaving)
        if (control)
            control->queue_free();
}

// Rows ----------------------------------------------------------------------------------------------------------------

Control* LongList::row(int row) const
{
    const auto found = _rows.find(row);
    return found == _rows.end() ? nullptr : found->second.get();
}

int LongList::row_of(const Control& control) const
{
    for (const auto& [row, other] : _rows)
        if (other && (other == &control || other->is_ancestor_of(control)))
            return row;
    return -1;
}

/// Calls `visit` with each existing row, its control and the position of its upper edge.
template <class Visit> void LongList::_each_row(Visit visit) const
{
    int at = _anchor;
    double y = _length_above;
    for (const auto& [row, control] : _rows) {
        while (at > row)
            y -= _lengths[std::size_t(--at)];
        while (at < row)
            y += _lengths[std::size_t(at++)];
        if (control && control->parent() == this)
            visit(row, *control, y);
    }
}

void LongList::arrange()
{
    _each_row([this](int, Control& control, double y) { put(control, {{0, y}, {size().x, 0}}); });
    report_arranged();
}

void LongList::_arranged()
{
    _update_rows();
    Container::_arranged();
}

// The view ------------------------------------------------------------------------------------------------------------

/// The height of the part of the list above the view. Negative if the list begins below the view's upper edge.
double LongList::_height_above_view(const ScrollView& view) const
{
    return view.offset().y - view.place_in_content(*this).y;
}

LongList::Spot LongList::spot() const
{
    const auto* view = above<ScrollView>();
    return {_anchor, view ? float(_length_above - _height_above_view(*view)) : 0};
}

bool LongList::is_in_sight(int row) const
{
    const auto* view = above<ScrollView>();
    if (!view || row < _anchor || row >= count())
        return false;
    const double end = _height_above_view(*view) + view->page().y;
    double y = _length_above;
    for (int at = _anchor; at < row && y < end; at++)
        y += _lengths[std::size_t(at)];
    return y < end;
}

void LongList::jump(Spot spot)
{
    _jump_target = spot;
    content_changed();
}

/// Creates the rows that have come near. That runs game code, which may change the list, so each step starts from the
/// current state.
void LongList::_update_rows()
{
    auto* view = above<ScrollView>();
    if (!view || !is_shown() || size().x <= 0 || view->page().y <= 0)
        return;
    if (std::exchange(_width, size().x) != size().x)
        _width_changed(*view);
    if (_jump_target)
        _scroll_to(*view, *std::exchange(_jump_target, {}));
    for (int missing = 0; missing >= 0;) {
        if (!is_in_tree())
            return; // the page has closed
        _measure_rows();
        _anchor_in_sight(*view);
        missing = _missing_row(*view);
        if (missing >= 0)
            _make(missing);
    }
    if (!_rows.empty() && !std::exchange(_has_guessed, true))
        _guess_lengths();
    while (_anchor > 0 && _length_above - _gap > _height_above_view(*view))
        _anchor_to(_anchor - 1);
    _anchor_y = spot().y;
    _free_far_rows(*view);
}

/// A new width changes the heights of the rows. The row at the view's upper edge stays scrolled by the same share of
/// its height.
void LongList::_width_changed(const ScrollView& view)
{
    _has_guessed = false;
    if (_jump_target || _anchor_y >= 0 || _anchor == count() || (view.follows_end() && view.is_at_end()))
        return;
    const auto height = [this] { return std::max(1.f, _lengths[std::size_t(_anchor)] - _gap); };
    const float before = height();
    _measure_rows();
    _jump_target = Spot{_anchor, _anchor_y * height() / before};
}

void LongList::_scroll_to(ScrollView& view, Spot spot)
{
    _anchor_to(std::clamp(spot.row, 0, count()));
    content_changed(); // the range may have changed: the next layout limits the offset to it
    view.set_offset(view.offset() + Vec2(0, _length_above - spot.y - _height_above_view(view)));
}

void LongList::_anchor_to(int row)
{
    while (_anchor > row)
        _length_above -= _lengths[std::size_t(--_anchor)];
    while (_anchor < row)
        _length_above += _lengths[std::size_t(_anchor++)];
}

/// A row stays the anchor as long as it is visible, and so does the end of the list.
void LongList::_anchor_in_sight(const ScrollView& view)
{
    const double top = _height_above_view(view);
    while (_anchor > 0 && _length_above - _gap > top + view.page().y + 1)
        _anchor_to(_anchor - 1);
    while (_anchor < count() && _length_above + _lengths[std::size_t(_anchor)] - _gap <= top)
        _anchor_to(_anchor + 1);
}

/// Returns a row near the view that doesn't exist yet, or −1.
int LongList::_missing_row(const ScrollView& view) const
{
    const double from = _height_above_view(view) - NEAR;
    const double to = _height_above_view(view) + view.page().y + NEAR;
    double y = _length_above;
    for (int row = _anchor; row < count() && y < to; y += _lengths[std::size_t(row++)])
        if (!_rows.contains(row))
            return row;
    y = _length_above;
    for (int row = _anchor - 1; row >= 0 && y > from; y -= _lengths[std::size_t(row--)])
        if (!_rows.contains(row))
            return row;
    return -1;
}

void LongList::_make(int row)
{
    const int changes = _changes;
    auto control = _make_row(row);
    if (changes != _changes || _rows.contains(row))
        return; // the list has changed meanwhile
    const auto next = _rows.upper_bound(row);
    const int index = next == _rows.end() || !next->second ? -1 : next->second->index();
    _rows[row] = control.get();
    add_child(std::move(control), index);
}

void LongList::_measure_rows()
{
    std::erase_if(_rows, [this](const auto& row) { return !row.second || row.second->parent() != this; });
    for (const auto& [row, control] : _rows) {
        const float length = height_in(*control, _width) + _gap;
        const float grown = length - std::exchange(_lengths[std::size_t(row)], length);
        if (grown == 0)
            continue;
        _total += grown;
        content_changed();
        if (row < _anchor)
            _grow_above(grown);
    }
}

void LongList::_grow_above(double by)
{
    _length_above += by;
    _move_view(by);
}

void LongList::_move_view(double by)
{
    if (auto* view = above<ScrollView>(); view && is_shown())
        view->follow_growth(float(by));
}

/// Guesses that all rows that don't exist are as high as the average of those that do.
void LongList::_guess_lengths()
{
    double sum = 0;
    for (const auto& [row, control] : _rows)
        sum += _lengths[std::size_t(row)];
    const double guess = std::min(sum / double(_rows.size()), HIGHEST / count());
    std::vector<float> lengths(_lengths.size(), std::round(float(guess)));
    for (const auto& [row, control] : _rows)
        lengths[std::size_t(row)] = _lengths[std::size_t(row)];
    _lengths = std::move(lengths);
    _total = std::accumulate(_lengths.begin(), _lengths.end(), 0.0);
    _grow_above(std::accumulate(_lengths.begin(), _lengths.begin() + _anchor, 0.0) - _length_above);
    content_changed();
}

void LongList::_free_far_rows(const ScrollView& view)
{
    const double from = _height_above_view(view) - FAR;
    const double to = _height_above_view(view) + view.page().y + FAR;
    const Control* focused = interface().focused();
    std::vector<int> far;
    _each_row([&](int row, const Control& control, double y) {
        const bool has_focus = focused && (&control == focused || control.is_ancestor_of(*focused));
        if ((y > to || y + _lengths[std::size_t(row)] < from) && !has_focus)
            far.push_back(row);
    });
    if (!far.empty())
        _renumber([&](int row) { return std::ranges::find(far, row) == far.end() ? row : -1; });
}
