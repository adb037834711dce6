#pragma once
#include "engine/base/json.h"

/// The events of the arsenal in GameEvents::freestyle_event and in messages. Each is a JSON object with one of these
/// names as its "type" and the keys listed next to it. The values of `seat`, `owner`, `player` and `victim_player` are
/// seats, those of `ring_index`, `from_ring`, `to_ring`, `from`, `to` and `cells` are ring cells. Keys in brackets are
/// secret: only the seat concerned receives them. `blocked` is true if a shield absorbed the attack. `captor_id` is the
/// seat that holds the victim, or -1 if the victim has returned to its yard.
namespace arsenal_event {

inline constexpr const char* ITEM_GRANTED = "item_granted"; ///< seat, item_id, slot, source: "start" or "box"
/// seat, item_id, slot, target: cell, pawn or -1 (secret for a mine). The events of its effect follow.
inline constexpr const char* ITEM_ACTIVATED = "item_activated";
inline constexpr const char* ITEM_CHOICE_REQUIRED = "item_choice_required"; ///< seat, (item_id), ring_index
/// seat, action: "replace" or "refuse", slot, (item_id, when refused), dropped_item_id
inline constexpr const char* ITEM_CHOICE_RESOLVED = "item_choice_resolved";
inline constexpr const char* BOX_TAKEN = "box_taken"; ///< ring_index, seat
inline constexpr const char* BOX_RESPAWNED = "box_respawned"; ///< ring_index

inline constexpr const char* MINE_PLACED = "mine_placed"; ///< seat, (ring_index)
inline constexpr const char* MINE_MOVED = "mine_moved"; ///< seat, (from, to)
inline constexpr const char* MINE_EXPIRED = "mine_expired"; ///< owner, (ring_index)
/// owner, ring_index, victim_pawn_id, victim_player, blocked; unless blocked: old_state, old_progress, new_state,
/// new_progress, captor_id
inline constexpr const char* MINE_TRIGGERED = "mine_triggered";

inline constexpr const char* DEVICE_PLACED = "device_placed"; ///< seat, kind, cells
inline constexpr const char* DEVICE_TRIGGERED = "device_triggered"; ///< kind, owner, ring_index, pawn_id, blocked
inline constexpr const char* DEVICE_EXPIRED = "device_expired"; ///< kind, owner, cells
/// pawn_id, player, kind, from_progress, to_progress, steps, shortened: whether something stopped the pawn earlier
inline constexpr const char* FORCED_MOVE = "forced_move";
inline constexpr const char* FORCED_CAPTURE = "forced_capture"; ///< pawn_id, victim_pawn_id, victim_player, captor_id

inline constexpr const char* PORTAL_OFFERED = "portal_offered"; ///< pawn_id, player, from_ring, to_ring, to_progress
/// pawn_id, player, from_ring, to_ring, reason: "destination_occupied" or "progress_jump"
inline constexpr const char* PORTAL_BLOCKED = "portal_blocked";
inline constexpr const char* PORTAL_DECLINED = "portal_declined"; ///< pawn_id, player, ring_index
/// pawn_id, player, owner, from_ring, to_ring, from_progress, to_progress
inline constexpr const char* PORTAL_TRAVERSED = "portal_traversed";

inline constexpr const char* DICE_BOOSTED = "dice_boosted"; ///< seat, before, after: lists of values
inline constexpr const char* REVERSE_APPLIED = "reverse_applied"; ///< seat, pawn_id
inline constexpr const char* REVERSE_ENDED = "reverse_ended"; ///< seat, pawn_id
inline constexpr const char* SHIELD_APPLIED = "shield_applied"; ///< seat, pawn_id
inline constexpr const char* SHIELD_ABSORBED = "shield_absorbed"; ///< pawn_id, player, source: the item that hit it
inline constexpr const char* SHIELD_EXPIRED = "shield_expired"; ///< seat, pawn_id
inline constexpr const char* PAWN_FROZEN = "pawn_frozen"; ///< pawn_id, player, source: "glace" or "gel"
inline constexpr const char* FREEZE_ENDED = "freeze_ended"; ///< seat, pawn_id, reason: "turn_end" or "captured"

}
