#pragma once
#include <string>
#include <string_view>

/// Stores which good of one kind the player wears, such as the skin of the pawns. Services that do this join `GROUP`.
class CosmeticKeeper {
public:
    static constexpr std::string_view GROUP = "cosmetic_keepers";

    /// True if the good is of this kind, whoever owns it.
    virtual bool can_equip(const std::string& id) const = 0;
    virtual bool is_equipped(const std::string& id) const = 0;
    /// Returns false if the player doesn't own the good.
    virtual bool equip(const std::string& id) = 0;

protected:
    ~CosmeticKeeper() = default;
};

/// Checks by the id of a reward whether it exists and whether the player already owns it. Only the server can grant it.
struct CosmeticGrantService {
    static bool is_known(const std::string& id);
    static bool is_owned(const std::string& id);
};

/// Equips goods by their id alone, for the features that hand them out: passes, missions, the wheel.
struct CosmeticEquipService {
    static bool can_equip(const std::string& id);
    static bool is_equipped(const std::string& id);
    static bool equip(const std::string& id);
};
