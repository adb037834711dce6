/*
 * Lays out and draws a row of hexagons around the player's current tier. _refresh() copies the
 * tier, the last tier and the progress from the pass, and draw() computes the positions anew from
 * these, the badge's size and _scroll. The layout in chain() is static and touches no member, so
 * the animation has only to change _scroll and ask for a redraw. Drawing goes from back to front:
 * the rod, the small hexagons, then the main one.
 */
#include "game/prizes/pass/hex_tier_badge.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/draw/canvas.h"
#include "game/interface/navigation/doors.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/prizes/season/battle_pass_manager.h"
#include <glm/geometric.hpp>

using Hexagon = HexTierBadge::Hexagon;

static constexpr float HEX_ASPECT = 168.f / 148, GAP_RATIO = 0.16f; ///< relative to the height
static constexpr Color FILL_COLOR{0.101961f, 0.14902f, 0.407843f}, GOLD{1, 0.823529f, 0.121569f};
static constexpr Color ROD_COLOR{0.043f, 0.063f, 0.2f, 0.9f}, SHADOW{0.02f, 0.03f, 0.12f, 0.55f};
static constexpr Color NEXT_FILL{0.18f, 0.42f, 0.95f}, NEXT_EDGE{0.62f, 0.8f, 1}, PAST_FILL{0.55f, 0.43f, 0.08f};

static const Font NUMBERS{.family = "display", .tabular_digits = true};

HexTierBadge::HexTierBadge() : Button("", "TierBadgeButton")
{
    set_focus_mode(FocusMode::NONE);
    hide();
    set_vertical(Align::CENTER);
    pressed.connect(this, [] {
        if (is_open<BattlePassDoor>())
            service<NavStack>().push(std::string(BattlePassDoor::SCENE));
    });
}

void HexTierBadge::ready()
{
    service<BattlePassManager>().xp_changed.connect(this, [this] { _refresh(true); });
    _refresh(false);
}

void HexTierBadge::_refresh(bool animate)
{
    const auto& pass = service<BattlePassManager>();
    // Stores the new tier and keeps the old one for the comparison below. On the first call the
    // old one is 0, which also rules out the animation.
    const int before = std::exchange(_tier, pass.get_current_tier_index());
    // Relies on the tiers being in ascending order.
    _last_tier = pass.get_tiers().empty() ? 0 : pass.get_tiers().back().tier_index;
    _progress = float(pass.get_current_tier_progress_ratio());
    set_visible(_tier > 0);
    if (animate && before > 0 && _tier > before && !Motion::reduced()) {
        // Ends a roll that is still going, so that two tweens don't both write _scroll. However
        // many tiers were gained, the chain moves by one hexagon.
        _rolling.kill();
        _rolling = tween(this)
                       .value(1, 0,
                           [this](double scroll) {
                               _scroll = float(scroll);
                               queue_redraw();
                           })
                       .over(UNROLL_TIME)
                       .curve(BACK_OUT);
    }
    queue_redraw();
}

// ---------------------------------------------------------------------------------------------------------------------
// Layout

float Hexagon::width() const
{
    return height * HEX_ASPECT;
}

// Places the main hexagon first and works outwards from its edges, so each small one depends on
// its neighbour. For a badge of 300 by 100 at tier 5 of 100, the main one is 113.5 wide and
// centred at 150. Tier 6, 65.8 wide, is centred at 255.7, and tier 7 would start at 304.6, past
// the right edge. Tier 4 is centred at 44.3, and tier 3 would end at -4.6, so the result is 5, 6,
// 4.
std::vector<Hexagon> HexTierBadge::chain(Vec2 size, int tier, int last_tier, float scroll)
{
    // By the distance from the main hexagon
    constexpr std::array SATELLITE_SCALE{0.58f, 0.5f, 0.44f, 0.4f}, SATELLITE_ALPHA{1.f, 0.78f, 0.55f, 0.35f};
    constexpr int MAX_PAST = 2;
    if (tier == 0 || size.y <= 0)
        return {};
    const float gap = GAP_RATIO * size.y, middle = size.y / 2;
    const float width = size.y * HEX_ASPECT, next_width = SATELLITE_SCALE[0] * width;
    // On a narrow badge, the current tier takes the space of the one before: what lies outside is clipped.
    const float for_past = std::clamp(size.x - width, 0.f, tier > 1 ? next_width + gap : 0);
    // for_past is 0 at tier 1, which has nothing before it. On a badge of 150 by 100 at tier 5 it
    // shrinks from 81.8 to 36.5, which puts the main hexagon right against the right edge.
    const float first = width / 2 + for_past;
    // A wide badge centres the main hexagon, but moves it at most one small hexagon and a gap
    // beyond first, so that no long empty stretch opens on the left. At 1000 by 100 and tier 5 it
    // sits at 220.4, not 500.
    const float x = size.x < 2.4f * width ? first : std::max(first, std::min(size.x / 2, first + next_width + gap));
    // The shift at scroll 1 is the distance between the main hexagon and the first next one, 105.7
    // on a badge of 300 by 100. The new tier thus starts its roll where the next one stands at
    // rest.
    std::vector<Hexagon> chain{
        {{x + scroll * ((width + next_width) / 2 + gap), middle}, size.y, tier, Hexagon::MAIN, 1}};
    const auto at = [](const auto& steps, int rank) { return steps[std::min(std::size_t(rank), steps.size() - 1)]; };

    float edge = chain[0].right() + gap;
    for (int rank = 0; tier + 1 + rank <= last_tier && edge <= size.x; rank++) {
        const float height = at(SATELLITE_SCALE, rank) * size.y;
        chain.push_back({{edge + height * HEX_ASPECT / 2, middle}, height, tier + 1 + rank, Hexagon::NEXT,
            at(SATELLITE_ALPHA, rank)});
        edge = chain.back().right() + gap;
    }
    edge = chain[0].left() - gap;
    for (int rank = 0; rank < std::min(MAX_PAST, tier - 1) && edge >= 0; rank++) {
        const float height = at(SATELLITE_SCALE, rank) * size.y;
        chain.push_back({{edge - height * HEX_ASPECT / 2, middle}, height, tier - 1 - rank, Hexagon::PAST,
            0.9f - 0.3f * float(rank)});
        edge = chain.back().left() - gap;
    }
    return chain;
}

/// Returns a hexagon with rounded corners.
static std::vector<Vec2> _outline(Vec2 center, float height)
{
    constexpr std::array<Vec2, 6> CORNERS{
        {{0.25f, 0.03f}, {0.75f, 0.03f}, {1, 0.5f}, {0.75f, 0.97f}, {0.25f, 0.97f}, {0, 0.5f}}};
    constexpr float CORNER_RATIO = 0.2f; ///< of the height: how much of each edge a corner rounds off
    constexpr int CORNER_STEPS = 6;
    const auto corner = [&](std::size_t i) {
        return center + (CORNERS[i % 6] - 0.5f) * Vec2(height * HEX_ASPECT, height);
    };
    std::vector<Vec2> points;
    for (std::size_t i = 0; i < 6; i++) {
        const Vec2 tip = corner(i);
        // Goes from the tip along an edge by a fifth of the height, 20 at height 100. The cap of
        // 0.45 of the edge keeps the cuts from its two ends apart. The height must be above 0, or
        // this would divide by a length of 0.
        const auto towards = [&](Vec2 other) {
            const float length = glm::length(other - tip);
            return tip + (other - tip) * (std::min(CORNER_RATIO * height, 0.45f * length) / length);
        };
        // i + 5 is the corner before i. As i is unsigned, i - 1 would wrap round at 0 and the
        // modulo would pick the wrong corner.
        const Vec2 from = towards(corner(i + 5)), to = towards(corner(i + 1));
        for (int step = 0; step <= CORNER_STEPS; step++) {
            const float t = float(step) / CORNER_STEPS;
            // A quadratic Bézier curve with the tip as its control point: it starts at from, bends
            // towards the tip and ends at to.
            points.push_back(glm::mix(glm::mix(from, tip, t), glm::mix(tip, to, t), t));
        }
    }
    return points;
}

// ---------------------------------------------------------------------------------------------------------------------
// Drawing

/// Draws the rod that connects all hexagons. It fades towards the next tiers. The gold on it shows how near the next
/// one is.
void HexTierBadge::_draw_rod(Canvas& canvas, const std::vector<Hexagon>& chain) const
{
    constexpr int FADING = 8;
    const Hexagon& main = chain[0];
    const float width = std::max(4.f, 0.075f * size().y), y = main.center.y;
    const auto [first, last] = std::ranges::minmax(chain, {}, [](const Hexagon& one) { return one.center.x; });
    // While there are later tiers, the rod runs on to the badge's edge. It is solid for 55 % of
    // the way from the main centre, then each of the pieces loses another eighth of the opacity.
    // At the last tier, right is the main centre and the fading pieces have no length.
    const float left = first.center.x, right = _tier < _last_tier ? size().x : last.center.x;
    const float whole = main.center.x + 0.55f * (right - main.center.x), step = (right - whole) / FADING;
    canvas.line({left, y}, {whole, y}, width, ROD_COLOR);
    for (int i = 0; i < FADING; i++)
        canvas.line({whole + float(i) * step, y}, {whole + float(i + 1) * step, y}, width,
            ROD_COLOR.with_alpha(ROD_COLOR.a * (1 - float(i) / FADING)));

    // chain() lists the next tiers from near to far, so this finds the closest. The gold's range
    // reaches 2 pixels into both hexagons, which are drawn over it later.
    const auto next = std::ranges::find(chain, Hexagon::NEXT, &Hexagon::role);
    if (next != chain.end() && _progress > 0) {
        const float from = main.right() - 2, to = next->left() + 2;
        canvas.line({from, y}, {std::lerp(from, to, _progress), y}, 0.6f * width, GOLD);
    }
    for (const Hexagon& past : chain)
        if (past.role == Hexagon::PAST)
            canvas.line(past.center, main.center, 0.6f * width, GOLD.with_alpha(0.55f));
}

/// Draws a text with its centre at `middle`.
static void _draw_text(Canvas& canvas, std::string_view text, Vec2 middle, const Font& font, float size, Color color,
    float outline = 0, Color outline_color = {})
{
    const float ascent = text_ascent(font, size), descent = text_line_height(font, size) - ascent;
    const Vec2 baseline = middle + Vec2(text_size(text, font, size).x / -2, (ascent - descent) / 2);
    canvas.text(text, baseline, font, size, color, outline, outline_color);
}

static void _draw_small(Canvas& canvas, const Hexagon& one)
{
    const bool is_past = one.role == Hexagon::PAST;
    const float height = one.height;
    const auto outline = _outline(one.center, height);
    canvas.polygon(
        _outline(one.center + Vec2(0, std::max(2.f, 0.09f * height)), height), SHADOW.with_alpha(SHADOW.a * one.alpha));
    canvas.polygon(outline, (is_past ? PAST_FILL : NEXT_FILL).with_alpha(one.alpha));
    canvas.polygon(
        _outline(one.center - Vec2(0, 0.18f * height), 0.62f * height), Color().with_alpha(0.12f * one.alpha));
    canvas.polyline(
        outline, std::max(1.5f, 0.04f * height), (is_past ? GOLD : NEXT_EDGE).with_alpha(0.9f * one.alpha), true);
    _draw_text(canvas, std::to_string(one.tier), one.center, NUMBERS, std::floor(0.46f * height),
        Color().with_alpha(one.alpha), std::max(2.f, std::floor(0.07f * height)),
        Color(0.04f, 0.06f, 0.2f, 0.85f * one.alpha));
}

static void _draw_main(Canvas& canvas, const Hexagon& main)
{
    constexpr float CAPTION_WIDTH_RATIO = 0.6f, CAPTION_MAX_SIZE = 12, CAPTION_MIN_SIZE = 7, TIER_SIZE_RATIO = 0.32f;
    constexpr float BORDER_WIDTH = 3;
    static const Font BOLD{.bold = true};
    for (const auto& [larger, opacity] : {std::pair(1.05f, 0.1f), {1.1f, 0.07f}, {1.15f, 0.04f}})
        canvas.polygon(_outline(main.center, larger * main.height), GOLD.with_alpha(opacity));
    const auto body = _outline(main.center, 0.97f * main.height);
    canvas.polygon(body, FILL_COLOR);
    canvas.polyline(body, BORDER_WIDTH, GOLD, true);

    const std::string caption = tr("PALIER");
    float size = CAPTION_MAX_SIZE;
    // Translations differ in length, so the caption shrinks a point at a time. It stops at 7 even
    // if it is still too wide.
    while (size > CAPTION_MIN_SIZE && text_size(caption, BOLD, size).x > CAPTION_WIDTH_RATIO * main.width())
        size--;
    const auto at = [&](float height) { return main.center + Vec2(0, height * main.height); };
    _draw_text(canvas, caption, at(-0.2f), BOLD, size, Color().with_alpha(0.8f));
    _draw_text(canvas, std::to_string(main.tier), at(0.08f), NUMBERS, std::floor(TIER_SIZE_RATIO * main.height), {});
}

void HexTierBadge::draw(Canvas& canvas)
{
    const auto chain = HexTierBadge::chain(size(), _tier, _last_tier, _scroll);
    if (chain.empty())
        return;
    // The outermost hexagons may start inside the badge and end outside it, so they are cut off
    // until the matching pop().
    canvas.push_clip({{}, size()});
    _draw_rod(canvas, chain);
    for (const Hexagon& one : chain)
        if (one.role != Hexagon::MAIN)
            _draw_small(canvas, one);
    _draw_main(canvas, chain[0]);
    canvas.pop();
}
