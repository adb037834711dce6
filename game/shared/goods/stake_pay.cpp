/*
 * Loads the stake tables and the limits for joining them from one path, which is read in two ways:
 * once as a single record for the limits, once as a set of named records for the tables.
 */
#include "game/shared/goods/stake_pay.h"
#include <algorithm>

void StakePay::Table::read(Record& record)
{
    record.field("display_name", display_name);
    record.field("amount", amount, 1);
}

void StakePay::read(Record& record)
{
    record.field("matches_needed", matches_needed, 0);
    record.field("most_lost_a_day", most_lost_a_day, 1);
    record.field("most_won_a_day", most_won_a_day, 1);
}

const StakePay::Table* StakePay::find(std::string_view id) const
{
    const auto found = std::ranges::find(tables, id, &Table::id);
    // The pointer leads into `tables`, so it is valid only while that vector stays unchanged.
    return found == tables.end() ? nullptr : &*found;
}

const StakePay& StakePay::shared()
{
    static const auto pay = [] {
        constexpr char PATH[] = "resources/goods/stakes";
        auto loaded = load_record<StakePay>(PATH);
        for (auto& [id, table] : load_records<Table>(PATH)) {
            // The id is the name of the record and not one of its fields, so `Table::read` can't
            // set it. Without this line `find` would match no table by its name.
            table.id = id;
            loaded.tables.push_back(std::move(table));
        }
        return loaded;
    }();
    return pay;
}
