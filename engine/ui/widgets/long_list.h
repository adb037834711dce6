#pragma once
#include "engine/ui/container.h"
#include <map>

class ScrollView;

/// Rows one under another, of which only those near the view exist: for all that may be longer than a screen. It opens
/// and scrolls as fast with 100,000 rows as with ten.
///
/// It stands where a Column would, somewhere in a ScrollView, alone or among other things:
///
///     LongList& _list = _column.add<LongList>([this](int row) { return std::make_unique<FriendRow>(_friends[row]); });
///     …
///     _list.reset(int(_friends.size()));
///
/// Rows are made when they come near and freed when they are far, so what must last stands in the data and not in them.
/// Only one with the keyboard's focus lives on out of sight. They may have any height and change it.
///
/// What the player sees stays where it is while rows come, go and grow elsewhere and when the phone is turned. For a
/// chat, the ScrollView is also told to follow its end.
class LongList : public Container {
public:
    using MakeRow = std::function<std::unique_ptr<Control>(int row)>;
    explicit LongList(MakeRow make_row, float gap = 8);

    // What has happened to the data, told right after it. Like all that follows, it is seen within the frame.
    /// Other data altogether.
    void reset(int count);
    /// New rows in front of `row`. Before the first one, they are seen if the list's beginning is, except in a chat.
    void insert(int row, int count = 1);
    void remove(int row, int count = 1);
    /// These rows show something else now and are made anew.
    void change(int row, int count = 1);
    int count() const { return int(_lengths.size()); }

    /// The control of a row while it is near the view, else nothing.
    Control* row(int row) const;
    /// The row that a control stands in now, or −1. Handlers ask for it, since rows get other numbers.
    int row_of(const Control& control) const;

    struct Spot {
        int row = 0;
        float y = 0; ///< how far its upper edge stands below that of the view
    };
    /// The first row in sight; `jump` comes back to it.
    Spot spot() const;
    /// Scrolls there, as far as the view can. Row `count()` is the end.
    void jump(Spot spot);
    bool is_in_sight(int row) const;

protected:
    void arrange() override;
    float content_height(float) const override { return float(std::max(0.0, _total - _gap)); }

private:
    void _arranged() override;
    void _settle();
    void _turn(const ScrollView& view);
    void _scroll_to(ScrollView& view, Spot spot);
    void _measure_rows();
    void _guess_lengths();
    int _missing_row(const ScrollView& view) const;
    void _make(int row);
    void _free_far_rows(const ScrollView& view);

    double _above_view(const ScrollView& view) const;
    void _anchor_to(int row);
    void _anchor_in_sight(const ScrollView& view);
    void _grow_above(double by);
    void _go_along(double by);
    template <class Visit> void _each_row(Visit visit) const;
    template <class Number> void _renumber(Number number_of);

    MakeRow _make_row;
    float _gap;
    std::map<int, Weak<Control>> _rows; ///< those that exist
    /// From each row's upper edge to that of the next one: as it was last seen, else a guess.
    std::vector<float> _lengths;
    double _total = 0; ///< of all lengths
    int _anchor = 0; ///< the first row in sight: nothing that happens above may move it
    double _above = 0; ///< the lengths of all rows before it
    float _anchor_y = 0; ///< where it stood in the view when last seen
    std::optional<Spot> _wanted; ///< where the view shall go with the next layout
    float _width = 0; ///< for which the lengths hold
    bool _has_guessed = false;
    int _changes = 0;
};
