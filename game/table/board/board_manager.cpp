/*
 * Translates the state of pawns, given as seat, progress and slot, into positions on the board.
 * Track positions come from the static layout, while yards, sanctuaries and prisons are read from
 * the nodes of the board scene, whose children are indexed by seat. setup() has to run before
 * anything that reaches those nodes. The overlays are also attached to anchors of that scene.
 */
#include "game/table/board/board_manager.h"
#include "engine/base/log.h"
#include "game/table/board/table/prison.h"

using Layout = LudoBoardLayout;

void BoardManager::setup(BoardRoot& board, const Seats& active_seats)
{
    _board = board;
    BoardModel::setup(active_seats);
}

// Checks that a board is assigned and that the static layout is consistent. It doesn't look at the
// nodes of the board.
bool BoardManager::validate_board() const
{
    if (!_board) {
        log_warning("BoardManager: aucun plateau assigné.");
        return false;
    }
    const auto errors = Layout::validate();
    if (!errors.empty())
        log_warning("BoardManager: LudoBoardLayout invalide :\n - {}", fmt::join(errors, "\n - "));
    return errors.empty();
}

Cell BoardManager::cell_of(const Pawn& pawn)
{
    // A finished pawn's own progress is ignored in favour of the fixed last step.
    if (pawn.state == PawnState::FINI)
        return Layout::cell_of(pawn.player, BoardConfig::FINISH_PROGRESS);
    if (pawn.state == PawnState::RING || pawn.state == PawnState::HOME_LANE)
        return Layout::cell_of(pawn.player, pawn.progress);
    log_error("BoardManager.cell_of: état {} non géré (MAISON n'est pas une case de chemin, voir "
              "cell_world_position()).",
        int(pawn.state));
    return {};
}

// Relies on each group having its children in the order of the seats. Null covers both an invalid
// seat and a child of another type.
static Node3D* _of_seat(const Node3D& group, int seat)
{
    return BoardConfig::is_seat(seat) ? dynamic_cast<Node3D*>(&group.child(seat)) : nullptr;
}

Vec3 BoardManager::_slot(const Node3D& group, int seat, int slot)
{
    const Node3D* places = _of_seat(group, seat);
    if (!places)
        return Layout::CENTER;
    // A slot beyond the last place shares it: with four places, slot 6 becomes 3.
    return static_cast<Node3D&>(places->child(std::clamp(slot, 0, places->child_count() - 1))).position();
}

Vec3 BoardManager::cell_world_position(const Pawn& pawn, const Ids& siblings) const
{
    switch (pawn.state) {
    case PawnState::CAPTURED:
        if (BoardConfig::is_seat(pawn.captor_id)) {
            // Siblings are taken out of the count, and capture_slot() gets the same list, so slot
            // and count belong together. With three hostages, one of them a sibling, the place is
            // worked out for two.
            const int count = RuleEngine::get_captives_of(pawn.captor_id, all_pawns).size() - siblings.size();
            return capture_position(pawn.captor_id, capture_slot(pawn, siblings), count);
        }
        [[fallthrough]]; // files can contain hostages without a captor: they wait in their yard
    case PawnState::MAISON:
        return _slot(_board->yards_root, pawn.player, slot_of(pawn));
    case PawnState::FINI:
        return _slot(_board->sanctuaries_root, pawn.player, slot_of(pawn));
    case PawnState::RING:
    case PawnState::HOME_LANE:
        break;
    }
    return world_position_for_progress(pawn.player, pawn.progress);
}

Vec3 BoardManager::capture_position(int captor, int slot, int count) const
{
    const Node3D* cell = _of_seat(_board->capture_zones_root, captor);
    // The place is relative to the captor's cell. The fourth component of 1 makes the transform
    // apply the cell's offset as well as its rotation.
    return cell ? Vec3(cell->transform() * Vec4(prison::place_of(slot, count), 1)) : Layout::CENTER;
}

Vec3 BoardManager::world_position_for_progress(int seat, int progress) const
{
    return Layout::center_of(Layout::cell_of(seat, progress));
}

Vec3 BoardManager::facing_direction_for_progress(const Pawn& pawn) const
{
    if (pawn.progress < 0)
        return Vec3(0);
    // The first cell of the track has no predecessor, so the pawn is taken to come from its place
    // in the yard.
    const Vec3 from = pawn.progress == 0 ? _slot(_board->yards_root, pawn.player, slot_of(pawn))
                                         : world_position_for_progress(pawn.player, pawn.progress - 1);
    Vec3 direction = world_position_for_progress(pawn.player, pawn.progress) - from;
    direction.y = 0;
    // Normalizing a vector of length zero would give NaN, so two points that coincide on the
    // ground give no direction.
    return glm::length(direction) > 0.0001f ? glm::normalize(direction) : Vec3(0);
}

Vec3 BoardManager::seat_world_position(int seat) const
{
    const Node3D* anchor = _of_seat(_board->yard_anchors_root, seat);
    return anchor ? anchor->global_position() : Layout::CENTER;
}

Node3D* BoardManager::get_sticker_spawn_point(int seat) const
{
    Node3D* point = _of_seat(_board->sticker_spawn_points_root, seat);
    if (!point)
        log_warning("BoardManager: StickerSpawnPoint introuvable pour seat={}.", seat);
    return point;
}

static Node3D* _replace(Node3D& anchor, std::string_view name, std::unique_ptr<Node3D> overlay)
{
    if (auto* former = anchor.at(name))
        former->queue_free();
    if (!overlay)
        return nullptr;
    // The name is what later calls use to find and remove this overlay, so it must be the one
    // looked up above.
    overlay->set_name(std::string(name));
    return static_cast<Node3D*>(&anchor.add_child(std::move(overlay)));
}

// The overlay is owned by this call until an anchor takes it, so it is destroyed if the seat has
// none.
void BoardManager::set_yard_overlay(int seat, std::unique_ptr<Node3D> overlay)
{
    if (Node3D* anchor = _of_seat(_board->yard_anchors_root, seat))
        _replace(*anchor, "YardOverlay", std::move(overlay));
    else
        log_warning("BoardManager: ancre de yard introuvable pour seat={}.", seat);
}

// The anchor owns the overlay. The returned pointer is only for access, and is null if the overlay
// was just removed.
Node3D* BoardManager::set_arena_overlay(std::unique_ptr<Node3D> overlay)
{
    return _replace(_board->arena_anchor, "ArenaOverlay", std::move(overlay));
}

bool BoardManager::has_arena() const
{
    return _board->arena_anchor.at("ArenaOverlay") != nullptr;
}
