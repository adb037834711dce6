#pragma once
#include "game/prizes/wheel/fortune_wheel_definition.h"

/// A result of the wheel, as decided by the back end.
struct WheelResult {
    std::string transaction_id, wheel_id, segment_id;
    double landing_offset = 0.5; ///< where on its slice the wheel stops, from 0 to 1
    int rarity = Rarity::COMMON;
    bool jackpot = false;
    WheelReward reward, duplicate_reward; ///< the second replaces a look already owned
    std::string spin_source;

    static WheelResult from_dict(const Json& transaction);
};

/// Keeps the wheel's results until the player has seen them and the back end knows that, so that none is lost if the
/// game ends in between.
class WheelJournal {
public:
    static constexpr std::string_view OUTCOME_ITEM = "ITEM", OUTCOME_DUPLICATE = "DUPLICATE";
    static constexpr std::size_t KEEP_ACKED = 40; ///< results that are kept after the back end has acknowledged them
    static constexpr std::size_t MOST_CLAIMS = 20; ///< the back end refuses more in one request

    struct Entry {
        WheelResult result;
        Json transaction; ///< the JSON that `result` was read from
        /// Decided and saved when the result is revealed: OUTCOME_DUPLICATE if the player already had the item.
        std::string outcome = "";
        bool is_granted = false; ///< the player has seen and received it
        bool is_acked = false; ///< the back end knows that
        bool is_duplicate() const { return outcome == OUTCOME_DUPLICATE; }
        const WheelReward& given() const { return is_duplicate() ? result.duplicate_reward : result.reward; }
    };

    void take_in(const Json& transaction);
    Entry* find(std::string_view transaction_id);
    const std::vector<Entry>& entries() const { return _entries; }
    /// True if the player has received that look from the wheel, even if the back end doesn't know this yet.
    bool has_given(const std::string& item_id) const;

    /// Returns the results that can be revealed and haven't been yet, oldest first.
    std::vector<std::string> unrevealed() const;
    /// The number of results that only a newer version of the game can hand over.
    int blocked_count() const;
    static bool is_blocked(const Entry& entry);
    /// Removes results that the player has seen on another device.
    void forget(const std::vector<std::string>& transaction_ids);

    // Reporting to the back end
    /// Returns the `claims` of seen results that the back end doesn't know of yet: the oldest, and as many as it
    /// accepts at once.
    Json claims() const;
    void acknowledge(const Json& transaction_ids);

    Json to_json() const;
    void read(const Json& entries);

private:
    std::vector<Entry> _entries; ///< in order of arrival
};
