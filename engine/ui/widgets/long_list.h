#pragma once
#include "engine/ui/container.h"
#include <map>

class ScrollView;

/// A list that only creates the rows near the visible part. Use it for everything that may be longer than a screen: it
/// opens and scrolls as fast with 100,000 rows as with ten.
///
/// It is placed like a Column, anywhere in a ScrollView, alone or among other controls:
///
///     LongList& _list = _column.add<LongList>([this](int row) { return std::make_unique<FriendRow>(_friends[row]); });
///     …
///     _list.reset(int(_friends.size()));
///
/// Rows are created when they come near and freed when they are far away, so keep their state in the data, not in the
/// row. Only a row with the keyboard focus is kept out of sight. Rows may have any height and may change it.
///
/// What the player sees stays in place when rows are added, removed or resized elsewhere and when the phone is turned.
/// For a chat, also call `set_follows_end` on the ScrollView.
class LongList : public Container {
public:
    using MakeRow = std::function<std::unique_ptr<Control>(int row)>;
    explicit LongList(MakeRow make_row, float gap = 8);

    // Call these right after the data has changed. The result is visible within the same frame, as for all functions
    // below.
    /// All data has been replaced.
    void reset(int count);
    /// Rows have been added before `row`. New rows at the top are visible if the top was, except in a chat.
    void insert(int row, int count = 1);
    void remove(int row, int count = 1);
    /// The content of these rows has changed, so they are created again.
    void change(int row, int count = 1);
    int count() const { return int(_lengths.size()); }

    /// Returns the row's control while it is near the visible part, else null.
    Control* row(int row) const;
    /// Returns the current row of a control, or −1. Handlers should ask for it each time, since rows are renumbered.
    int row_of(const Control& control) const;

    struct Spot {
        int row = 0;
        float y = 0; ///< the distance of its upper edge from that of the view
    };
    /// The first visible row and its position. Pass it to `jump` to return there.
    Spot spot() const;
    /// Scrolls to `spot`, as far as the view can. Row `count()` is the end of the list.
    void jump(Spot spot);
    bool is_in_sight(int row) const;

protected:
    void arrange() override;
    float content_height(float) const override { return float(std::max(0.0, _total - _gap)); }

private:
    void _arranged() override;
    void _update_rows();
    void _width_changed(const ScrollView& view);
    void _scroll_to(ScrollView& view, Spot spot);
    void _measure_rows();
    void _guess_lengths();
    int _missing_row(const ScrollView& view) const;
    void _make(int row);
    void _free_far_rows(const ScrollView& view);

    double _height_above_view(const ScrollView& view) const;
    void _anchor_to(int row);
    void _anchor_in_sight(const ScrollView& view);
    void _grow_above(double by);
    void _move_view(double by);
    template <class Visit> void _each_row(Visit visit) const;
    template <class Number> void _renumber(Number number_of);

    MakeRow _make_row;
    float _gap;
    std::map<int, Weak<Control>> _rows; ///< the rows that exist
    /// The distance from each row's upper edge to that of the next row: as last measured, else a guess.
    std::vector<float> _lengths;
    double _total = 0; ///< the sum of all lengths
    int _anchor = 0; ///< the first visible row; changes above it must not move it
    double _length_above = 0; ///< the sum of the lengths before the anchor
    float _anchor_y = 0; ///< the anchor's last position in the view
    std::optional<Spot> _jump_target; ///< where to scroll with the next layout
    float _width = 0; ///< the width for which the lengths are valid
    bool _has_guessed = false;
    int _changes = 0;
};
