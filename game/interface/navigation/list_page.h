#pragma once
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/empty_state.h"
#include "game/interface/widgets/kit/loading_state.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/part.h"

class ScrollView;

/// A screen with a single list. Shows a placeholder while the list is loading, and a message if it is empty.
class ListPage : public Control {
protected:
    explicit ListPage(std::string title);
    void show_loading() { _show(_loading); }
    void show_list() { _show(list); }
    void show_empty(EmptyWords words);
    void show_empty(std::string glyph, std::string title, std::string message, std::string action = "")
    {
        show_empty({std::move(glyph), std::move(title), std::move(message), std::move(action)});
    }

private:
    void _show(const Control& part);

    Row& _halves = add<Row>(0);

protected:
    /// Shown beside the list, in landscape.
    Center& stage = _halves.add<Center>();

private:
    Column& _page = _halves.add<Column>(0);
    ScrollView& _scroll;
    Column& _column;
    LoadingState& _loading = add_part<LoadingState>(_column, "Loading");

protected:
    Column& list = add_part<Column>(_column, "List", 20.f);
    EmptyState& empty = add_part<EmptyState>(*this, "Empty");
    /// For buttons below the list, which stay within reach of the thumb.
    Margin& deck = _page.add<Margin>(Sides{16, 8, 16, 16});
    TopBar& bar;
};
