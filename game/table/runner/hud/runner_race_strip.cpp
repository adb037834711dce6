/*
 * Shows the racers as discs gliding along a track towards a chequered flag. `set_rows` sets the
 * targets and switches processing on; `process` moves the discs and switches itself off when all
 * have settled. The track is drawn by the control itself and the discs by the `_tokens` layer, so
 * a glide redraws only the discs.
 */
#include "game/table/runner/hud/runner_race_strip.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/theme/ink.h"
#include "game/interface/widgets/kit/drawn.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/rules/player_palette.h"

RunnerRaceStrip::RunnerRaceStrip() : _tokens(add<Drawn>([this](Canvas& canvas) { _draw_racers(canvas); }))
{
    set_name("RaceStrip");
    set_pointer_mode(PointerMode::IGNORE);
    _tokens.place(anchors::FULL);
}

void RunnerRaceStrip::set_rows(const std::vector<RunnerController::Row>& rows)
{
    constexpr float BEFORE_FLAG = 0.97f; ///< limit for those who are still racing
    // The map is built anew, so seats without a row disappear.
    const auto former = std::exchange(_racers, {});
    for (const auto& row : rows) {
        // Only a ranked racer reaches the end. One with a distance of 1 but no rank yet is held at
        // 0.97.
        const float target = row.rank > 0 ? 1 : std::clamp(float(row.distance), 0.f, BEFORE_FLAG);
        const auto racer = former.find(row.seat);
        // A known seat goes on from where it is shown now, a new one starts at its target without
        // a glide.
        _racers[row.seat] = {racer == former.end() ? target : racer->second.x, target, row.rank, row.departed};
    }
    set_process(true);
    _tokens.queue_redraw();
}

/// Runs until everybody has reached their position on the track.
void RunnerRaceStrip::process(double seconds)
{
    constexpr float CLOSE = 0.0005f;
    // Covers a share of the remaining way: a tenth in a frame of 1/60 second. The limit of 1 keeps
    // a long frame from overshooting, and reduced motion jumps at once.
    const float share = Motion::reduced() ? 1 : std::min(1.f, 6 * float(seconds));
    bool moves = false;
    for (auto& [seat, racer] : _racers) {
        if (std::abs(racer.target - racer.x) <= CLOSE)
            continue;
        racer.x += (racer.target - racer.x) * share;
        moves = true;
    }
    if (!moves)
        return set_process(false);
    _tokens.queue_redraw();
}

void RunnerRaceStrip::draw(Canvas& canvas)
{
    constexpr int COLUMNS = 4, ROWS = 3;
    constexpr Color BLACK{0.1f, 0.12f, 0.26f};
    // At 200 by 20 the track runs from 10 to 178 and the flag from 182 to 200, exactly up to the
    // edge.
    const float h = size().y, from = _start(), to = _end();
    if (size().x < 20 || h < 4)
        return;
    const Rect track{{from - 0.16f * h, 0.34f * h}, {to - from + 0.32f * h, 0.32f * h}};
    canvas.rounded({track.position + Vec2(0, 2), track.size}, 0.16f * h, ink::DARK.with_alpha(0.5f));
    canvas.rounded(track, 0.16f * h, ink::DARK);
    // Dashes and gaps are each a quarter of the height.
    for (float x = from + 0.25f * h; x < to - 0.25f * h; x += 0.5f * h)
        canvas.line({x, h / 2}, {x + 0.25f * h, h / 2}, 2, ink::WHITE.with_alpha(0.28f));

    const Rect flag{{to + 4, 0.08f * h}, {0.9f * h, 0.84f * h}};
    const Vec2 field = flag.size / Vec2(COLUMNS, ROWS);
    canvas.rect(flag.grown(2), ink::DARK);
    canvas.rect(flag, BLACK);
    for (int i = 0; i < COLUMNS * ROWS; i++)
        if (const int column = i % COLUMNS, row = i / COLUMNS; (column + row) % 2 == 0)
            canvas.rect({flag.position + field * Vec2(column, row), field}, ink::WHITE);
}

void RunnerRaceStrip::_draw_racers(Canvas& canvas) const
{
    const float h = size().y;
    if (size().x < 20 || h < 4)
        return;
    int others = 0, ranked = 0;
    const auto show = [&](int seat, const Racer& racer) {
        const bool is_local = seat == local_seat;
        const float radius = (is_local ? 0.46f : 0.32f) * h;
        Vec2 place(std::lerp(_start(), _end(), racer.x), h / 2);
        // Spreads the other racers over three lanes so that equal positions don't hide each other:
        // above, middle, below, then again from above.
        if (!is_local)
            place.y += float(others++ % 3 - 1) * 0.2f * h;
        // Arrived racers queue back from the end in drawing order, not by rank. Each step is less
        // than a diameter, so neighbours overlap.
        if (racer.rank > 0)
            place.x = _end() - radius - float(ranked++) * 0.9f * radius;
        _draw_racer(canvas, seat, place, radius);
    };
    for (const auto& [seat, racer] : _racers)
        if (seat != local_seat)
            show(seat, racer);
    // The local racer comes last to lie on top of the others.
    if (const auto local = _racers.find(local_seat); local != _racers.end())
        show(local_seat, local->second);
}

void RunnerRaceStrip::_draw_racer(Canvas& canvas, int seat, Vec2 place, float radius) const
{
    // `at` needs a seat that is in the map; `_draw_racers` passes only such seats.
    const Racer& racer = _racers.at(seat);
    const bool is_local = seat == local_seat;
    const float opacity = racer.departed ? 0.4f : 1;
    canvas.disc(place + Vec2(0, 2), radius, ink::DARK.with_alpha(opacity / 2));
    canvas.disc(place, radius, (is_local ? ink::WHITE : ink::DARK).with_alpha(opacity));
    canvas.disc(place, radius - (is_local ? 3 : 2), PlayerPalette::shared().main(seat).with_alpha(opacity));
    if (racer.rank <= 0)
        return;
    const TextLayout number(
        std::to_string(racer.rank), {.font = {.family = "display"}, .size = std::round(1.3f * radius)});
    canvas.layout(number, place - number.size() * 0.5f, ink::WHITE, 3, ink::DARK);
}
