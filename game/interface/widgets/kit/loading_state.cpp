/*
 * Shows a ring with a fixed arc above a stack of placeholder rows that fade in and out together.
 * The number of rows follows the wanted count and the orientation, and _fit_rows() rebuilds them
 * when it changes. The pulse acts on the column that holds the rows, so rebuilt rows join it
 * without being animated one by one.
 */
#include "game/interface/widgets/kit/loading_state.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/circular_progress.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion_presets.h"

static constexpr float ROW_SEPARATION = 12, SPINNER_SIDE = 32;
static constexpr float AVATAR_SIDE = 40, TITLE_BAR_HEIGHT = 14, SUBTITLE_BAR_HEIGHT = 10;
static constexpr double SPINNER_ARC = 0.25; ///< the part of the ring that is filled
static constexpr float PULSE_MIN_ALPHA = 0.35f;

LoadingState::LoadingState()
    : Column(ROW_SEPARATION),
      _spinner_slot(add_part<Center>(*this, "SpinnerSlot")),
      _spinner(add_part<CircularProgress>(_spinner_slot, "Spinner")),
      _rows(add_part<Column>(*this, "Rows", ROW_SEPARATION))
{
    set_pointer_mode(PointerMode::IGNORE);
    _spinner.set_minimum_size(Vec2(SPINNER_SIDE));
    _spinner.ring_color = Tokens::color("accent_primary");
    _spinner.track_color = Tokens::color("text_muted");
    _spinner.ring_width = 4;
    _spinner.set_value(SPINNER_ARC);
    _fit_rows();
    // Stops the pulse while the widget is hidden and starts it again when it is shown.
    shown_changed.connect(this, &LoadingState::_pulse_while_shown);
}

void LoadingState::enter()
{
    _pulse_while_shown();
    Responsive::bind(this, &LoadingState::_fit_rows);
}

void LoadingState::set_row_count(int count)
{
    _row_count = std::clamp(count, MIN_ROWS, MAX_ROWS);
    // The count is kept even in landscape, where it has no effect until the display turns back.
    _fit_rows();
}

void LoadingState::set_show_spinner(bool show_spinner)
{
    _spinner_slot.set_visible(show_spinner);
}

static void _add_block(Container& parent, Vec2 size, float share)
{
    auto& block = parent.add<Panel>("SkeletonBlock");
    block.set_pointer_mode(PointerMode::IGNORE);
    block.set_minimum_size(size);
    block.set_vertical(Align::CENTER);
    // A share of 0 keeps the fixed width, as for the square avatar block.
    if (share > 0)
        block.set_horizontal(Align::FILL, share);
}

/// A placeholder for a picture, a title and a line below it.
static void _add_row(Column& rows)
{
    auto& row = rows.add<Row>(ROW_SEPARATION);
    _add_block(row, Vec2(AVATAR_SIDE), 0);
    auto& texts = row.add<Column>(Tokens::number("space_2"));
    texts.set_horizontal(Align::FILL, 1);
    texts.set_vertical(Align::CENTER);
    for (const auto& [height, share] : {std::pair(TITLE_BAR_HEIGHT, 0.6f), std::pair(SUBTITLE_BAR_HEIGHT, 0.4f)}) {
        auto& line = texts.add<Row>(0);
        _add_block(line, {0, height}, share);
        // An empty control takes the rest of the line. Without it, the block would be the only one
        // to claim spare width, and its share of 0.6 or 0.4 would have nothing to be measured
        // against.
        line.add<Control>().set_horizontal(Align::FILL, 1 - share);
    }
}

void LoadingState::_fit_rows()
{
    const int count = Responsive::is_landscape() ? MIN_ROWS : _row_count;
    // The number of children is the only record of what was built, so nothing else may be added to
    // this column.
    if (_rows.child_count() == count)
        return;
    _rows.free_children();
    for (int i = 0; i < count; i++)
        _add_row(_rows);
}

// Pulses even if animations are turned off, because it shows the player that something is being loaded.
void LoadingState::_pulse_while_shown()
{
    // The old pulse has to end before the opacity is reset, or it could overwrite it and compete
    // with the new one.
    _pulse.kill();
    _rows.set_opacity(1);
    if (!is_shown())
        return;
    _pulse = MotionPresets::breathe(_rows, PULSE_MIN_ALPHA);
}
