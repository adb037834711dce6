/*
 * Declares a service that links the dice catalogue with the equipped id and tells listeners when
 * that id changes.
 */
#pragma once
#include "engine/scene/node.h"
#include "game/belongings/economy/cosmetics.h"
#include "game/shared/goods/looks.h"

class MatchScene;

/// The skin of all dice on this device, whoever throws them.
class DiceSkinManager : public Node, public CosmeticKeeper {
public:
    static constexpr std::string_view DEFAULT_ID = "die_classic";

    std::vector<const DiceSkinDefinition*> get_owned() const;
    std::string get_equipped_id() const;
    const DiceSkinDefinition& get_equipped_definition() const;
    // Carries the result of get_equipped_id, so the default skin arrives as DEFAULT_ID, not as "".
    Signal<std::string> equipped_changed;

    // Only asks whether the catalogue has the skin, not whether the player owns it.
    bool can_equip(const std::string& id) const override { return DiceCatalog::shared().find(id); }
    bool is_equipped(const std::string& id) const override { return id == get_equipped_id(); }
    /// "" is the default skin.
    bool equip(const std::string& id) override;

private:
    void ready() override;
    void _apply_skin(MatchScene& match);
};
