#pragma once
#include "game/interface/widgets/kit/list_row.h"
#include "game/prizes/events/event_definition.h"

/// What this many points bring. The whole row takes it.
class EventRewardRow : public ListRow {
public:
    EventRewardRow();
    void setup(const EventRewardDefinition& reward, int score, bool is_claimed);
    /// Until it is set up again.
    void set_claim_in_progress() { _set_pressable(false); }

    Signal<std::string> claim_pressed; ///< its tier

private:
    void _set_pressable(bool pressable);

    std::string _tier_id;
};
