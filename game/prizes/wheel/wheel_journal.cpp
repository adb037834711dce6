/*
 * Keeps a record of each prize from its arrival until the back end has confirmed that it was
 * granted. `take_in` adds it, `unrevealed` lists what can be shown, and `claims` reports what was
 * granted, until `acknowledge` marks it as known. `to_json` and `read` carry these states across
 * restarts. The transaction's id identifies an entry throughout.
 */
#include "game/prizes/wheel/wheel_journal.h"

static constexpr char STATUS_RECEIVED[] = "RECEIVED", STATUS_GRANTED[] = "GRANTED";

WheelResult WheelResult::from_dict(const Json& transaction)
{
    return {text_in(transaction, "transactionId"), text_in(transaction, "wheelId"), text_in(transaction, "segmentId"),
        real_in(transaction, "landingOffset", 0.5), Rarity::from_key(text_in(transaction, "rarity")),
        bool_in(transaction, "jackpot"), WheelReward::from_dict(dictionary_in(transaction, "reward")),
        WheelReward::from_dict(dictionary_in(transaction, "duplicateReward")), text_in(transaction, "spinSource")};
}

void WheelJournal::take_in(const Json& transaction)
{
    const std::string id = text_in(transaction, "transactionId");
    if (id.empty())
        return;
    // A prize that arrives again keeps its entry and stays granted, so it is claimed again instead
    // of being given twice.
    if (Entry* entry = find(id))
        entry->is_acked = false; // the back end doesn't know yet that the player has seen it
    else
        _entries.push_back({WheelResult::from_dict(transaction), transaction});
}

// The pointer leads into `_entries`, so it must not be kept while entries are added or removed.
WheelJournal::Entry* WheelJournal::find(std::string_view transaction_id)
{
    const auto found = std::ranges::find(
        _entries, transaction_id, [](const Entry& entry) -> std::string_view { return entry.result.transaction_id; });
    return found == _entries.end() ? nullptr : &*found;
}

bool WheelJournal::has_given(const std::string& item_id) const
{
    return std::ranges::any_of(_entries, [&](const Entry& entry) {
        return entry.is_granted && entry.given().is_item() && entry.given().item_id == item_id;
    });
}

bool WheelJournal::is_blocked(const Entry& entry)
{
    // A recorded outcome means that the decision was already made, so the checks below no longer
    // apply.
    if (entry.is_granted || !entry.outcome.empty())
        return false;
    const WheelResult& result = entry.result;
    // An owned item needs a duplicate reward that can be granted; if that one can't be, the prize
    // is held back although the item itself could be.
    return !WheelRewardGranter::can_grant(result.reward)
        || (WheelRewardGranter::is_owned(result.reward) && !WheelRewardGranter::can_grant(result.duplicate_reward));
}

std::vector<std::string> WheelJournal::unrevealed() const
{
    std::vector<std::string> ids;
    for (const Entry& entry : _entries)
        if (!entry.is_granted && !is_blocked(entry))
            ids.push_back(entry.result.transaction_id);
    return ids;
}

int WheelJournal::blocked_count() const
{
    return int(std::ranges::count_if(_entries, is_blocked));
}

void WheelJournal::forget(const std::vector<std::string>& transaction_ids)
{
    std::erase_if(_entries, [&](const Entry& entry) {
        return std::ranges::find(transaction_ids, entry.result.transaction_id) != transaction_ids.end();
    });
}

Json WheelJournal::claims() const
{
    Json claims = Json::array();
    // Entries beyond `MOST_CLAIMS` wait until earlier ones are acknowledged and make room.
    for (const Entry& entry : _entries)
        if (entry.is_granted && !entry.is_acked && claims.size() < MOST_CLAIMS)
            claims.push_back({{"transaction_id", entry.result.transaction_id}, {"outcome", entry.outcome}});
    return claims;
}

void WheelJournal::acknowledge(const Json& transaction_ids)
{
    for (const Json& id : transaction_ids)
        if (Entry* entry = id.is_string() ? find(id.get_ref<const std::string&>()) : nullptr)
            entry->is_acked = true;
    const auto is_over = [](const Entry& entry) { return entry.is_granted && entry.is_acked; };
    // Signed, because fewer than `KEEP_ACKED` may be finished; nothing is erased then. With two
    // more than that, the count is 2, and the first two finished entries go. Unfinished ones don't
    // use up the count.
    auto too_many = std::ranges::count_if(_entries, is_over) - std::ptrdiff_t(KEEP_ACKED);
    std::erase_if(_entries, [&](const Entry& entry) { return is_over(entry) && too_many-- > 0; });
}

Json WheelJournal::to_json() const
{
    Json entries = Json::array();
    for (const Entry& entry : _entries)
        entries.push_back({{"tx", entry.transaction}, {"status", entry.is_granted ? STATUS_GRANTED : STATUS_RECEIVED},
            {"outcome", entry.outcome}, {"acked", entry.is_acked}});
    return entries;
}

void WheelJournal::read(const Json& entries)
{
    for (const Json& saved : entries) {
        const Json& transaction = dictionary_in(saved, "tx");
        const std::string id = text_in(transaction, "transactionId");
        // An entry that is already in memory wins over the saved one.
        if (!id.empty() && !find(id))
            _entries.push_back({WheelResult::from_dict(transaction), transaction, text_in(saved, "outcome"),
                text_in(saved, "status") == STATUS_GRANTED, bool_in(saved, "acked")});
    }
}
