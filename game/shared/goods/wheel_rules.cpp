/*
 * Loads the wheel of fortune and checks that its numbers fit together. The rules come from one
 * record and the slices from another path, so `WheelRules::read` fetches the slices itself and
 * then looks at them as a whole. Problems are reported through the record of the wheel.
 */
#include "game/shared/goods/wheel_rules.h"

static constexpr std::initializer_list<const char*> RARITIES{
    "COMMON", "RARE", "SUPER_RARE", "EPIC", "LEGENDARY", "MYTHIC"};

void WheelSegment::Prize::read(Record& record)
{
    record.field("coins", coins, 0);
    record.field("gems", gems, 0);
    record.field("xp", xp, 0);
    record.field("energy", energy, 0);
}

void WheelSegment::read(Record& record)
{
    record.field("rarity", rarity, RARITIES);
    record.field("chance", chance, 1, WheelRules::ALL_CHANCES);
    // The prize is read from the same record as the slice, so its `coins` or `gems` stand directly
    // beside `rarity`. `owned` is a field with values of its own.
    prize.read(record);
    record.field("looks", looks);
    record.field("owned", owned);
}

void WheelRules::read(Record& record)
{
    record.field("id", id);
    record.field("display_name", display_name);
    record.field("free_a_day", free_a_day, 0);
    record.field("most_kept", most_kept, 0);
    record.field("premium_a_day", premium_a_day, 0);
    record.field("ads_a_day", ads_a_day, 0);
    record.field("guarantee", guarantee, RARITIES);
    record.field("within", within, 1);
    // The name of each record becomes the id of its slice, which `is_jackpot` compares.
    for (auto& [name, segment] : load_records<WheelSegment>("resources/goods/wheel_segments"))
        segments.emplace_back(std::move(segment)).id = name;

    int chances = 0;
    bool has_guaranteed_segment = false;
    for (const WheelSegment& segment : segments) {
        chances += segment.chance;
        // `guarantee` must have been read by now. A slice of a higher rarity also fulfils it: EPIC
        // is enough for SUPER_RARE.
        has_guaranteed_segment |= segment.rarity >= guarantee;
    }
    // The chances are hundredths of a percent, so 250 means 2.5 % and all slices together must
    // make 10000.
    if (chances != ALL_CHANCES)
        record.fault(fmt::format("les chances font {} au lieu de {}", chances, ALL_CHANCES));
    if (!has_guaranteed_segment)
        record.fault("rien n'est aussi rare que ce qui est garanti");
}

const WheelRules& WheelRules::shared()
{
    static const auto rules = load_record<WheelRules>("resources/goods/wheel");
    return rules;
}
