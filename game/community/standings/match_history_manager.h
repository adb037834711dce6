#pragma once
#include "engine/base/geometry.h"
#include "engine/scene/node.h"
#include "game/connections/online/calls/records.h"

/// The online matches that the player has finished, and how the game speaks of them. Only a full account has any.
///
/// Errors of all calls: "account_required", "not_authenticated", "rpc_failed" and the back end's own.
class MatchHistoryManager : public Node {
public:
    static constexpr int PAGE_SIZE = 20;

    bool is_available() const;
    /// The newest ones, or those after the page that ended with `cursor`.
    Task<MatchHistoryPage> fetch_page_async(std::string cursor = "");
    /// "not_found" may come with a cursor: the match may stand further back.
    Task<MatchDetailsResult> fetch_details_async(std::string match_id, std::string cursor = "");
    /// How the player has fared against another one.
    Task<HeadToHeadResult> fetch_head_to_head_async(std::string user_id);
    Signal<> history_invalidated; ///< a match has ended

    // Words and signs
    static std::string mode_label(const std::string& game_mode);
    static std::string result_label(const std::string& result);
    static std::string_view result_icon(const std::string& result);
    static Color result_color(const std::string& result);
    /// "12:05" in minutes and seconds; "—" when it is not known.
    static std::string format_duration(std::int64_t duration_ms);
    /// "Aujourd'hui · 18:04", "Hier · 21:30" or "24/12/2026"; "" for 0.
    std::string format_when(std::int64_t unix_ms) const;

private:
    void ready() override;
};
