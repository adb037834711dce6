/*
 * Measures the two steps that bring a long page up to date: laying it out and recording its
 * drawing. BenchPage builds the page, then steps and records it once, so that the timed runs start
 * from a finished page and repeat only the work in question.
 */
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/interface.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "tools/bench/bench.h"

namespace {

/// A page that scrolls, with a typical long list: 143 rows of seven controls each.
struct BenchPage {
    // Has to stay the first member, because the two references below are set from it.
    Tree tree;
    Interface& interface = tree.start_service<Interface>();
    ScrollView& page = tree.root().add<ScrollView>();

    BenchPage()
    {
        page.place(anchors::FULL);
        auto& column = page.add<Column>();
        // Each row has a panel, a row, a column, two labels and two buttons: 143 × 7 = 1,001
        // controls.
        for (int i = 0; i < 143; i++) {
            auto& row = column.add<PanelBox>().add<Row>();
            row.add<Label>(std::to_string(i));
            auto& texts = row.add<Column>(2);
            texts.set_horizontal(Align::FILL, 1);
            texts.add<Label>("Éloïse a rejoint la partie");
            row.add<Button>("Inviter");
            row.add<Button>("…");
        }
        tree.step(0);
        interface.record();
    }
};

}

MEASURE(layout_1000_ms, "laying out a page of 1,000 controls after its width has changed")
{
    BenchPage bench;
    float width = 1000;
    return nanoseconds_of([&] {
        // Each run has to bring a new width, so it changes between 1,100 and 1,000.
        width = width == 1000 ? 1100 : 1000;
        bench.interface.set_size({width, 720});
        bench.interface.lay_out();
    }) / 1e6;
}

MEASURE(record_1000_ms, "redrawing all controls of a page of 1,000, without the work of the GPU")
{
    BenchPage bench;
    // Gathered once, outside the timed part. The pointers stay valid because no control is added
    // or removed.
    const auto controls = bench.page.all<Control>();
    return nanoseconds_of([&] {
        for (Control* control : controls)
            control->queue_redraw();
        bench.interface.record();
    }) / 1e6;
}
