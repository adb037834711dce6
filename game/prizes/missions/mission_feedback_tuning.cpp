/*
 * Reads the settings for mission notices from a record and keeps one copy of them, loaded on the
 * first call of `shared`.
 */
#include "game/prizes/missions/mission_feedback_tuning.h"
#include "engine/files/record.h"

void MissionFeedbackTuning::read(Record& record)
{
    // The defaults are the initial values in the struct, not the numbers here: this one starts at
    // 1.2, not 0.1.
    record.field("progress_duration", progress_duration, 0.1);
    record.field("completion_duration", completion_duration, 0.2);
    record.field("combo_duration", combo_duration, 0.2);
    record.field("reward_count_duration", reward_count_duration, 0);
    record.field("coalesce_window_sec", coalesce_window_sec, 0.05);
    record.field("completion_batch_window_sec", completion_batch_window_sec, 0.02);
    record.field("max_queue", max_queue, 1);
    record.field("shorten_progress_on_completion", shorten_progress_on_completion);
    record.field("enable_particles", enable_particles);
    record.field("progress_sfx_gain_db", progress_sfx_gain_db, -24, 0);
    // The names stand in the order of the enum; keep both alike.
    record.field("anchor", anchor, {"HAUT_CENTRE", "HAUT_DROITE", "BAS_CENTRE"});
    record.field("edge_margin", edge_margin, 0);
}

const MissionFeedbackTuning& MissionFeedbackTuning::shared()
{
    static const auto tuning = load_record<MissionFeedbackTuning>("resources/missions/mission_feedback_tuning");
    return tuning;
}
