#include "game/table/board/pawns/seat_pawn_view.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/table/board/camera/slow_motion.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/pawns/pawn_skin_look.h"
#include <glm/trigonometric.hpp>

SeatPawnView::SeatPawnView(int turns) : _turns(turns)
{
    // Seen from above, like pawns on a table. The sign on the pawn's head shows that it turns.
    Camera& eye = *world()->camera();
    eye.set_position({0, 1.12f, 1.2f});
    eye.look_at({0, 0.34f, 0});
    eye.set_fov(36); // the pawn grows a little beyond its size when it appears
    _next_picture.timeout.connect(this, &SeatPawnView::_turn);
}

void SeatPawnView::show_pawn(int seat, const std::string& skin_id, bool animate)
{
    const std::string key = fmt::format("{}|{}", seat, skin_id);
    if (std::exchange(_key, key) == key)
        return;
    auto pawn = scenes::build(PawnLooks::SCENES[std::size_t(seat)]);
    auto& look = static_cast<Node3D&>(*pawn);
    MeshInstance& body = *PawnFigure::find_mesh_instance(look);
    auto* skins = skin_id.empty() ? nullptr : find_service<PawnSkins>();
    if (const PawnSkin skin = skins ? skins->get_skin_visual_for_item(skin_id, seat) : PawnSkin(); skin.mesh) {
        body.set_mesh(skin.mesh);
        body.set_surface_material(
            0, PawnSkinLook::camp_surface_material(*skin.mesh, service<PawnLooks>().material(seat)));
        body.set_surface_material(1, skin.material);
        _sign = nullptr;
    } else {
        body.set_mesh(PawnLooks::portrait_body());
        _sign = &add_part<MeshInstance>(body, "Sign", PawnLooks::portrait_sign_of(seat));
    }
    stand_up(std::unique_ptr<Node3D>(static_cast<Node3D*>(pawn.release())), seat);
    _pop_in.kill();
    mount().set_scale(1);
    mount().set_rotation({0, glm::radians(REST_YAW_DEGREES), 0});
    _degrees_left = 0;
    wake();
    if (!animate || !Motion::loops())
        return;
    mount().set_scale(0.05f);
    _pop_in = tween(mount()).scale(1).over(POP_IN_SECONDS).curve(BACK_OUT);
}

void SeatPawnView::clear()
{
    _key.clear();
    _next_picture.stop();
    _pop_in.kill();
    remove();
}

void SeatPawnView::wake()
{
    if (!has_pawn() || !Motion::loops())
        return;
    _degrees_left = 360 * _turns + std::fmod(_degrees_left, 360); // so that it ends facing the player
    if (!_next_picture.is_running()) {
        _turning_since = tree().clock().microseconds();
        _turn();
    }
}

/// Draws the next picture once the pawn has visibly turned, and for all pawns at the same time.
void SeatPawnView::_turn()
{
    constexpr double LONGEST = 1.0 / 8;
    const std::int64_t now = tree().clock().microseconds();
    const double turned = double(now - std::exchange(_turning_since, now)) / 1e6 * SPIN_DEGREES_PER_SECOND;
    _degrees_left = Motion::loops() ? std::max(0.0, _degrees_left - turned) : 0;
    const float yaw = glm::radians(-float(_degrees_left));
    if (_sign)
        _sign->set_rotation({0, yaw, 0});
    else
        mount().set_rotation({0, glm::radians(REST_YAW_DEGREES) + yaw, 0});
    if (_degrees_left == 0)
        return;
    const float radius = size().y / 8; // of the sign on its head
    const double span = std::min(next_picture_after(*world(), glm::radians(SPIN_DEGREES_PER_SECOND) * radius), LONGEST);
    const double wait = span - std::fmod(double(now) / 1e6, span);
    _next_picture.start(wait < span / 2 ? wait + span : wait); // rounding may make the timer fire a moment early
}
