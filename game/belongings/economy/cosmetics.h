#pragma once
#include <string>
#include <string_view>

/// Keeps what the player wears of one kind: the skin of his pawns, for one. A service that does joins `GROUP`.
class CosmeticKeeper {
public:
    static constexpr std::string_view GROUP = "cosmetic_keepers";

    /// Whether it is of this kind, whoever owns it.
    virtual bool can_equip(const std::string& id) const = 0;
    virtual bool is_equipped(const std::string& id) const = 0;
    /// False when it is not his.
    virtual bool equip(const std::string& id) = 0;

protected:
    ~CosmeticKeeper() = default;
};

/// Tells of a reward, by its id alone, whether there is such a thing and whether the player has it already. The back
/// end alone gives it.
struct CosmeticGrantService {
    static bool is_known(const std::string& id);
    static bool is_owned(const std::string& id);
};

/// Puts things on by their id alone, for whoever hands them out: passes, missions, the wheel.
struct CosmeticEquipService {
    static bool can_equip(const std::string& id);
    static bool is_equipped(const std::string& id);
    static bool equip(const std::string& id);
};
