/*
 * Builds a message row from top to bottom: the optional day, the optional unread separator, then
 * the bubble. This happens once in the constructor and the heads are constant, so a row whose
 * heads change has to be replaced.
 */
#include "game/talk/messages/thread_row.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "game/interface/theme/tokens.h"

static constexpr Sides AROUND{0, 14, 0, 2};

static void _add_pill(Container& parent, std::string text, const char* look, const char* label_look)
{
    auto& pill = parent.add<PanelBox>(look);
    pill.set_horizontal(Align::CENTER);
    pill.set_pointer_mode(PointerMode::IGNORE);
    pill.add<Label>(std::move(text), label_look);
}

static void _add_line(Row& row)
{
    auto& line = row.add<ColorFill>(Tokens::color("accent_primary").with_alpha(0.28f));
    line.set_pointer_mode(PointerMode::IGNORE);
    line.set_minimum_size({0, 1});
    line.set_horizontal(Align::FILL, 1);
    line.set_vertical(Align::CENTER);
}

// _build() reads _heads, so _heads has to stay declared before _bubble in the class.
ThreadRow::ThreadRow(Heads heads) : Column(0), _heads(std::move(heads)), _bubble(_build()) { }

MessageBubble& ThreadRow::_build()
{
    if (!_heads.day.empty())
        _add_pill(add<Margin>(AROUND), _heads.day, "ChatDayPill", "ChatDayLabel");
    if (_heads.is_first_unread) {
        auto& row = add<Margin>(AROUND).add<Row>(10);
        // Both lines fill the width left by the pill with equal shares, which keeps it in the
        // middle.
        _add_line(row);
        _add_pill(row, "Nouveaux messages", "ChatUnreadPill", "ChatUnreadLabel");
        _add_line(row);
    }
    return add<MessageBubble>();
}
