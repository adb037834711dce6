/*
 * Shows a question as a header button that folds its answer in and out. The header calls
 * `set_open`, which builds the answer on first use and afterwards just changes its visibility.
 */
#include "game/table/rulebook/views/question_view.h"
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/glyph_box.h"
#include "game/table/rulebook/views/entry_view.h"
#include <glm/gtc/constants.hpp>

// The catalog and the entry are kept as references and read again at the first opening, so both
// must outlive this view.
QuestionView::QuestionView(const RulebookCatalog& catalog, const RulebookEntry& entry)
    : PanelBox("Surface1"),
      _catalog(catalog),
      _entry(entry),
      _column(add<Margin>(4.f).add<Column>(4))
{
    auto& header = _column.add<Button>("", "FlatButton");
    header.set_minimum_size({0, 52});
    auto& row = header.add<Row>();
    add_text(row, entry.title, "BodyM").set_vertical(Align::CENTER);
    _chevron = &row.add<GlyphBox>("chevron");
    _chevron->set_vertical(Align::CENTER);
    header.pressed.connect(this, [this] { set_open(!is_open()); });
}

bool QuestionView::is_open() const
{
    return _answer && _answer->is_visible();
}

void QuestionView::set_open(bool open)
{
    // Closing a question that was never opened builds nothing. The answer's links are passed on
    // through this view's own signal.
    if (open && !_answer) {
        _answer = &_column.add<Margin>(Sides{12, 0, 12, 12}).add<EntryView>(_catalog, _entry, false);
        _answer->topic_chosen.connect(this, [this](const std::string& topic) { topic_chosen.emit(topic); });
    }
    if (_answer)
        _answer->set_visible(open);
    // A quarter turn makes the chevron point down while the answer is open.
    _chevron->set_rotation(open ? glm::half_pi<float>() : 0);
}
