/*
 * Holds the object of a preview, turns it and finds a camera view that contains it. The show
 * methods clear the mount before they fill it; an emote is played with or without a pawn and,
 * after its end, built again in its still pose. frame encloses the visible corners, or the space
 * that a moving look needs. `reframed` tells the owner when to call it again, while a timer drives
 * the rotation.
 */
#include "game/belongings/looks/cosmetic_preview_stage.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "engine/world/world_view.h"
#include "game/belongings/looks/emote_effect.h"
#include "game/belongings/looks/framing.h"
#include "game/belongings/looks/pawn_skins.h"
#include "game/belongings/looks/wound_toy.h"
#include "game/interface/widgets/kit/part.h"
#include "game/table/board/camera/slow_motion.h"
#include "game/table/board/dice/die.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/pawns/pawn_portrait.h"
#include "game/table/board/pawns/pawn_skin_look.h"
#include "game/table/board/table/board_meshes.h"
#include <glm/gtc/constants.hpp>

CosmeticPreviewStage::CosmeticPreviewStage() : _front(add<Node3D>()), _mount(add_part<Node3D>(_front, "Mount"))
{
    _front.set_rotation({0, glm::pi<float>(), 0}); // pawns look along −z
    _next_picture.timeout.connect(this, &CosmeticPreviewStage::_turn);
}

void CosmeticPreviewStage::clear()
{
    _mount.free_children();
    // _turn leaves its rotation in the mount, and the next look must not inherit it.
    _mount.set_transform(Mat4(1));
    _emote.clear();
    _is_at_rest = _is_die = false;
}

/// Draws the look with a finer outline. The one for the board would be too thick here.
Node3D& CosmeticPreviewStage::_put_on_stage(std::unique_ptr<Node> look)
{
    auto& shown = static_cast<Node3D&>(_mount.add_child(std::move(look)));
    draw_finely(shown);
    return shown;
}

void CosmeticPreviewStage::show_look(const CosmeticPreviewPayload& payload, int camp_seat)
{
    switch (payload.kind) {
    case CosmeticPreviewPayload::SKIN:
        return show_skin(payload.id, camp_seat);
    case CosmeticPreviewPayload::YARD:
        return show_yard(payload.id, camp_seat);
    case CosmeticPreviewPayload::DICE:
        return show_die(DiceCatalog::shared().find(payload.id));
    case CosmeticPreviewPayload::EMOTE:
        return show_emote(payload.id, payload.shows_pawn(), camp_seat);
    }
}

void CosmeticPreviewStage::show_skin(const std::string& skin_id, int camp_seat)
{
    clear();
    _camp_seat = std::clamp(camp_seat, 0, BoardConfig::PLAYER_COUNT - 1);
    const auto mesh = drawn_pawn_skin(skin_id, _camp_seat).mesh;
    // If there is no mesh for the skin, the portrait of the seat's pawn takes its place.
    auto pawn = std::make_unique<MeshInstance>(mesh ? mesh : PawnLooks::portrait_of(_camp_seat));
    pawn->set_surface_material(
        0, PawnSkinLook::camp_surface_material(*pawn->mesh(), service<PawnLooks>().material(_camp_seat)));
    _shown = _put_on_stage(std::move(pawn));
}

void CosmeticPreviewStage::show_yard(const std::string& yard_id, int camp_seat)
{
    clear();
    _camp_seat = std::clamp(camp_seat, 0, BoardConfig::PLAYER_COUNT - 1);
    auto yard = std::make_unique<MeshInstance>(board_meshes::yard(_camp_seat));
    yard->set_scale(YARD_PREVIEW_SCALE);
    yard->set_rotation({0, -glm::half_pi<float>(), 0}); // as its owner sees it
    if (const ToyPlan* plan = Toy::plan_of(yard_id))
        yard->add<WoundToy>(*plan, _camp_seat, true).pose(plan->still_at);
    _shown = _put_on_stage(std::move(yard));
}

void CosmeticPreviewStage::show_die(const DiceSkinDefinition* skin)
{
    clear();
    if (!skin)
        return;
    auto die = std::make_unique<MeshInstance>(Die3D::get_die_mesh());
    const auto materials = Die3D::skin_materials(*skin);
    die->set_surface_material(0, materials[0]);
    die->set_surface_material(1, materials[1]);
    die->set_scale(DIE_PREVIEW_SIZE);
    die->set_position({0, DIE_PREVIEW_HEIGHT, 0});
    const Vec3 tilt = glm::radians(Vec3(-24, 30, 12));
    // The product applies from right to left: the resting pose first, then the tilts around z, y
    // and x.
    die->set_orientation(glm::angleAxis(tilt.x, Vec3(1, 0, 0)) * glm::angleAxis(tilt.y, UP)
        * glm::angleAxis(tilt.z, Vec3(0, 0, 1)) * Die3D::resting_basis(5));
    // The die bypasses _put_on_stage, so draw_finely isn't applied to it.
    _shown = static_cast<Node3D&>(_mount.add_child(std::move(die)));
    _is_die = true;
}

void CosmeticPreviewStage::show_emote(const std::string& emote_id, bool shows_pawn, int camp_seat)
{
    // show_skin also stores the seat, which _play needs even without a pawn. _emote is set last,
    // because clear() empties it.
    show_skin("", camp_seat);
    if (!shows_pawn)
        clear();
    _emote = emote_id;
    _play();
}

void CosmeticPreviewStage::replay_emote()
{
    if (!_emote.empty())
        _play();
}

void CosmeticPreviewStage::_play()
{
    // An emote that is still there is removed first, so that two never play at once.
    if (_effect)
        std::ignore = _effect->parent()->take_child(*_effect);
    auto scene = scenes::build(std::string(EmoteEffect::SCENES) + _emote);
    if (!scene)
        return;
    _effect = static_cast<EmoteEffect&>(_put_on_stage(std::move(scene)));
    // Only an emote that has finished leads to the still pose, not one removed while it plays. The
    // lambda keeps its own pointer, as _effect may refer to another emote by then.
    _effect->leaving.connect(this, [this, effect = _effect.get()] {
        if (!effect->is_animation_playing())
            _show_still_pose();
    });
    _effect->play({.player_id = _camp_seat, .pawn = _shown.get()});
    // Playing may create further parts, which need the fine outline too. The emote may also be
    // gone already, hence the check.
    if (_effect)
        draw_finely(*_effect);
    _is_at_rest = false;
    reframed.emit();
}

/// Shows the emote in its still pose after it has ended, so that the stage isn't empty.
Task<> CosmeticPreviewStage::_show_still_pose()
{
    // The old emote is still leaving at this point. During the wait, a replay may have begun or
    // the stage may have been cleared, so both are checked afterwards.
    co_await next_frame();
    if (_effect || _emote.empty())
        co_return;
    _play();
    stand_still();
    // _play has reset this flag and emitted `reframed` for a moving emote. Setting it now and
    // emitting again makes frame use the corners of the still pose.
    _is_at_rest = true;
    reframed.emit();
}

void CosmeticPreviewStage::stand_still()
{
    if (_effect)
        _effect->show_still();
}

/// Returns the corners of the boxes around all visible parts.
std::vector<Vec3> CosmeticPreviewStage::_corners() const
{
    std::vector<Vec3> corners;
    for (const auto* part : _mount.all<Node3D>()) {
        const Bounds box = part->own_bounds();
        const auto* shown = dynamic_cast<const MeshInstance*>(part);
        // Corners are relative to the mount, so its current rotation doesn't change them.
        const Mat4 place = glm::inverse(_mount.global_transform()) * part->global_transform();
        // Parts that are transparent or shrunk to almost nothing would widen the view without
        // being seen. An even scale of 0.01 gives a determinant of 1e-6, which is the limit.
        if (box.is_empty() || (shown && shown->tint().a == 0) || std::abs(glm::determinant(place)) < 1e-6f)
            continue;
        // Each bit of i picks one side of an axis: i = 5 means to.x, from.y and to.z.
        for (int i = 0; i < 8; i++)
            corners.emplace_back(place
                * Vec4(i & 1 ? box.to.x : box.from.x, i & 2 ? box.to.y : box.from.y, i & 4 ? box.to.z : box.from.z, 1));
    }
    return corners;
}

void CosmeticPreviewStage::frame(Camera& eye, float aspect, bool stands_still) const
{
    constexpr float VIEW_YAW_DEG = -38, EMOTE_YAW_DEG = -14; // pawns are seen from the side, emotes from the front
    constexpr float VIEW_PITCH_DEG = 36, YARD_PITCH_DEG = 50;
    constexpr float AROUND_PAWN = 0.2f, STRIKING = 0.3f, HIGH = 0.42f; // the space that an emote needs
    constexpr int SIDES = 12;
    std::vector<Vec3> points = _corners();
    if (points.empty())
        return;
    // Both start at 0, so the mount's origin is always within the range.
    Vec3 most(0), least(0);
    for (const Vec3 point : points) {
        most = glm::max(most, point);
        least = glm::min(least, point);
    }
    // The larger extent to either side counts, since a turn swaps the sides: x from -0.3 to 0.1
    // gives 0.3.
    const Vec3 reach = glm::max(most, -least);
    const bool is_yard = reach.x > most.y;
    if (!stands_still && !_is_at_rest) { // what rotates needs the space of a cylinder
        // An emote gets a fixed radius and height, because its corners describe just the present
        // moment.
        const float radius = _emote.empty() ? std::max(reach.x, reach.z) * 1.1f : _shown ? AROUND_PAWN : STRIKING;
        points.clear();
        // The first 12 points form the lower ring and the others the upper one; 1 and 13 lie above
        // each other.
        for (int i = 0; i < 2 * SIDES; i++) {
            const float angle = glm::two_pi<float>() * float(i) / SIDES;
            const float height = i < SIDES ? least.y : _emote.empty() ? most.y : HIGH;
            points.push_back(Vec3(std::sin(angle), 0, std::cos(angle)) * radius + UP * height);
        }
    }
    // Only the half turn of _front is applied. With the mount's rotation, the view would sway as
    // the look turns.
    for (Vec3& point : points)
        point = Vec3(_front.transform() * Vec4(point, 1));
    const float yaw = is_yard || _is_die ? 0 : _emote.empty() ? VIEW_YAW_DEG : EMOTE_YAW_DEG;
    frame_points(eye, points, yaw, is_yard ? YARD_PITCH_DEG : VIEW_PITCH_DEG, aspect);
}

// Turning -------------------------------------------------------------------------------------------------------------

void CosmeticPreviewStage::set_auto_spin(double degrees_per_second)
{
    _spin = degrees_per_second;
    _next_picture.stop();
    if (_spin == 0 || !is_shown())
        return;
    // Starting from the present keeps the time spent standing still from being turned through in
    // one leap.
    _turned_at = tree().clock().microseconds();
    _next_picture.start(0);
}

/// Draws the next picture only when it differs visibly from the last one.
void CosmeticPreviewStage::_turn()
{
    const std::int64_t now = tree().clock().microseconds();
    // The angle follows from the time that has passed, so the speed doesn't depend on how often
    // pictures are drawn: 26 degrees per second make 1.3 degrees in 50 ms.
    const double turned = glm::radians(_spin) * double(now - std::exchange(_turned_at, now)) / 1e6;
    // The remainder stays within half a turn either way, so the float doesn't lose precision
    // during a long preview.
    if (_shown)
        _mount.set_rotation({0, std::remainder(_mount.rotation().y + float(turned), glm::two_pi<float>()), 0});
    const auto* view = WorldView::around(*this);
    // A quarter of the view's height serves as the look's radius. At a height of 400 and 26
    // degrees per second, its edge moves by about 0.454 * 100 = 45 a second. Without a view, the
    // timer tries again after 0.1 s.
    const float radius = view ? view->size().y / 4 : 100;
    _next_picture.start(view ? next_picture_after(*view, float(std::abs(glm::radians(_spin))) * radius) : 0.1);
}
