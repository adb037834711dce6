#include "game/table/board/camera/view_insets.h"
#include <algorithm>
#include <glm/geometric.hpp>

Sides widest(const Sides& a, const Sides& b)
{
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

Rect free_rect_for(Vec2 view, const Sides& insets)
{
    const Vec2 from = glm::clamp(Vec2(insets.left, insets.top), Vec2(0), view);
    const Vec2 rest = view - from;
    return {from, rest - glm::clamp(Vec2(insets.right, insets.bottom), Vec2(0), rest)};
}

Rect board_square_in(const Rect& free)
{
    const Vec2 size(shorter_side(free.size));
    return {free.center() - size * 0.5f, size};
}

/// Returns the largest increase of an inset.
static float _raise(const Sides& from, const Sides& to)
{
    return std::max({to.left - from.left, to.top - from.top, to.bottom - from.bottom});
}

/// Increases the inset that costs the board the least until the board clears the obstacle.
static Sides _clear_of(const Rect& obstacle, Vec2 view, const Sides& insets)
{
    constexpr float CENTER_PENALTY = 0.5f; // weight of an off-centre board against a smaller one
    constexpr float SHARE_BESIDE_DICE = 0.6f; // of the width in landscape, where thrown dice lie beside the board
    constexpr float SAME = 0.01f;
    const auto raised = [&](float sides, float top, float bottom) {
        return widest(insets, {sides, top, sides, bottom});
    };
    const Vec2 past = obstacle.end();
    const Vec2 before = view - obstacle.position;
    Sides best;
    float best_score = -1e30f;
    for (const Sides& trial :
        {raised(past.x, 0, 0), raised(0, past.y, 0), raised(before.x, 0, 0), raised(0, 0, before.y)}) {
        const Rect free = free_rect_for(view, trial);
        const float width = view.x > view.y ? SHARE_BESIDE_DICE * free.size.x : free.size.x;
        const float score = std::min(width, free.size.y) - CENTER_PENALTY * glm::distance(free.center(), view * 0.5f);
        const bool is_as_good = score >= best_score - SAME && _raise(insets, trial) < _raise(insets, best);
        if (score > best_score + SAME || is_as_good) {
            best = trial;
            best_score = score;
        }
    }
    return best;
}

Sides solve_view_insets(Vec2 view, std::span<const Rect> obstacles, const Sides& base)
{
    constexpr float SLIVER = 2; // less than the gap that obstacles bring along
    constexpr float BESIDE_BOARD = 0.05f; // share of the width on each side where at most the board's frame lies
    constexpr int MAX_PASSES = 6;
    Sides insets = base;
    insets.left = insets.right = std::max(base.left, base.right);

    std::vector<Rect> clipped;
    for (const Rect& obstacle : obstacles)
        if (const Rect part = obstacle.intersection({{}, view}); shorter_side(part.size) > SLIVER)
            clipped.push_back(part);
    std::ranges::sort(clipped, std::greater(), [](const Rect& rect) { return rect.size.x * rect.size.y; });

    for (int pass = 0; pass < MAX_PASSES; pass++) {
        const Sides before = insets;
        for (const Rect& obstacle : clipped) {
            const Rect square = board_square_in(free_rect_for(view, insets));
            const Vec2 edge(BESIDE_BOARD * square.size.x, SLIVER);
            const Rect board{square.position + edge, square.size - 2.f * edge};
            if (!board.is_empty() && !board.intersection(obstacle).is_empty())
                insets = _clear_of(obstacle, view, insets);
        }
        if (insets == before)
            break;
    }
    return insets;
}
