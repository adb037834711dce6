/*
 * Derives the picture from two things: where the node stands and which lens it has. `project`,
 * `is_behind`, `ray` and `units_at` build on `view_matrix`, and all but `is_behind` also on
 * `projection_matrix`, with the aspect ratio of the surrounding `WorldView`. The matrices are
 * worked out anew at each call, so they follow the node and the lens at once.
 */
#include "engine/world/camera.h"
#include "engine/world/world_view.h"
#include <glm/gtc/matrix_transform.hpp>

void Camera::set_lens(const Lens& lens)
{
    if (lens == _lens)
        return;
    _lens = lens;
    changed();
}

void Camera::set_fov(float degrees)
{
    Lens lens = _lens;
    lens.fov = degrees;
    set_lens(lens);
}

void Camera::make_current()
{
    if (auto* view = WorldView::around(*this))
        view->set_camera(*this);
}

bool Camera::is_current() const
{
    const auto* view = WorldView::around(*this);
    return view && view->camera() == this;
}

Mat4 Camera::view_matrix() const
{
    // The scale of the camera and of its ancestors must not distort the picture.
    Mat4 place = global_transform();
    // The shift is added after the axes have length 1, so it is in world units whatever the scale.
    for (int i = 0; i < 3; i++)
        place[i] = Vec4(glm::normalize(Vec3(place[i])), 0);
    place[3] += place[0] * _lens.shift.x + place[1] * _lens.shift.y;
    return glm::inverse(place);
}

Mat4 Camera::projection_matrix(float aspect) const
{
    if (!_lens.is_orthographic)
        return glm::perspective(glm::radians(_lens.fov), aspect, _lens.near, _lens.far);
    const float half = _lens.size / 2;
    // With a size of 10 and an aspect of 2, the picture shows 20 by 10 world units, or 10 by 5 if
    // the width is kept.
    const Vec2 reach = _lens.keeps_width ? Vec2(half, half / aspect) : Vec2(half * aspect, half);
    return glm::ortho(-reach.x, reach.x, -reach.y, reach.y, _lens.near, _lens.far);
}

static Vec2 _picture_size(const Camera& camera)
{
    const auto* view = WorldView::around(camera);
    const Vec2 size = view ? view->size() : Vec2(0);
    // Without a view, or before it has a size, a square of 1 keeps the callers from dividing by
    // zero.
    return size.x > 0 && size.y > 0 ? size : Vec2(1);
}

Vec2 Camera::project(Vec3 point) const
{
    const Vec2 size = _picture_size(*this);
    const Vec4 clip = projection_matrix(size.x / size.y) * view_matrix() * Vec4(point, 1);
    // Behind a perspective camera w is negative and the result is mirrored, so check `is_behind`
    // first.
    const Vec2 share = Vec2(clip.x, -clip.y) / (std::abs(clip.w) > 1e-6f ? clip.w : 1e-6f);
    return (share * 0.5f + 0.5f) * size;
}

bool Camera::is_behind(Vec3 point) const
{
    return (view_matrix() * Vec4(point, 1)).z > -_lens.near;
}

Ray Camera::ray(Vec2 point) const
{
    const Vec2 size = _picture_size(*this);
    const Vec2 share(point.x / size.x * 2 - 1, 1 - point.y / size.y * 2);
    const Mat4 back = glm::inverse(view_matrix());
    const Mat4 lens = projection_matrix(size.x / size.y);
    // The projection only scales x and y, so its inverse is a division.
    const Vec2 across(share.x / lens[0][0], share.y / lens[1][1]);
    if (_lens.is_orthographic)
        return {Vec3(back * Vec4(across, 0, 1)), -glm::normalize(Vec3(back[2]))};
    // A w of 0 turns the direction without moving it.
    return {Vec3(back[3]), glm::normalize(Vec3(back * Vec4(across, -1, 0)))};
}

float Camera::units_at(Vec3 point) const
{
    const Vec2 size = _picture_size(*this);
    const Vec4 clip = projection_matrix(size.x / size.y) * view_matrix() * Vec4(point, 1);
    // An orthographic w is 1: a height of 500 and a kept height of 10 give 50.
    return projection_matrix(size.x / size.y)[1][1] * size.y / 2 / std::max(clip.w, 1e-6f);
}

std::unique_ptr<Node3D> Camera::copy_self() const
{
    auto copy = std::make_unique<Camera>();
    copy->_lens = _lens;
    return copy;
}
