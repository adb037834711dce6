#pragma once
#include "game/prizes/wheel/fortune_wheel_definition.h"

/// A result of the wheel, as the back end has decided it.
struct WheelResult {
    std::string transaction_id, wheel_id, segment_id;
    double landing_offset = 0.5; ///< where on its slice the wheel stops, from 0 to 1
    int rarity = Rarity::COMMON;
    bool jackpot = false;
    WheelReward reward, duplicate_reward; ///< the other one for whoever has it already
    std::string spin_source;

    static WheelResult from_dict(const Json& transaction);
};

/// What the wheel has brought, from the back end's word until the player has seen it and the back end knows that. No
/// result is lost when the game ends in between.
class WheelJournal {
public:
    static constexpr std::size_t KEEP_ACKED = 40;
    static constexpr std::size_t MOST_CLAIMS = 20;

    struct Entry {
        WheelResult result;
        Json transaction; ///< what `result` was read from
        /// Decided when it is revealed, and kept: "ITEM", or "DUPLICATE" for whoever had it already.
        std::string outcome = "";
        bool is_granted = false; ///< seen, and the player's
        bool is_acked = false; ///< the back end knows
        const WheelReward& given() const { return outcome == "DUPLICATE" ? result.duplicate_reward : result.reward; }
    };

    void take_in(const Json& transaction);
    Entry* find(std::string_view transaction_id);
    const std::vector<Entry>& entries() const { return _entries; }
    /// The player has got that look from here, whether the back end knows it or not.
    bool has_given(const std::string& item_id) const;

    /// What can be shown and has not been, the oldest first.
    std::vector<std::string> unrevealed() const;
    /// What waits for a newer version of the game.
    int blocked_count() const;
    static bool is_blocked(const Entry& entry);
    /// He has seen them on another device.
    void forget(const std::vector<std::string>& transaction_ids);

    // Telling the back end
    /// `claims` of what it doesn't know yet: the oldest, as many as it takes at once.
    Json claims() const;
    void acknowledge(const Json& transaction_ids);

    Json to_json() const;
    void read(const Json& entries);

private:
    std::vector<Entry> _entries; ///< as they came
};
