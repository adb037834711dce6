#pragma once
#include "engine/base/geometry.h"
#include "engine/scene/node.h"
#include "game/connections/online/calls/records.h"

/// The player's finished online matches, and the texts about them. Only players with a full account have a history.
///
/// All requests can fail with "account_required", "not_authenticated", "rpc_failed" or an error code of the back end.
class MatchHistoryManager : public Node {
public:
    static constexpr int PAGE_SIZE = 20;

    bool is_available() const;
    /// Returns the newest matches, or the page after the one that returned `cursor`.
    Task<MatchHistoryPage> fetch_page_async(std::string cursor = "");
    /// If "not_found" comes with a cursor, the match may be on a later page.
    Task<MatchDetailsResult> fetch_details_async(std::string match_id, std::string cursor = "");
    /// Returns the player's results against another player.
    Task<HeadToHeadResult> fetch_head_to_head_async(std::string user_id);
    Signal<> history_invalidated; ///< a match has ended

    // Texts, icons and colours for the values in a MatchHistoryEntry
    static std::string mode_label(const std::string& game_mode);
    static std::string result_label(const std::string& result);
    static std::string_view result_icon(const std::string& result);
    static Color result_color(const std::string& result);
    /// Returns "12:05" for minutes and seconds, or "—" if the duration isn't known.
    static std::string format_duration(std::int64_t duration_ms);
    /// "Aujourd'hui · 18:04", "Hier · 21:30" or "24/12/2026"; "" for 0.
    std::string format_when(std::int64_t unix_ms) const;

private:
    void ready() override;
};
