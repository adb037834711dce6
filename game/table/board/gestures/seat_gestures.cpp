/*
 * Stores a requested skin or emote in its seat's slot and starts it as soon as the seat's pawns
 * are free. _start_pending tries both slots; if something stays behind, the single task
 * _play_when_quiet keeps trying for the whole table. Running motions are kept by pawn id, emotes
 * in _emotes and skin changes in _changes, and both drive the same visual pivot, so one has to end
 * before the other begins. A departing pawn has its emote cut short through stop_emote.
 */
#include "game/table/board/gestures/seat_gestures.h"
#include "engine/scene/tree.h"
#include "game/interface/widgets/motion/motion.h"
#include "game/ludo/match/game_events.h"
#include "game/ludo/match/turns/turn_manager.h"
#include "game/ludo/rules/player_palette.h"
#include "game/table/board/effects/skin_swap_fx.h"
#include "game/table/board/gestures/pawn_emote_moves.h"
#include "game/table/board/pawns/capture_locks.h"
#include "game/table/board/pawns/pawn_controller.h"
#include "game/table/board/pawns/pawn_looks.h"
#include "game/table/board/pawns/pawn_skin_look.h"
#include <glm/gtc/constants.hpp>

static constexpr double SWAP_SHRINK_SECONDS = 0.14;
static constexpr double SWAP_GROW_SECONDS = 0.24;

void SeatGestures::ready()
{
    _pawns.departing.connect(this, [this](const Pawn& pawn) { stop_emote(pawn.id); });
}

void SeatGestures::reset()
{
    // Cancelled first, so that the task can't start a request while the seats are being cleared.
    _waiting.cancel();
    for (Seat& seat : _seats) {
        if (seat.prop)
            seat.prop->queue_free();
        seat = {};
    }
    _emotes = {};
    _changes = {};
}

bool SeatGestures::is_performing(int pawn_id) const
{
    // Both arrays have 16 places, so the id has to be from 0 to 15.
    return _emotes[std::size_t(pawn_id)].is_running() || _changes[std::size_t(pawn_id)].is_running();
}

// Pending requests ----------------------------------------------------------------------------------------------------

void SeatGestures::_start_pending(int player)
{
    Seat& seat = _seats[std::size_t(player)];
    // The skin goes first, because a waiting skin holds back the seat's emote. std::exchange
    // empties the slot before the call, so a listener that makes a new request during it doesn't
    // have that request erased afterwards.
    if (seat.next_skin && _may_swap_skin(player))
        _swap_skin(player, *std::exchange(seat.next_skin, {}));
    if (seat.next_emote && _may_play_emote(player))
        _play_emote(player, *std::exchange(seat.next_emote, {}));
    // One task serves all seats. When that task itself calls this method it is still running, so
    // no second one starts.
    if ((seat.next_skin || seat.next_emote) && !_waiting.is_running())
        _waiting = _play_when_quiet();
}

Task<> SeatGestures::_play_when_quiet()
{
    const auto waits = [](const Seat& seat) { return seat.next_skin || seat.next_emote; };
    while (std::ranges::any_of(_seats, waits)) {
        // The end of a presentation is signalled. Other obstacles, such as a busy pawn or an
        // effect on a socket, are checked again every 0.1 seconds.
        if (service<TurnManager>().is_presenting())
            co_await service<GameEvents>().presentation_busy_changed;
        else
            co_await seconds(0.1);
        for (int player = 0; player < BoardConfig::PLAYER_COUNT; player++)
            _start_pending(player);
    }
}

// Skins ---------------------------------------------------------------------------------------------------------------

void SeatGestures::set_player_skin_mesh(int player, const PawnSkin& skin)
{
    if (!skin.mesh)
        return;
    _seats[std::size_t(player)].skin = skin;
    for (PawnFigure* pawn : _pawns.get_pawn_bodies_for_seat(player))
        _dress(*pawn, player);
}

bool SeatGestures::swap_player_skin(int player, PawnSkin skin, bool animate)
{
    // Replaces a skin that is still waiting. Unlike set_player_skin_mesh, this accepts a skin
    // without a mesh, which brings back the plain look.
    _seats[std::size_t(player)].next_skin = {std::move(skin), animate};
    _start_pending(player);
    // True means that the change has begun; skin_swapped tells when the pawns wear the skin.
    return !has_pending_skin_swap(player);
}

bool SeatGestures::_may_swap_skin(int player) const
{
    // Effects and marks on a pawn's socket fit its present skin, so the change waits until they are gone. Only a lock
    // can be moved to fit another skin.
    const auto is_free = [this](const PawnFigure* pawn) {
        const int locks = pawn->socket.at(CaptureLocks::NAME) ? 1 : 0;
        // A lock alone makes 1 child and 1 lock, which is free. A lock and an effect make 2
        // children, so the swap waits.
        return !_pawns.is_busy(pawn->pawn_id) && pawn->socket.child_count() == locks;
    };
    return !service<TurnManager>().is_presenting()
        && std::ranges::all_of(_pawns.get_pawn_bodies_for_seat(player), is_free);
}

void SeatGestures::_dress(PawnFigure& pawn, int player)
{
    // Reads the seat's stored skin, so callers have to store the new one before they dress a pawn.
    const PawnSkin& skin = get_seat_skin(player);
    MeshInstance* body = PawnFigure::find_mesh_instance(pawn.mesh_root);
    if (!body)
        return;
    const auto mesh = skin.mesh ? skin.mesh : PawnLooks::mesh_of(player);
    // Moves the lock by the difference between the tops of the two meshes: from 0.5 to 0.6 it
    // rises by 0.1. This has to come before set_mesh, while the body still has the old mesh.
    if (auto* lock = pawn.socket.at<Node3D>(CaptureLocks::NAME))
        lock->set_position(lock->position() + UP * (mesh->bounds().to.y - body->mesh()->bounds().to.y));
    body->set_mesh(mesh);
    body->set_surface_material(0, PawnSkinLook::camp_surface_material(*mesh, service<PawnLooks>().material(player)));
    body->set_surface_material(1, skin.material);
}

Task<> SeatGestures::_swap_skin(int player, SkinSwap swap)
{
    _seats[std::size_t(player)].skin = std::move(swap.skin);
    const auto pawns = _pawns.get_pawn_bodies_for_seat(player);
    if (!swap.animate || Motion::reduced())
        for (PawnFigure* pawn : pawns)
            _dress(*pawn, player);
    else {
        const std::vector<const Node3D*> bodies(pawns.begin(), pawns.end());
        SkinSwapFx::play_for_bodies(&_pawns, bodies, PlayerPalette::shared().main(player));
        for (PawnFigure* pawn : pawns) {
            // The old motions end here, so that they don't pull against the new tween, whose first
            // step also takes back any lean or height they left.
            _emotes[std::size_t(pawn->pawn_id)].kill();
            pawn->bouncing.kill();
            auto change = tween(pawn->visual_pivot);
            change.position(Vec3(0)).rotation(Vec3(0)).scale({1.25f, 0.05f, 1.25f});
            // The mesh is exchanged when the pawn is squashed to a twentieth of its height, which
            // hides the jump between the shapes.
            change.over(SWAP_SHRINK_SECONDS).curve(QUAD_IN).call([this, pawn, player] { _dress(*pawn, player); });
            change.scale(1).over(SWAP_GROW_SECONDS).curve(BACK_OUT);
            _changes[std::size_t(pawn->pawn_id)] = change;
        }
        // The extra 0.02 seconds let the tweens dress the pawns before the signal. The pawns are
        // still growing then, and _changes holds back an emote until they are done.
        co_await seconds(SWAP_SHRINK_SECONDS + 0.02);
    }
    skin_swapped.emit(player);
}

// Emotes --------------------------------------------------------------------------------------------------------------

bool SeatGestures::play_seat_emote(int player, SeatEmote emote)
{
    _seats[std::size_t(player)].next_emote = std::move(emote);
    _start_pending(player);
    return !has_pending_seat_emote(player);
}

bool SeatGestures::_may_play_emote(int player) const
{
    // An emote that is already running doesn't count as an obstacle: the new one replaces it.
    const auto is_free = [this](const PawnFigure* pawn) {
        const auto effects = pawn->socket.children();
        return !_pawns.is_busy(pawn->pawn_id) && !_changes[std::size_t(pawn->pawn_id)].is_running()
            && std::ranges::none_of(effects, [](const Node* node) { return node->is_in_group(EMOTE_EFFECTS); });
    };
    return !has_pending_skin_swap(player) && std::ranges::all_of(_pawns.get_pawn_bodies_for_seat(player), is_free);
}

bool SeatGestures::is_seat_emote_playing(int player) const
{
    // Also true for the 0.1 seconds in which stop_emote straightens a pawn, since that motion is
    // kept in _emotes too.
    return std::ranges::any_of(_pawns.get_pawn_bodies_for_seat(player),
        [this](const PawnFigure* pawn) { return _emotes[std::size_t(pawn->pawn_id)].is_running(); });
}

void SeatGestures::_play_emote(int player, const SeatEmote& emote)
{
    const bool is_reduced = Motion::reduced();
    int index = 0;
    for (PawnFigure* pawn : _pawns.get_pawn_bodies_for_seat(player)) {
        Tween& motion = _emotes[std::size_t(pawn->pawn_id)];
        motion.kill();
        pawn->bouncing.kill();
        // Captured pawns get the reduced form, which neither leans nor hops.
        const bool is_caged = _pawns.shown_pawns().find(pawn->pawn_id)->state == PawnState::CAPTURED;
        // The index delays the pawns one after the other: 0, 0.07, 0.14 and 0.21 seconds for four
        // of them.
        motion = PawnEmoteMoves::build(pawn->visual_pivot, emote.move,
            {index++, LudoBoardLayout::CENTER - pawn->position(), _room_around(*pawn), is_reduced || is_caged});
    }
    Seat& seat = _seats[std::size_t(player)];
    // A seat shows one prop at a time, so that of an interrupted emote goes now instead of at its
    // own end.
    if (seat.prop)
        seat.prop->queue_free();
    const double length = is_reduced ? PawnEmoteMoves::REDUCED_DURATION : PawnEmoteMoves::duration_of(emote.move);
    seat.prop =
        PawnEmoteMoves::spawn_prop(_pawns, emote.prop, _pawns.board_manager->seat_world_position(player), length + 0.2);
    seat_emote_started.emit(player, emote.id);
}

/// Pawns that stand close to others lean less, so that they don't pass through each other.
float SeatGestures::_room_around(const PawnFigure& pawn) const
{
    constexpr float WIDTH = 0.146f;
    constexpr float REACH = 0.2f; ///< of the deepest bow
    float room = 1;
    for (const Pawn& other : _pawns.shown_pawns())
        if (const PawnFigure* body = _pawns.get_pawn_body(other.id); body && body != &pawn)
            room = std::min(room, (glm::distance(body->position(), pawn.position()) - WIDTH) / REACH);
    // Bodies closer than WIDTH give a negative share, which would lean them the wrong way.
    return std::max(room, 0.f);
}

/// Ends the emote with a short movement instead of a jump.
void SeatGestures::stop_emote(int pawn_id)
{
    constexpr double LENGTH = 0.1;
    Tween& motion = _emotes[std::size_t(pawn_id)];
    PawnFigure* pawn = _pawns.get_pawn_body(pawn_id);
    if (!motion.is_running() || !pawn)
        return;
    motion.kill();
    Node3D& pivot = pawn->visual_pivot;
    const Vec3 turned = pivot.rotation();
    // Brings the yaw to within half a turn of 0. A spin stopped at 7 radians turns back by about
    // 0.72 instead of unwinding a whole turn.
    pivot.set_rotation({turned.x, std::remainder(turned.y, glm::two_pi<float>()), turned.z});
    motion = tween(pivot).position(Vec3(0)).rotation(Vec3(0)).scale(1).over(LENGTH).curve(QUAD_OUT);
}
