#pragma once
#include "engine/scene/node.h"
#include "game/economy/cosmetics.h"
#include "game/goods/looks.h"

class MatchScene;

/// The skin that all dice of this device wear, whoever throws them.
class DiceSkinManager : public Node, public CosmeticKeeper {
public:
    static constexpr std::string_view DEFAULT_ID = "die_classic";

    bool is_owned(const std::string& id) const;
    std::vector<const DiceSkinDefinition*> get_owned() const;
    const std::string& get_equipped_id() const { return _equipped; }
    const DiceSkinDefinition* get_equipped_definition() const;

    bool can_equip(const std::string& id) const override { return DiceCatalog::shared().find(id); }
    bool is_equipped(const std::string& id) const override { return id == _equipped; }
    /// "" is the first one. False when it is no dice skin, or not the player's.
    bool equip(const std::string& id) override;
    Signal<std::string> equipped_changed;

private:
    void ready() override;
    void _keep_what_is_his(const Json& view);
    void _dress(MatchScene& match);

    std::string _equipped{DEFAULT_ID};
};
