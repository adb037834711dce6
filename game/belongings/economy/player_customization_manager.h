#pragma once
#include "engine/scene/node.h"
#include "game/belongings/economy/cosmetics.h"
#include "game/table/nameplate/player_tag_data.h"
#include <map>

/// What the player wears, one thing in each place that `worn_place` names: the skins of his pawns, his yard and his
/// dice, his emotes, and all that decorates his name plate. The back end knows it, too: the others at his table see him
/// in it, and so he stands on his next device.
class PlayerCustomizationManager : public Node, public PlateLooks, public CosmeticKeeper {
public:
    /// "" for nothing, and for what everybody has.
    std::string get_equipped_id(std::string_view place) const;
    /// Nothing is a choice, too.
    bool has_chosen(std::string_view place) const { return _equipped.contains(place); }
    /// False when it is not his, or not worn there; "" takes off what is there.
    bool equip(const std::string& place, const std::string& id);
    Signal<std::string, std::string> equipped_changed; ///< place, id
    bool can_equip(const std::string& id) const override;
    bool is_equipped(const std::string& id) const override;
    bool equip(const std::string& id) override;

    // In the current match
    /// The seat whose looks the player chooses, or -1.
    int local_cosmetic_seat() const;
    /// What that seat wears as "skin" or "yard".
    std::string get_id_for_seat(std::string_view place, int seat) const;
    PlateItems items_of(int seat) const override;
    PlateItems my_items() const override;

private:
    using Worn = std::map<std::string, std::string, std::less<>>; ///< by place

    void ready() override;
    void _keep_what_is_his(const Json& view);
    Task<> _tell();
    void _save() const;
    bool _wear(const std::string& place, const std::string& id);

    Worn _equipped;
    std::optional<Worn> _told; ///< as the back end knows him, once it has said so
    bool _is_telling = false;
};
