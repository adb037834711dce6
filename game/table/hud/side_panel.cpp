/*
 * Builds a hidden panel with a head row, holding the title and a close button, above a scroll view
 * that takes the remaining height.
 */
#include "game/table/hud/side_panel.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/kit/icon_button.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/hud/view_inset_keeper.h"

static Row& _add_head(Column& column, std::string title)
{
    auto& head = column.add<Row>();
    auto& label = head.add<Label>(std::move(title), "TitleS");
    // The title takes the spare width, which pushes the button added after it to the end of the
    // row.
    label.set_horizontal(Align::FILL, 1);
    label.set_vertical(Align::CENTER);
    return head;
}

// The members are initialized in the order of their declarations, so the head enters the column
// before the scroll view and stands above it.
SidePanel::SidePanel(std::string title)
    : PanelBox("Surface2"),
      _column(add<Margin>(Sides{14, 4, 4, 12}).add<Column>(4)),
      _close(add_part<IconButton>(_add_head(_column, std::move(title)), "CloseButton", "close")),
      _scroll(_column.add<ScrollView>())
{
    _scroll.set_vertical(Align::FILL, 1);
    _scroll.set_bar(true, true);
    _close.pressed.connect(this, &SidePanel::close);
    join_group(NavStack::SHEET_GROUP);
    join_group(ViewInsetKeeper::SIDE_GROUP);
    hide();
}
