/*
 * Lists the steps of a turn as numbered panels, with a button that moves a highlight down through
 * them. The coroutine _play() highlights a step, brings it into sight and waits before the next.
 * stop() ends its run and puts the view back to rest, both when the view is hidden and when the
 * last step is done.
 */
#include "game/table/rulebook/views/turn_cycle_view.h"
#include "engine/scene/timer.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/ingredients.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/rule_facts.h"
#include "game/table/rulebook/views/bring_into_sight.h"

TurnCycleView::TurnCycleView(const std::vector<const RulebookEntry*>& steps) : Column(8)
{
    for (const RulebookEntry* step : steps)
        _add_step(*step);
    _button = &add<Button>("Voir le déroulé", "CtaSecondary");
    _button->set_horizontal(Align::START);
    // No row has the index -1, so this gives all of them their resting style.
    _highlight(-1);
}

void TurnCycleView::_add_step(const RulebookEntry& entry)
{
    auto& panel = add<PanelBox>();
    auto& row = panel.add<Row>(12);
    auto& badge = row.add<PanelBox>();
    badge.set_minimum_size(Vec2(36));
    badge.set_vertical(Align::CENTER);
    // The step is stored only at the end of this method, so the first one sees a size of 0 and
    // gets number 1.
    auto& number = badge.add<Label>(std::to_string(_steps.size() + 1), "TitleS");
    number.set_text_align(HorizontalAlign::CENTER);
    auto& texts = row.add<Column>(2);
    texts.set_horizontal(Align::FILL, 1);
    texts.add<Label>(RuleFacts::format(entry.title), "TitleS").set_wrap(true);
    texts.add<Label>(RuleFacts::format(entry.rule), "BodyS").set_wrap(true);
    _steps.push_back({&panel, &badge, &number});
}

void TurnCycleView::ready()
{
    _button->pressed.connect(this, &TurnCycleView::play);
    shown_changed.connect(this, [this] {
        if (!is_shown())
            stop();
    });
}

// Restyles every row on each call, so the previous highlight needs no clearing of its own.
void TurnCycleView::_highlight(int step)
{
    _active = step;
    for (int i = 0; const auto& [row, badge, number] : _steps) {
        const bool is_active = i++ == step;
        const StyleBox panel = is_active ? bordered(ink::GOLD.with_alpha(0.16f), ink::GOLD, 12, 2)
                                         : bordered(ink::WHITE.with_alpha(0.04f), ink::WHITE.with_alpha(0.08f), 12, 1);
        row->override_theme("panel", padded(panel, Sides::all(10)));
        badge->override_theme("panel", StyleBox::flat(is_active ? ink::GOLD : ink::WHITE.with_alpha(0.12f), 999));
        number->override_theme("text", is_active ? ink::DARK : ink::WHITE);
    }
}

Task<> TurnCycleView::_play()
{
    const auto run = _runs.begin();
    _button->set_disabled(true);
    for (int step = 0; step < int(_steps.size()); step++) {
        _highlight(step);
        bring_into_sight(*_steps[std::size_t(step)].row);
        co_await seconds(Motion::reduced() ? 0.9 : 1.3);
        // Whoever ended the run through stop() has already reset the highlight and the button, so
        // nothing is left to do.
        if (!run.is_current())
            co_return;
    }
    stop();
    // Reached only after a full run. An interrupted one leaves the button's text as it was.
    _button->set_text("Revoir le déroulé");
}

void TurnCycleView::stop()
{
    _runs.end_all();
    _highlight(-1);
    _button->set_disabled(false);
}
