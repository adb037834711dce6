#include "game/interface/settings/settings_manager.h"
#include "tests/table/board/table.h"

namespace {

/// How a pawn looks in one frame.
struct Seen {
    bool is_there = false;
    Vec3 foot{0};
    Vec3 scale{1};

    explicit Seen(const PawnFigure* figure = nullptr)
    {
        if (!figure || !figure->mesh_root.is_shown())
            return;
        const Mat4 place = figure->mesh_node->global_transform();
        is_there = true;
        foot = Vec3(place[3]);
        scale = {glm::length(Vec3(place[0])), glm::length(Vec3(place[1])), glm::length(Vec3(place[2]))};
    }
    /// Returns the pawn's radius at that height, or 0 above its head.
    float radius(float height) const
    {
        const float own = (height - foot.y) / scale.y;
        return scale.x * (own < 0.035f ? 0.068f : own < 0.06f ? 0.05f : own < 0.11f ? 0.042f : own < 0.2f ? 0.054f : 0);
    }
};

}

/// Returns how deep one pawn is inside another, above the board. Small overlaps between a head and a foot are
/// invisible, so they don't count.
static float _overlap(const Seen& a, const Seen& b)
{
    if (!a.is_there || !b.is_there)
        return 0;
    const float apart = glm::length(Vec2(a.foot.x - b.foot.x, a.foot.z - b.foot.z));
    float deepest = 0;
    for (float height = std::max({a.foot.y, b.foot.y, 0.f}) + 0.03f; a.radius(height) > 0 && b.radius(height) > 0;
        height += 0.01f)
        deepest = std::max(deepest, a.radius(height) + b.radius(height) - apart);
    return deepest;
}

static Task<> _show_off(ShownPawn, CaptureInfo, double)
{
    co_await seconds(0.3);
}

/// Checks every frame, for all ways in which pawns can move.
TEST(Choreography, PawnsNeverPassThroughEachOtherOrJump)
{
    enum Manner { STEPS, JUMPS, REDUCED, EMOTES };
    BoardTable table;
    auto& settings = table.tree.start_service<SettingsManager>();
    for (const Manner manner : {STEPS, JUMPS, REDUCED, EMOTES}) {
        settings.reduce_motion_enabled = manner == REDUCED;
        settings.pawn_motion_mode = manner == JUMPS ? PawnMotionStyle::JUMP : PawnMotionStyle::STEP;
        table.open(2);
        if (manner == EMOTES)
            table.pawns().capture_emote_hook = _show_off;
        std::array<Seen, 16> before;
        int moving_frames = 0;
        for (int frame = 0; frame < 60 * 400; frame++) {
            table.tree.step(1.0 / 60);
            for (int id = 0; id < 16; id++) {
                const Seen now(table.pawns().get_pawn_body(id));
                const Seen last = std::exchange(before[std::size_t(id)], now);
                // With reduced motion, hostages change their places immediately.
                const bool is_hostage = table.pawns().shown_pawns().find(id)->state == PawnState::CAPTURED;
                if (now.is_there && last.is_there && !(manner == REDUCED && is_hostage))
                    ASSERT_LT(glm::distance(now.foot, last.foot), 0.3f) << manner << ": " << id << " at " << frame;
                moving_frames += now.foot != last.foot;
                for (int other = 0; other < id; other++)
                    ASSERT_LT(_overlap(now, before[std::size_t(other)]), 0.05f)
                        << manner << ": " << id << " in " << other << " at " << frame;
            }
        }
        EXPECT_GT(moving_frames, 1000) << manner;
    }
}
