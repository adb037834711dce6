/*
 * Draws the marks that pawns wear for a shield, a reversal or frost. The scale of a mark is the
 * product of cell pitch, pawn size and an animated share, and `set_share` is the one place that
 * combines them after construction. `ensure_mark` creates a mark, fits it to the pawn and pops it
 * in; `move` then sets the looping parts directly from the clock.
 */
#include "game/table/arsenal/board/pawn_marks.h"
#include "game/interface/widgets/motion/motion.h"

using marks::add_part;

/// Above the selection ring of the pawn.
static constexpr Vec3 ON_GROUND{0, 0.1f, 0};

PawnMark::PawnMark(std::string name)
{
    set_name(std::move(name));
    set_scale(marks::CELL_PITCH);
}

void PawnMark::fit(const PawnFigure& pawn)
{
    _pawn_size = pawn.size();
    // Applies the new size with the current share, so a mark that is still popping in doesn't
    // jump.
    set_share(_share);
}

void PawnMark::set_share(double share)
{
    _share = float(share);
    set_scale(marks::CELL_PITCH * _pawn_size * _share);
}

void PawnMark::pop_in()
{
    if (!Motion::reduced())
        tween(this).value(0.2, 1, [this](double share) { set_share(share); }).over(0.35).curve(BACK_OUT);
}

ShieldMark::ShieldMark(float height, bool is_preview)
    : PawnMark(std::string(is_preview ? PREVIEW : NAME)),
      _ground(add_part(*this, "Ground", marks::flat_ring(0.42f, 0.52f), ON_GROUND))
{
    const Color color = marks::SHIELD_COLOR.lightened(is_preview ? 0.55f : 0);
    _ground.set_tint(color);
    auto& bubble = add_part(*this, "Bubble", marks::bubble(is_preview), {0, 0.5f * height, 0}, color);
    // In cells: a pawn 1 cell high gets a radius of 0.56, one of 0.8 the minimum of 0.5.
    const float radius = std::max(0.5f, 0.56f * height);
    bubble.set_scale(radius * Vec3(1, std::max(1.f, 0.52f * height / radius), 1));
}

void ShieldMark::move(double time)
{
    // The name tells a preview from a real shield; only the preview pulses.
    if (name() != PREVIEW)
        return;
    const float breath = 1 + 0.06f * float(std::sin(5 * time));
    _ground.set_scale({breath, 1, breath});
}

void ShieldMark::burst()
{
    if (Motion::reduced()) {
        queue_free();
        return;
    }
    // Gives up the name by which `ensure_mark` looks for a shield, so a new one can be added while
    // this one bursts.
    set_name("BurstShield");
    const auto set = [this](double share) { set_share(share); };
    auto bursting = tween(this);
    bursting.value(1, 1.5, set).over(0.1).curve(QUAD_OUT).then();
    bursting.value(1.5, 0, set).over(0.12).curve(QUAD_IN).call([this] { queue_free(); });
}

// The height is unused, but `ensure_mark` passes it to each kind of mark.
ReverseMark::ReverseMark(float)
    : PawnMark(std::string(NAME)),
      _dashes(add_part(*this, "Dashes", arsenal_shapes::round_arrows(), ON_GROUND))
{
}

void ReverseMark::move(double time)
{
    _dashes.set_rotation({0, float(1.6 * time), 0});
}

FrostMark::FrostMark(float height)
    : PawnMark(std::string(NAME)),
      _badge(add_part(*this, "Badge", arsenal_shapes::floating_snowflake())),
      _badge_height(height + 0.28f)
{
    add_part(*this, "Ring", arsenal_shapes::frost_ring(), ON_GROUND);
    // Puts the badge above the head before the first frame.
    move(0);
}

void FrostMark::move(double time)
{
    _badge.set_position({0, _badge_height + 0.04f * float(std::sin(3 * time)), 0});
    _badge.set_rotation({0, 0.4f + float(1.4 * time), 0});
}
