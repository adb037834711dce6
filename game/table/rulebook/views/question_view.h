#pragma once
#include "engine/ui/widgets/panel.h"
#include "game/table/rulebook/content/rulebook_catalog.h"

class Button;
class Column;
class EntryView;
class GlyphBox;

/// A question that opens to show its answer.
class QuestionView : public PanelBox {
public:
    QuestionView(const RulebookCatalog& catalog, const RulebookEntry& entry);
    bool is_open() const;
    void set_open(bool open);

    /// Emitted when the player follows a link to a topic.
    Signal<std::string> topic_chosen;

private:
    const RulebookCatalog& _catalog;
    const RulebookEntry& _entry;
    Column& _column;
    GlyphBox* _chevron;
    EntryView* _answer = nullptr; ///< created when it is first opened
};
