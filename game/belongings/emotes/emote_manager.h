#pragma once
#include "engine/scene/node.h"
#include "game/belongings/economy/cosmetics.h"
#include "game/belongings/looks/emote_effect.h"
#include "game/ludo/match/turns/shown_pawn.h"
#include "game/shared/goods/looks.h"
#include "game/table/victory/victory_emotes.h"

class MatchScene;
class PawnController;

/// What the player's pawns show when they capture and when they have won, and what those of the others show. On a
/// device that people share, all show what its owner has chosen.
class EmoteManager : public Node, public CosmeticKeeper, public VictoryEmotes {
public:
    using Category = EmoteDefinition::Category;

    const EmoteDefinition* get_definition(std::string_view id) const { return EmoteCatalog::shared().find(id); }
    std::vector<const EmoteDefinition*> get_owned_definitions() const;

    // What the player has chosen, at first what everybody has; "" is nothing at all
    bool equip_local(Category category, const std::string& id);
    std::string get_local_equipped_id(Category category) const;
    bool can_equip(const std::string& id) const override { return get_definition(id); }
    bool is_equipped(const std::string& id) const override;
    bool equip(const std::string& id) override;

    // In a match
    /// Nothing when that seat shows none.
    const EmoteDefinition* get_equipped_definition_for_seat(Category category, int seat) const;
    /// All show that one from now on, whoever owns it: for a look at it.
    void try_on(const std::string& id) { _tried = id; }
    void play_victory_emote(int seat, Node3D& pawn) override;

private:
    void ready() override;
    void _setup(MatchScene& match);
    void _celebrate(const ShownPawn& pawn);

    std::string _tried;
    Weak<PawnController> _pawns;
    Seats _finishers; ///< whose last pawn is on its way home
};
