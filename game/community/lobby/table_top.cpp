/*
 * Fills a grid with one tag for each place, draws the table and passes taps on as signals of its
 * own. `seat` sets the number and content of the tags, `lay_out` gives them columns and a pawn
 * height, and `arrange` works out how tall the grid may become. Tags are reused from call to call,
 * so their signals are connected just once, when a tag is made.
 */
#include "game/community/lobby/table_top.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/board/pawns/seat_pawn_view.h"

TableTop::TableTop() : Margin(10.f), _seats(add_part<Grid>(*this, "Seats", 2, Vec2(8))) { }

void TableTop::seat(const std::vector<LobbySeatTag::Occupant>& occupants, const std::vector<std::string>& invited,
    int places, bool can_invite)
{
    // `places` mustn't be negative, as the conversion would turn it into a huge count.
    const auto count = std::size_t(places);
    while (_tags.size() < count) {
        LobbySeatTag* tag = _tags.emplace_back(&_seats.add<LobbySeatTag>());
        tag->set_horizontal(Align::FILL, 1);
        tag->set_vertical(Align::FILL, 1);
        tag->tapped.connect(this, [this](const std::string& user_id) { occupant_tapped.emit(user_id); });
        tag->invite_tapped.connect(this, [this] { invite_tapped.emit(); });
    }
    while (_tags.size() > count) {
        _tags.back()->queue_free();
        _tags.pop_back();
    }
    // With 4 places, 2 occupants and 1 invitation, tags 0 and 1 are occupied, tag 2 shows
    // `invited[0]` and tag 3 is empty. Whoever exceeds the places isn't shown.
    for (std::size_t i = 0; i < count; i++)
        if (i < occupants.size())
            _tags[i]->show_occupied(occupants[i]);
        else if (i < occupants.size() + invited.size())
            _tags[i]->show_pending(invited[i - occupants.size()]);
        else
            _tags[i]->show_empty(can_invite);
}

void TableTop::lay_out(int columns, float pawn_height)
{
    _seats.set_columns(columns);
    _pawn_height = pawn_height;
    for (LobbySeatTag* tag : _tags)
        tag->set_pawn_height(pawn_height);
}

/// A pawn isn't higher than its place is wide. The remaining height goes around all seats, not between pawns and names.
void TableTop::arrange()
{
    const Vec2 room = size() - margins().total();
    // Rounds up, so 3 tags in 2 columns need 2 rows.
    const int columns = _seats.columns(), rows = (int(_tags.size()) + columns - 1) / columns;
    // With a width of 300, 2 columns and pawns of at least 90, each row may grow by 60. Two rows
    // add 120 to the grid's height, up to the height of the room.
    const float growth = std::max(room.x / float(columns) - _pawn_height, 0.f);
    const float height = std::min(_seats.height_for(room.x) + growth * float(rows), room.y);
    put(_seats, {(size() - Vec2(room.x, height)) * 0.5f, {room.x, height}});
}

void TableTop::wake(const std::string& user_id)
{
    for (const LobbySeatTag* tag : _tags)
        if (tag->user_id() == user_id)
            tag->pawn_view().wake();
}

void TableTop::draw(Canvas& canvas)
{
    // The same frame as the board's: walnut, a gold line, and the cloth between the yards
    constexpr float ROUNDING = 26, RIM = 5;
    StyleBox wood = StyleBox::flat(Color::hex("#B06A3C"), ROUNDING);
    wood.has_gradient = true;
    wood.fill_below = Color::hex("#6E3D22");
    // The radius shrinks by the width of the rim, from 26 to 21, so the rim stays equally wide
    // around the corners.
    StyleBox cloth = StyleBox::flat(Color::hex("#1A2158"), ROUNDING - RIM);
    cloth.border = Sides::all(1.5f);
    cloth.border_color = Color::hex("#E9B23C");
    canvas.box(wood, {{}, size()});
    canvas.box(cloth, {Vec2(RIM), size() - 2 * RIM});
}
