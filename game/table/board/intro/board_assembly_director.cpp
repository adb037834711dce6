/*
 * Moves yards and pawns away from their places before a match, and animates them back. `setup`
 * must come first, as it records where each yard rests. The hiding methods note each pawn's rest
 * height, and the animating ones keep their tweens, so that `restore_all` can end the show at any
 * moment.
 */
#include "game/table/board/intro/board_assembly_director.h"
#include "engine/world/mesh_instance.h"
#include "game/interface/widgets/motion/sounds.h"
#include "game/table/board/table/board_meshes.h"

// Too small to be seen, yet not zero, because a zero scale would make a transform that can't be
// inverted.
static constexpr float SNAP_SCALE = 0.001f;

static void _set_height(Node3D& node, float height)
{
    node.set_position({node.position().x, height, node.position().z});
}

void BoardAssemblyDirector::setup(BoardRoot& board, PawnController& pawns)
{
    _board = board;
    _pawns = pawns;
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++)
        _yard_rest_world_positions[std::size_t(seat)] = _yard(seat).position();
}

Node3D& BoardAssemblyDirector::_yard(int seat) const
{
    // A yard is found by its position among the anchors, so their order must follow the seats.
    return static_cast<Node3D&>(_board->yard_anchors_root.child(seat));
}

void BoardAssemblyDirector::snap_offscreen(const Seats& seats)
{
    for (const int seat : seats) {
        _leave_imprint(seat);
        _yard(seat).set_position(get_yard_rest_world_position(seat) + UP * offscreen_height);
        _yard(seat).hide();
    }
    _hide_pawns(seats, 0);
}

/// Lays a dark copy of the yard in its place, because the board is hollow below its yards.
void BoardAssemblyDirector::_leave_imprint(int seat)
{
    constexpr Color SHADE{0.07f, 0.08f, 0.2f};
    auto& imprint = _board->add<MeshInstance>(board_meshes::yard(seat));
    imprint.set_transform(_yard(seat).transform());
    imprint.set_position(get_yard_rest_world_position(seat) - UP * 0.012f);
    imprint.set_tint(SHADE);
    imprint.set_casts_shadow(false);
    _imprints.push_back(imprint);
}

void BoardAssemblyDirector::sink_pawns(const Seats& seats, float depth)
{
    _hide_pawns(seats, depth);
}

void BoardAssemblyDirector::_hide_pawns(const Seats& seats, float depth)
{
    _board->flags_root.hide(); // they mark pawns, which are hidden
    for (const int seat : seats)
        for (PawnFigure* body : _pawns->get_pawn_bodies_for_seat(seat)) {
            // A pawn that is already hidden keeps the rest height noted first. With a rest height
            // of 0.5 and a depth of 0.18 it goes to 0.32; noting 0.32 on a second call would sink
            // it to 0.14 and later restore it to the wrong height.
            const auto found =
                std::ranges::find(_hidden_pawn_bodies, body, [](const HiddenPawn& pawn) { return pawn.body.get(); });
            const float rest_height = found == _hidden_pawn_bodies.end() ? body->position().y : found->rest_height;
            if (found == _hidden_pawn_bodies.end())
                _hidden_pawn_bodies.push_back({*body, rest_height});
            _set_height(*body, rest_height - depth);
            body->set_scale(SNAP_SCALE);
        }
}

double BoardAssemblyDirector::drop_seat(int seat, double sfx_pitch)
{
    Node3D& yard = _yard(seat);
    yard.show();
    _tweens.push_back(tween(yard)
            .position(get_yard_rest_world_position(seat))
            .over(yard_drop_duration)
            .curve(yard_landing_trans)
            .call([this, sfx_pitch] {
                // Read when the yard lands, so switching the sound off during the drop still
                // works.
                if (play_landing_sfx)
                    Sounds::play("sfx_board_assembly_toc", sfx_pitch);
            }));
    return yard_drop_duration;
}

void BoardAssemblyDirector::reveal_pawns(int seat, double delay)
{
    // Only the scale is animated. That suits pawns hidden at depth 0; sunken ones need
    // `emerge_pawns`, which also raises them.
    for (PawnFigure* body : _pawns->get_pawn_bodies_for_seat(seat))
        _tweens.push_back(tween(*body).scale(1).delay(delay).over(pawn_reveal_duration).curve(BACK_OUT));
}

double BoardAssemblyDirector::emerge_pawns(double delay, double duration)
{
    for (const auto& [body, rest_height] : _hidden_pawn_bodies)
        if (body)
            _tweens.push_back(tween(*body).scale(1).height(rest_height).delay(delay).over(duration).curve(BACK_OUT));
    return _hidden_pawn_bodies.empty() ? 0 : delay + duration;
}

void BoardAssemblyDirector::restore_all()
{
    // Tweens must end before anything is put back, or they would go on moving it. The lists are
    // emptied as they are read, so a second call finds no old entries.
    for (Tween& motion : std::exchange(_tweens, {}))
        motion.kill();
    for (int seat = 0; seat < BoardConfig::PLAYER_COUNT; seat++) {
        _yard(seat).set_position(get_yard_rest_world_position(seat));
        _yard(seat).show();
    }
    _board->flags_root.show();
    for (const auto& imprint : std::exchange(_imprints, {}))
        if (imprint)
            imprint->queue_free();
    for (const auto& [body, rest_height] : std::exchange(_hidden_pawn_bodies, {}))
        if (body) {
            body->set_scale(1);
            _set_height(*body, rest_height);
        }
}
