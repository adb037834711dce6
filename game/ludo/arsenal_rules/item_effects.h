#pragma once
#include "game/ludo/arsenal_rules/arsenal_session.h"
#include "game/ludo/rules/pawn_move_planner.h"

// Where items can be used, and what using one does.

/// An item in use.
struct ItemUse {
    const ItemDefinition& item;
    int target = -1;
    int second_target = -1; ///< the other one of two portals
    DicePool& dice_pool;
};

/// What one kind of item does.
class ItemEffect {
public:
    /// Nothing for no item and for unknown ones.
    static const ItemEffect* of(ItemId item);

    virtual ~ItemEffect() = default;
    /// Why it cannot be used now; empty when it can.
    virtual std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const = 0;
    /// Cells or pawns.
    virtual std::vector<int> targets(const ArsenalSession& session, const ItemTurn& turn) const { return {}; }
    /// Asked only when the check passes.
    virtual ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const = 0;
};

struct MineEffect : ItemEffect {
    static constexpr int REACH = 6; ///< of one die
    static CellSet valid_cells(const ArsenalSession& session, const ItemTurn& turn);
    /// Those of the cells that an opponent can reach with one die.
    static CellSet reachable_cells(int seat, const PawnList& pawns, CellSet cells);

    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    std::vector<int> targets(const ArsenalSession& session, const ItemTurn& turn) const override;
    ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const override;
};

struct TurboEffect : ItemEffect {
    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const override;
};

/// What is used on a pawn.
struct PawnItemEffect : ItemEffect {
    virtual Ids eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const = 0;
    /// `pawn` is one of them.
    virtual Json use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const = 0;

    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    std::vector<int> targets(const ArsenalSession& session, const ItemTurn& turn) const final;
    ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const final;
};

struct ReverserEffect : PawnItemEffect {
    /// What each of the dice would do with the pawn once it moves backwards.
    using Plans = Few<DieChoicePlan, 16>;
    static Plans plans(const Pawn& pawn, const ArsenalSession& session, const ItemTurn& turn);
    /// Where that would take it, the nearest first.
    static Json preview_landings(const Pawn& pawn, const ArsenalSession& session, const ItemTurn& turn);

    Ids eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const override;
    Json use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const override;
};

struct ShieldEffect : PawnItemEffect {
    Ids eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const override;
    Json use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const override;
};

struct FreezeAttackEffect : PawnItemEffect {
    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    Ids eligible_pawns(const ArsenalSession& session, const ItemTurn& turn) const override;
    Json use_on(const Pawn& pawn, ArsenalSession& session, const ItemTurn& turn) const override;
};

struct DeviceEffect : ItemEffect {
    static CellSet valid_cells(const ArsenalSession& session, const ItemTurn& turn);
    /// Cells between two cells, the shorter way.
    static int ring_gap(int a, int b);
    static CellSet portal_partner_cells(const ArsenalSession& session, const ItemTurn& turn, int first_cell);

    std::string_view check(const ArsenalSession& session, const ItemTurn& turn) const override;
    std::vector<int> targets(const ArsenalSession& session, const ItemTurn& turn) const override;
    ItemResult apply(ArsenalSession& session, const ItemTurn& turn, const ItemUse& use) const override;
};
