#pragma once
#include "game/ludo/rules/few.h"
#include <string_view>
#include <utility>

/// Where a pawn is. The numbers are used in saved games and messages.
enum class PawnState {
    MAISON, ///< in its own yard, progress -1
    RING, ///< on the shared ring, progress 0 to 50
    HOME_LANE, ///< in its own lane, progress 51 to 55
    FINI, ///< at the centre, progress 56
    CAPTURED, ///< held by the seat `captor_id`, progress -1
};

/// Returns an empty text for an invalid state.
constexpr std::string_view name_of(PawnState state)
{
    constexpr std::string_view NAMES[] = {"MAISON", "RING", "HOME_LANE", "FINI", "CAPTURED"};
    return state >= PawnState::MAISON && state <= PawnState::CAPTURED ? NAMES[int(state)] : "";
}

struct Pawn {
    int id = -1; ///< seat × 4 + slot, 0 to 15
    int player = -1;
    PawnState state = PawnState::MAISON;
    int progress = -1; ///< steps from the seat's own start cell
    int captor_id = -1;

    bool operator==(const Pawn&) const = default;
};

/// The pawns of a match, in board order. References to entries stay valid as long as the list exists and no entry is
/// removed. To simulate moves, copy the list.
struct PawnList : Few<Pawn, 16> {
    using Few::Few;

    Pawn* find(int id) { return const_cast<Pawn*>(std::as_const(*this).find(id)); }
    const Pawn* find(int id) const
    {
        // On a full board, the index of each pawn is its id.
        if (id >= 0 && id < size() && (*this)[id].id == id)
            return &(*this)[id];
        const Pawn* found = std::find_if(begin(), end(), [id](const Pawn& pawn) { return pawn.id == id; });
        return found == end() ? nullptr : found;
    }
};
