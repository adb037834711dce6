/*
 * Lays out a top bar and a row with the stage beside the page, whose scroll view holds the list,
 * with the deck below it. Derived screens fill these parts and switch between loading, list and
 * message through `_show`.
 */
#include "game/interface/navigation/list_page.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/display/responsive.h"
#include "game/interface/widgets/motion/button_juice.h"

ListPage::ListPage(std::string title)
    : _scroll(add_part<ScrollView>(_page, "ListScroll")),
      _column(add_part<Margin>(_scroll, "Content").add<Narrow>(880.f).add<Column>(0)),
      bar(add_part<TopBar>(*this, "TopBar", std::move(title)))
{
    auto& background = add<Panel>("Surface0");
    background.place(anchors::FULL);
    // The members were added before this body runs, so the background has to move behind them.
    move_child(background, 0);
    place(anchors::FULL);
    _halves.place(anchors::FULL);
    _page.set_horizontal(Align::FILL, 1);
    stage.set_horizontal(Align::FILL, 0.8f);
    stage.hide();
    _scroll.set_vertical(Align::FILL, 1);
    empty.place(anchors::FULL);
    deck.hide();
    ScreenFrame::apply(find<Margin>("Content"), &bar);
    // Lights in the list shine as far as the screen's edges, also beside a camera.
    Responsive::bind(this, [this] {
        const Sides insets = Responsive::safe_insets();
        _scroll.set_clip(true, {insets.left, 0, insets.right, 0});
    });
    ButtonJuice::attach(*this);
}

void ListPage::show_empty(EmptyWords words)
{
    empty.say(std::move(words));
    _show(empty);
}

// Compares addresses, so showing one of the three parts hides the other two.
void ListPage::_show(const Control& part)
{
    _loading.set_visible(&part == &_loading);
    list.set_visible(&part == &list);
    empty.set_visible(&part == &empty);
}
