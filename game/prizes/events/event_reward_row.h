#pragma once
#include "game/interface/widgets/kit/list_row.h"
#include "game/prizes/events/event_definition.h"

/// A reward for a number of points. Pressing anywhere on the row claims it.
class EventRewardRow : public ListRow {
public:
    EventRewardRow();
    void setup(const EventRewardDefinition& reward, int score, bool is_claimed);
    /// Disables the row until `setup` is called again.
    void set_claim_in_progress() { _set_pressable(false); }

    Signal<std::string> claim_pressed; ///< the reward's `tier_id`

private:
    void _set_pressable(bool pressable);

    std::string _tier_id;
};
