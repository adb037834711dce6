#pragma once
#include "game/ludo/rules/few.h"
#include <string_view>
#include <utility>

/// Where a pawn is. The numbers travel in saves and messages.
enum class PawnState {
    MAISON, ///< in its own yard, progress -1
    RING, ///< on the shared ring, progress 0 to 50
    HOME_LANE, ///< in its own lane, progress 51 to 55
    FINI, ///< at the centre, progress 56
    CAPTURED, ///< held by the seat `captor_id`, progress -1
};

/// Empty for a number that is no state.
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

/// The pawns of a match, in board order. Whoever owns the list can hand out references to its entries: they stay where
/// they are. A simulation is a plain copy.
struct PawnList : Few<Pawn, 16> {
    using Few::Few;

    Pawn* find(int id) { return const_cast<Pawn*>(std::as_const(*this).find(id)); }
    const Pawn* find(int id) const
    {
        // A full board holds each pawn at the place of its id.
        if (id >= 0 && id < size() && (*this)[id].id == id)
            return &(*this)[id];
        const Pawn* found = std::find_if(begin(), end(), [id](const Pawn& pawn) { return pawn.id == id; });
        return found == end() ? nullptr : found;
    }
};
