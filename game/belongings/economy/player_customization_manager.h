#pragma once
#include "engine/scene/node.h"
#include "game/belongings/economy/cosmetics.h"
#include "game/table/nameplate/player_tag_data.h"
#include <map>

/// What the player wears: one good in each slot, for the pawns, the yard, the dice, the emotes and the name plate. The
/// server stores these choices as well, for other players and the player's other devices.
///
/// `place` is the name of a slot, as returned by `worn_place`.
class PlayerCustomizationManager : public Node, public PlateLooks, public CosmeticKeeper {
public:
    /// Returns "" if the slot is empty or holds what everybody has from the start.
    std::string get_equipped_id(std::string_view place) const;
    /// True if the player has made a choice, even if it was to wear nothing.
    bool has_chosen(std::string_view place) const { return _equipped.contains(place); }
    /// Puts a good into the slot, or empties the slot if `id` is "". Returns false if the player doesn't own the good,
    /// or if it belongs to another slot.
    bool equip(const std::string& place, const std::string& id);
    Signal<std::string, std::string> equipped_changed; ///< place, id
    bool can_equip(const std::string& id) const override;
    bool is_equipped(const std::string& id) const override;
    bool equip(const std::string& id) override;

    // In the current match
    /// Returns the seat whose looks the player chooses, or -1.
    int local_cosmetic_seat() const;
    /// Returns what the seat wears as "skin" or "yard".
    std::string get_id_for_seat(std::string_view place, int seat) const;
    PlateItems get_equipped_for_seat(int seat) const override;
    PlateItems my_items() const override;

private:
    using Worn = std::map<std::string, std::string, std::less<>>; ///< by place

    void ready() override;
    void _apply_server_inventory(const Json& view);
    Task<> _send_changes();
    void _save() const;
    bool _wear(const std::string& place, const std::string& id);

    Worn _equipped;
    std::optional<Worn> _known_to_server; ///< empty until the server has replied
    bool _is_sending = false;
};
