/*
 * Keeps one badge for each frozen pawn and holds it above the pawn's head on the screen.
 * `show_frozen` takes the complete list of ids, not a change, and adds or removes badges until
 * `_badges` matches it. `_follow_board` projects each head through the camera, both after such an
 * update and at the start of every frame once `ready` has connected it.
 */
#include "game/table/arsenal/hud/frozen_badges.h"
#include "engine/scene/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/world/world_view.h"
#include "game/interface/theme/ink.h"
#include "game/table/arsenal/hud/item_glyph.h"
#include "game/table/board/pawns/pawn_controller.h"

FrozenBadges::FrozenBadges()
{
    place(anchors::FULL);
    set_pointer_mode(PointerMode::IGNORE);
}

void FrozenBadges::ready()
{
    tree().frame_started.connect(this, &FrozenBadges::_follow_board);
}

void FrozenBadges::show_frozen(const std::vector<int>& pawn_ids)
{
    // The pointer leaves the map in the same pass that queues its badge for deletion, so
    // `_follow_board` can't reach a deleted badge.
    std::erase_if(_badges, [&](const auto& badge) {
        const bool is_gone = std::ranges::find(pawn_ids, badge.first) == pawn_ids.end();
        if (is_gone)
            badge.second->queue_free();
        return is_gone;
    });
    for (const int id : pawn_ids)
        if (!_badges.contains(id))
            _badges[id] = &_make();
    // Places new badges at once instead of leaving them at their initial position until the next
    // frame.
    _follow_board();
}

Control& FrozenBadges::_make()
{
    constexpr Color ICE{0.86f, 0.96f, 1};
    auto& badge = add<PanelBox>();
    StyleBox box = StyleBox::flat(ICE, 999);
    box.border = Sides::all(2);
    box.border_color = ink::DARK;
    box.margin = {3, 1, 7, 1};
    badge.override_theme("panel", box);
    auto& row = badge.add<Row>(2);
    // The comma operator adds the icon first, then yields the label, so `text` refers to the
    // label.
    auto& text = (row.add<ItemGlyph>(ItemId::GEL, 18.f), row.add<Label>("Gelé", "Caption"));
    text.override_theme("text", ink::DARK);
    text.override_theme("text_size", 12.f);
    for (Control* part : std::initializer_list<Control*>{&badge, &row, &text})
        part->set_pointer_mode(PointerMode::IGNORE);
    badge.set_size(badge.minimum_size());
    return badge;
}

/// Only moves what is already drawn, so a still board costs nothing.
void FrozenBadges::_follow_board()
{
    constexpr float ABOVE = 1.25f * LudoBoardLayout::CELL_PITCH;
    // Without a camera every badge is hidden by the loop below.
    const Camera* eye = _badges.empty() || !is_in_tree() ? nullptr : WorldView::camera_on(*this);
    for (const auto& [id, badge] : _badges) {
        const PawnFigure* figure = eye && pawns ? pawns->get_pawn_body(id) : nullptr;
        const Vec3 head = figure ? figure->ground.global_position() + UP * ABOVE : Vec3(0);
        const bool is_seen = figure && !eye->is_behind(head);
        badge->set_visible(is_seen);
        // Centres the badge and rests its lower edge on the point: a 60 by 20 badge for a head at
        // (200, 100) goes to (170, 80).
        if (is_seen)
            badge->set_visual_offset(glm::round(eye->project(head) - badge->size() * Vec2(0.5f, 1)));
    }
}
