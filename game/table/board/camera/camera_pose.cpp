#include "game/table/board/camera/camera_pose.h"
#include <glm/gtc/constants.hpp>
#include <glm/trigonometric.hpp>

/// The tangent of half the lens's angle below which nobody sees any perspective.
static constexpr float FLAT = 0.01f;

namespace {

/// A pose, described by its picture.
struct Sight {
    float yaw, pitch, distance; ///< of the eye, seen from its target
    float reach; ///< half the picture's height at the target
    float tangent; ///< of half the lens's angle, 0 if orthographic
};

}

static Sight _sight_of(const CameraPose& pose, float aspect)
{
    const Vec3 to_eye = pose.eye - pose.aim;
    const float distance = glm::length(to_eye);
    const Camera::Lens& lens = pose.lens;
    const float tangent = lens.is_orthographic ? 0 : std::tan(glm::radians(lens.fov) / 2);
    const float height = lens.keeps_width ? lens.size / aspect : lens.size;
    return {std::atan2(to_eye.x, to_eye.z), std::asin(to_eye.y / distance), distance,
        lens.is_orthographic ? height / 2 : distance * tangent, tangent};
}

CameraPose blended(const CameraPose& from, const CameraPose& to, float share, float aspect)
{
    if (share <= 0 || share >= 1)
        return share <= 0 ? from : to;
    const Sight a = _sight_of(from, aspect);
    const Sight b = _sight_of(to, aspect);
    const float yaw = a.yaw + std::remainder(b.yaw - a.yaw, glm::two_pi<float>()) * share;
    const float pitch = std::lerp(a.pitch, b.pitch, share);
    const float reach = a.reach * std::pow(b.reach / a.reach, share);
    const float tangent = std::lerp(a.tangent, b.tangent, share);
    const bool is_flat = tangent < FLAT;
    const float distance = is_flat ? std::lerp(a.distance, b.distance, share) : reach / tangent;

    CameraPose pose{{}, glm::mix(from.aim, to.aim, share), to.lens};
    pose.eye = pose.aim + orbit_offset(yaw, pitch, distance);
    pose.lens.is_orthographic = is_flat;
    pose.lens.size = 2 * reach;
    pose.lens.keeps_width = false;
    pose.lens.fov = glm::degrees(2 * std::atan(tangent));
    pose.lens.shift = glm::mix(from.lens.shift, to.lens.shift, share);
    // From far away, the depth buffer would be too coarse to separate marks on the board from the board.
    pose.lens.near = std::max(to.lens.near, distance - 20);
    pose.lens.far = distance + to.lens.far;
    return pose;
}
