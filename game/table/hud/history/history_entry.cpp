/*
 * Builds a row from the seat's sign and, beside it, a column with the two texts of the record. The
 * texts are composed once, in the constructor, so a change of language needs new entries, which
 * HistoryPanel gets by resetting its list.
 */
#include "game/table/hud/history/history_entry.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/seat_sign.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/hud/history/turn_record.h"

namespace {

/// A seat's sign in its colour.
class SignDot : public Control {
public:
    explicit SignDot(int seat) : _seat(seat)
    {
        set_minimum_size(Vec2(22));
        // Keeps the sign at the top when the texts wrap onto several lines.
        set_vertical(Align::START);
    }

private:
    void draw(Canvas& canvas) override
    {
        const auto& palette = PlayerPalette::shared();
        canvas.disc(size() * 0.5f, size().x / 2, palette.main(_seat));
        SeatSign::draw(canvas, _seat, Rect{{}, size()}.grown(-0.22f * size().x), Color());
    }

    int _seat;
};

}

HistoryEntry::HistoryEntry(const TurnRecord& record) : Row(8)
{
    add<SignDot>(record.player_id);
    auto& texts = add<Column>(0);
    texts.set_horizontal(Align::FILL, 1);
    auto& header = add_part<Label>(texts, "EntryHeader", record.header(), "HudChipName");
    header.override_theme("text", PlayerPalette::shared().light(record.player_id));
    auto& detail = add_part<Label>(texts, "EntryDetail", record.detail(), "HistoryEntryDetail");
    for (Label* label : {&header, &detail}) {
        label->set_wrap(true);
        // TurnRecord has already translated both texts, with the numbers and names filled in.
        label->set_translated(false);
    }
}
