/*
 * Builds a step's header, its explanation on a tray, and an empty column that callers fill through
 * `body`. The constructor creates the widgets with empty texts and then passes its arguments
 * through the public setters, so first and later values take the same path.
 */
#include "game/interface/widgets/kit/setup_section.h"
#include "engine/ui/control_tween.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/tokens.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/motion.h"

static constexpr float BADGE = 28;

static PanelBox& _add_badge(Row& header)
{
    auto& badge = add_part<PanelBox>(header, "StepBadge");
    badge.set_minimum_size(Vec2(BADGE));
    badge.set_vertical(Align::CENTER);
    // The radius is far more than half of the badge's 28, which turns the square into a disc.
    badge.override_theme("panel", StyleBox::flat(Tokens::color("accent_primary"), 999));
    return badge;
}

static Column& _add_texts(Node& header)
{
    auto& column = header.add<Column>(0);
    column.set_horizontal(Align::FILL, 1);
    return column;
}

// `_badge` creates the header row, and `_title` then finds that row as the badge's parent. The
// badge must therefore stay declared before the title.
SetupSection::SetupSection(int step, std::string title, std::string subtitle)
    : Column(10),
      _badge(_add_badge(add_part<Row>(*this, "Header", 10))),
      _step(_badge.add<Label>("", "TitleS")),
      _title(add_part<Label>(_add_texts(*_badge.parent()), "Title", "", "TitleM")),
      _explanation(add<Tray>(0.f)),
      _subtitle(add_part<Label>(_explanation.add<Margin>(Sides::both(14, 10)), "Subtitle", "", "BodyS")),
      _body(add_part<Column>(*this, "Body", 8))
{
    _step.set_text_align(HorizontalAlign::CENTER);
    _step.override_theme("text_size", 15.f);
    _step.override_theme("text", Tokens::color("text_on_accent"));
    _title.set_wrap(true);
    _subtitle.set_wrap(true);
    set_step(step);
    set_title(std::move(title));
    set_subtitle(std::move(subtitle));
}

void SetupSection::set_step(int step)
{
    _step.set_text(fmt::format("{}", step));
}

void SetupSection::set_title(std::string title)
{
    _title.set_text(std::move(title));
}

void SetupSection::set_subtitle(std::string subtitle)
{
    // Hides the whole tray, since an empty label would leave its margins and background on the
    // screen. The test has to come before the text is moved away.
    _explanation.set_visible(!subtitle.empty());
    _subtitle.set_text(std::move(subtitle));
}

void SetupSection::pulse()
{
    // Grows for 0.14 s and shrinks for 0.28 s, 0.42 s in all. The second curve dips slightly below
    // the normal size before it settles at 1.
    if (is_in_tree() && !Motion::reduced())
        tween(_badge).scale(1.35f).over(0.14).curve(QUAD_OUT).then().scale(1).over(0.28).curve(BACK_OUT);
}
