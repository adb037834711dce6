/*
 * Shows the first three places as blocks with avatars, a crown above the first and a lamp behind.
 * The constructor builds the columns once; after that, show_standings changes what they show, and
 * find_place moves the whole podium between the landscape stage and the scrolled rows. A place is
 * an index from 0 to 2 into both LOOKS and _steps, while the rank on a block comes from its
 * record. put_on can set another control in an avatar's position, and _set_large keeps its size in
 * step.
 */
#include "game/community/standings/ranking/podium.h"
#include "engine/ui/draw/canvas.h"
#include "game/community/standings/ranking/leaderboard_row.h"
#include "game/interface/display/responsive.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/avatar.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/kit/lamp.h"

namespace {
struct Look {
    Color paint;
    float height;
};
}

// Ordered from the first place to the third; the heights apply before any enlargement.
static constexpr Look LOOKS[] = {
    {{0.949f, 0.714f, 0.18f}, 96}, {{0.788f, 0.816f, 0.902f}, 66}, {{0.812f, 0.498f, 0.271f}, 48}};
static constexpr float WIDTH = 104, NARROW = 92, LARGE = 1.4f, CROWN = 30;

Podium::Podium()
    : Row(4),
      _crown(
          add<Drawn>([](Canvas& canvas) { IconCatalog::get_icon("emoji_crown").draw(canvas, {{}, Vec2(CROWN)}, {}); }))
{
    set_pointer_mode(PointerMode::IGNORE);
    set_horizontal(Align::CENTER);
    set_packing(Align::CENTER);
    auto& lamp = add<Lamp>();
    // As an ordinary child of the row, the lamp would take up a slot beside the columns.
    lamp.set_floating(true);
    lamp.place(anchors::FULL);
    // The columns are added from left to right, so the second place stands left of the first and
    // the third right of it. _steps stays ordered by place.
    for (const int place : {1, 0, 2}) {
        auto& column = add<Column>(6);
        column.set_vertical(Align::END);
        // Moved before the avatar is added, so the crown comes above it in the column.
        if (place == 0)
            _crown.move_to(column);
        Step& step = _steps[std::size_t(place)];
        step.face = &column.add<Avatar>();
        step.face->set_horizontal(Align::CENTER);
        step.block = &column.add<Drawn>([this, place](Canvas& canvas) { _draw_block(canvas, place); });
    }
    _crown.set_minimum_size(Vec2(CROWN));
    _crown.set_horizontal(Align::CENTER);
    _set_large(false);
    show_standings({});
}

void Podium::_set_large(bool large)
{
    _is_large = large;
    for (std::size_t place = 0; place < _steps.size(); place++) {
        const Avatar::Size side =
            place == 0 ? (large ? Avatar::S120 : Avatar::S96) : (large ? Avatar::S96 : Avatar::S60);
        _steps[place].face->set_avatar_size(side);
        if (Control* content = _steps[place].content)
            content->set_minimum_size(Vec2(side));
        const float width = Responsive::is_narrow() ? NARROW : WIDTH;
        // When large, the first block grows from 104 by 96 to 145.6 by 134.4.
        _steps[place].block->set_minimum_size(Vec2(width, LOOKS[place].height) * (large ? LARGE : 1));
    }
}

void Podium::find_place(Control& stage, Control& rows)
{
    const bool is_landscape = Responsive::is_landscape();
    Control& home = is_landscape ? stage : rows;
    // Moves only when the home changes. Index 0 puts the podium above the list when it is among
    // the rows.
    if (parent() != &home)
        move_to(home, 0);
    // Runs even without a move, since the width of the blocks also depends on whether the display
    // is narrow.
    _set_large(is_landscape && Responsive::height_class() != DisplayMetrics::COMPACT);
    stage.set_visible(is_landscape);
}

void Podium::show_standings(std::span<const LeaderboardRecord> standings)
{
    // Goes through all steps, not just the standings, so places that are no longer taken lose
    // their former player.
    for (std::size_t place = 0; place < _steps.size(); place++) {
        Step& step = _steps[place];
        const bool is_taken = place < standings.size();
        const LeaderboardRecord standing = is_taken ? standings[place] : LeaderboardRecord();
        step.rank = is_taken ? LeaderboardRow::rank_badge(standing.rank) : "";
        step.face->set_identity(standing.username);
        step.face->set_user_id(standing.owner_id);
        // An avatar without a player turns transparent but keeps its space, so the columns don't
        // shift. Its block is still drawn, without a rank.
        step.face->set_opacity(is_taken ? 1 : 0);
        step.block->queue_redraw();
    }
    _crown.set_opacity(standings.empty() ? 0 : 1);
}

// The column takes ownership of the content, and the step keeps a plain pointer for resizing. The
// avatar is only hidden, because show_standings still updates it.
void Podium::put_on(std::size_t place, std::unique_ptr<Control> content)
{
    Step& step = _steps[place];
    step.content = content.get();
    step.content->set_horizontal(Align::CENTER);
    Node& column = *step.face->parent();
    column.add_child(std::move(content));
    // Puts the content at the avatar's index, between the crown, if there is one, and the block.
    column.move_child(*step.content, step.face->index());
    step.face->hide();
    // Applies the current size to the new content.
    _set_large(_is_large);
}

void Podium::_draw_block(Canvas& canvas, int place) const
{
    const auto& [paint, height] = LOOKS[place];
    const Vec2 size = _steps[std::size_t(place)].block->size();
    canvas.rounded({{}, size}, 10, ink::DARK);
    // The dark shape below shows as an edge of 3 on each side, and the radius shrinks with it from
    // 10 to 7. A block of 104 by 96 leaves 98 by 90 for the paint.
    canvas.rounded({{3, 3}, size - 6.f}, 7, paint);
    canvas.rounded({{size.x - 17, 9}, {14, size.y - 12}}, 6, paint.darkened(0.14f));
    canvas.rounded({{3, 3}, {size.x - 6, 12}}, 6, paint.lightened(0.35f));
    canvas.rounded({{12, 22}, {5, 16}}, 2.5f, ink::WHITE.with_alpha(0.8f));
    const TextLayout rank(
        _steps[std::size_t(place)].rank, {.font = {.family = "display"}, .size = place == 0 ? 34.f : 24.f});
    // Centres the rank between the light strip, which ends at 15, and the lower edge at height -
    // 3. With a height of 96 and a text 40 high, it starts at 15 + 38 / 2 = 34.
    canvas.layout(rank, {(size.x - rank.size().x) / 2, 15 + (size.y - 18 - rank.size().y) / 2}, ink::DARK);
}
