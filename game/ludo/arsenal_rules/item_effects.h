#pragma once
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/rules/pawn_move_planner.h"

// Where items can be used, and what using one does.

/// The item that is being used, and what it is used on.
struct ItemUse {
    const ItemDefinition& item;
    int target = -1; ///< a ring cell or a pawn id, depending on the item; -1 for none
    int second_target = -1; ///< the cell of the second portal
    DicePool& dice_pool;
};

/// The effect of one kind of item.
class ItemEffect {
public:
    virtual ~ItemEffect() = default;
    /// Returns why the item can't be used now, or an empty text if it can.
    virtual std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const = 0;
    /// Returns the ring cells or pawn ids that the item can be used on.
    virtual std::vector<int> targets(const ArsenalSession& session, const ItemTurn& turn) const { return {}; }
    /// Only called if the check passes.
    virtual ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const = 0;
};

struct MineEffect : ItemEffect {
    static constexpr int REACH = 6; ///< the highest value of a die
    static CellSet valid_cells(const ArsenalSession& session, const ItemTurn& turn);
    /// Returns those of the cells that an opponent can reach with one die.
    static CellSet reachable_cells(int seat, const PawnList& pawns, CellSet cells);

    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    std::vector<int> targets(const ArsenalSession& session, const ItemTurn& turn) const override;
    ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const override;
};

struct TurboEffect : ItemEffect {
    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const override;
};

/// The effect of an item that is used on a pawn.
struct PawnItemEffect : ItemEffect {
    virtual Ids eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const = 0;
    /// Returns the event that tells of the use. `pawn` must be one of the eligible pawns.
    virtual Json use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const = 0;

    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    std::vector<int> targets(const ArsenalSession& session, const ItemTurn& turn) const final;
    ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const final;
};

struct ReverserEffect : PawnItemEffect {
    /// The results of playing each die on the pawn while it moves backwards.
    using Plans = Few<DieChoicePlan, 16>;
    static Plans plans(const Pawn& pawn, const ArsenalSession& session, const ItemTurn& turn);
    /// Returns where these moves would lead, the nearest first, as objects with "value", "ring_index", "capture" and
    /// "legal". The cell is -1 for a die that can't be played.
    static Json preview_landings(const Pawn& pawn, const ArsenalSession& session, const ItemTurn& turn);

    Ids eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const override;
    Json use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const override;
};

struct ShieldEffect : PawnItemEffect {
    Ids eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const override;
    Json use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const override;
};

struct FreezeAttackEffect : PawnItemEffect {
    /// Returns the seat's pawns on the ring.
    static Ids attackers(const ItemTurn& turn);

    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    Ids eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const override;
    Json use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const override;
};

struct DeviceEffect : ItemEffect {
    static CellSet valid_cells(const ArsenalSession& session, const ItemTurn& turn);
    /// Returns the number of steps between two cells, the shorter way.
    static int ring_gap(int a, int b);
    static CellSet portal_partner_cells(const ArsenalSession& session, const ItemTurn& turn, int first_cell);

    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    std::vector<int> targets(const ArsenalSession& session, const ItemTurn& turn) const override;
    ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const override;
};

/// The effects of all items.
struct ItemEffectRegistry {
    /// Returns null for an empty slot or an unknown item.
    static const ItemEffect* find(ItemId item);
};
