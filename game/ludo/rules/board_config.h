#pragma once
#include "game/ludo/rules/pawn.h"
#include <array>

/// The geometry of the board: a ring that all seats share, and each seat's own lane to the centre.
struct BoardConfig {
    static constexpr int RING_SIZE = 52;
    static constexpr int HOME_LANE_LENGTH = 6; ///< including the centre
    static constexpr int PLAYER_COUNT = 4;
    static constexpr int PAWNS_PER_PLAYER = 4;
    static constexpr int MAX_CONSECUTIVE_ROLLS = 3; ///< the turn ends if the last of them grants another one
    static constexpr int BARRIER_MIN_PAWNS = 2;
    static constexpr int ENTRY_DICE_VALUE = 6; ///< brings a pawn out of its yard
    static constexpr int HOME_ENTRY_PROGRESS = RING_SIZE - 1; ///< of the lane's first cell
    static constexpr int FINISH_PROGRESS = HOME_ENTRY_PROGRESS + HOME_LANE_LENGTH - 1;
    static constexpr int SEGMENT = RING_SIZE / PLAYER_COUNT;
    /// Offsets of the safe cells within each quarter of the ring.
    static constexpr std::array SAFE_RING_OFFSETS{8};

    static constexpr bool is_seat(int seat) { return seat >= 0 && seat < PLAYER_COUNT; }
    /// Returns the seats that this many players use. Two players sit opposite each other.
    static Seats seats_for(int player_count)
    {
        return player_count == 2 ? Seats{0, 2} : player_count == 3 ? Seats{0, 1, 2} : Seats{0, 1, 2, 3};
    }
    /// Returns the ring cell on which the seat's pawns start.
    static constexpr int get_player_offset(int seat) { return seat * SEGMENT; }
    static constexpr std::array<int, PLAYER_COUNT> get_player_offsets()
    {
        return {0, SEGMENT, 2 * SEGMENT, 3 * SEGMENT};
    }
    static constexpr bool is_start_ring_index(int ring_index) { return ring_index >= 0 && ring_index % SEGMENT == 0; }
    /// Sorted: 8, 21, 34, 47.
    static constexpr std::array<int, PLAYER_COUNT * SAFE_RING_OFFSETS.size()> get_safe_ring_indices()
    {
        std::array<int, PLAYER_COUNT * SAFE_RING_OFFSETS.size()> cells{};
        auto cell = cells.begin();
        for (const int offset : get_player_offsets())
            for (const int place : SAFE_RING_OFFSETS)
                *cell++ = (offset + place) % RING_SIZE;
        std::sort(cells.begin(), cells.end());
        return cells;
    }
    /// The cell that a seat's pawn stands on after `progress` steps on the ring.
    static constexpr int ring_index_of(int seat, int progress)
    {
        const int index = (get_player_offset(seat) + progress) % RING_SIZE;
        return index < 0 ? index + RING_SIZE : index;
    }

    /// Returns the state of a pawn that has left its yard.
    static constexpr PawnState state_at(int progress)
    {
        return progress >= FINISH_PROGRESS    ? PawnState::FINI
            : progress >= HOME_ENTRY_PROGRESS ? PawnState::HOME_LANE
                                              : PawnState::RING;
    }

    /// True if each field of the pawn is within its range. Together they may still be invalid: see
    /// RuleEngine::is_progress_valid_for_state().
    static constexpr bool is_in_range(const Pawn& pawn)
    {
        return is_seat(pawn.player) && pawn.state >= PawnState::MAISON && pawn.state <= PawnState::CAPTURED
            && pawn.progress >= -1 && pawn.progress <= FINISH_PROGRESS && pawn.captor_id >= -1
            && pawn.captor_id < PLAYER_COUNT;
    }

    /// New pawns are in their yard.
    static Pawn create_pawn(int id, int seat) { return {.id = id, .player = seat}; }
    static PawnList create_player_pawns(int seat, int id_offset)
    {
        PawnList pawns;
        for (int slot = 0; slot < PAWNS_PER_PLAYER; slot++)
            pawns.add(create_pawn(id_offset + slot, seat));
        return pawns;
    }
};

/// Whether the match ends when the first seat has finished. Not used by the rules: see WinFormat.
enum class GameEndMode { FIRST_TO_FINISH, FULL_RANKING };
