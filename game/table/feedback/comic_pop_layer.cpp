/*
 * Shows a word at each capture and keeps it beside the captor while the camera moves. The event
 * handler chooses word, colours and a point in the world, spawn() creates the ComicPop and its
 * entry, and process() places the words again until none is left. Words delete themselves, so
 * entries hold weak references and are dropped once these are empty.
 */
#include "game/table/feedback/comic_pop_layer.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/pawns/pawn_controller.h"

ComicPopLayer::ComicPopLayer()
{
    set_name("ComicPopLayer");
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
}

void ComicPopLayer::ready()
{
    service<GameEvents>().capture_impact.connect(this, &ComicPopLayer::_on_capture_impact);
}

void ComicPopLayer::_on_capture_impact(const ShownPawn&, const ShownPawn& capturing)
{
    const auto& palette = PlayerPalette::shared();
    const bool has_colors = BoardConfig::is_seat(capturing.player);
    const Color main = has_colors ? palette.main(capturing.player) : Color::hex("#FFC400");
    const Color light = has_colors ? palette.light(capturing.player) : Color::hex("#FFE89A");
    std::string_view word = _last_word;
    // Draws again until the word differs from the previous one, which needs at least two different
    // WORDS to end.
    while (word == _last_word)
        word = WORDS[_random.below(std::size(WORDS))];
    _last_word = word;
    // Without a figure the word gets no point in the world and appears at the fixed place.
    const PawnFigure* body = pawn_controller ? pawn_controller->get_pawn_body(capturing.id) : nullptr;
    spawn(tr(word), main, light,
        body ? std::optional(body->global_position() + UP * (body->head_height() / 2)) : std::nullopt);
}

ComicPop& ComicPopLayer::spawn(std::string word, Color main, Color light, std::optional<Vec3> world)
{
    // Done first, so that the test for other words below does not count those already gone.
    std::erase_if(_pops, [](const Entry& entry) { return !entry.pop; });
    auto& pop = add<ComicPop>();
    pop.setup(std::move(word), _font_size(), main, light, _random.next());
    Entry entry{pop, world};
    // _point_of needs the reach that setup() has computed. If the word would rise above the top
    // margin, it goes sideways, towards the half with more room. This is decided once, so a moving
    // camera does not make it change sides.
    if (const Vec2 above = _point_of(entry); above.y < _margin().y)
        entry.direction = {above.x < size().x / 2 ? 1 : -1, 0};
    // At font size 60 this shifts the word by up to 54 sideways, 42 up or 18 down.
    if (!_pops.empty())
        entry.nudge = Vec2(_random.between(-0.9, 0.9), _random.between(-0.7, 0.3)) * float(pop.font_size());
    _place(entry);
    _pops.push_back(std::move(entry));
    pop.play();
    set_process(true);
    return pop;
}

int ComicPopLayer::_font_size() const
{
    // A shorter side of 500 gives 57, while 300 is raised to 40 and 1000 lowered to 88.
    return std::clamp(int(std::min(size().x, size().y) * FONT_RATIO), FONT_MIN, FONT_MAX);
}

Vec2 ComicPopLayer::_point_of(const Entry& entry) const
{
    constexpr float PAWN = 0.5f; // from its middle to its edge, in font sizes
    const Camera* eye = entry.world && pawn_controller ? WorldView::camera_on(*pawn_controller) : nullptr;
    if (!eye || eye->is_behind(*entry.world))
        return size() * Vec2(0.5f, 0.4f);
    // Brings the projected point into this layer's coordinates, then moves out by the burst's
    // reach and half a font size. One component of the direction is 0, so only the reach along the
    // other counts.
    return to_interface().inverse() * eye->project(*entry.world)
        + entry.direction * (entry.pop->reach() + PAWN * float(_font_size()));
}

Vec2 ComicPopLayer::_margin() const
{
    return EDGE_MARGIN * float(_font_size());
}

void ComicPopLayer::_place(const Entry& entry) const
{
    const Vec2 margin = _margin();
    const Vec2 point = _point_of(entry) + entry.nudge;
    // In a layer narrower than two margins the upper limit would fall below the lower one: at font
    // size 40 and width 200 it would be 96 against 104. It is raised to 104.
    entry.pop->set_visual_offset(glm::clamp(point, margin, glm::max(size() - margin, margin)));
}

void ComicPopLayer::process(double)
{
    std::erase_if(_pops, [](const Entry& entry) { return !entry.pop; });
    for (const Entry& entry : _pops)
        _place(entry);
    // Stops the updates after the last word. spawn() turns them on again.
    set_process(!_pops.empty());
}
