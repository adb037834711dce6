#pragma once
#include "engine/scene/node.h"
#include "game/belongings/economy/cosmetics.h"
#include "game/belongings/looks/emote_effect.h"
#include "game/ludo/match/turns/shown_pawn.h"
#include "game/shared/goods/looks.h"
#include "game/table/victory/victory_emotes.h"

class MatchScene;
class PawnController;

/// The emotes that pawns play when they capture and when they have won, for the player and for the others in an online
/// match. On a shared device, all seats play what the owner of the device has chosen.
class EmoteManager : public Node, public CosmeticKeeper, public VictoryEmotes {
public:
    using Category = EmoteDefinition::Category;

    const EmoteDefinition* get_definition(std::string_view id) const { return EmoteCatalog::shared().find(id); }
    std::vector<const EmoteDefinition*> get_owned_definitions() const;

    // The player's choice, at first the emote that everybody has; "" for none
    bool equip_local(Category category, const std::string& id);
    std::string get_local_equipped_id(Category category) const;
    bool can_equip(const std::string& id) const override { return get_definition(id); }
    bool is_equipped(const std::string& id) const override;
    bool equip(const std::string& id) override;

    // In a match
    /// Returns null if the seat plays none.
    const EmoteDefinition* get_equipped_definition_for_seat(Category category, int seat) const;
    /// For previews: all seats play this emote from now on, whoever owns it.
    void try_on(const std::string& id) { _tried = id; }
    void play_victory_emote(int seat, Node3D& pawn) override;

private:
    void ready() override;
    void _setup(MatchScene& match);
    void _celebrate(const ShownPawn& pawn);

    std::string _tried;
    Weak<PawnController> _pawns;
    Seats _finishers; ///< seats whose last pawn is on its way to the centre
};
