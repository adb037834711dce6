#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/community/clubs/club_records.h"

/// The player's club, or the one that they have asked to join. This is a copy of the state on the back end, which
/// decides everything.
///
/// When a request that changes something has ended, this copy already has the new state.
class ClubManager : public Node, public ClubRules {
public:
    static constexpr char BOARD_WEEK[] = "week", BOARD_PRESTIGE[] = "prestige";

    bool is_available() const;
    /// Guests can join a club, but not create one.
    bool can_create() const;

    // The state as last loaded
    bool is_loaded() const { return _is_loaded; }
    /// True if the back end has replied. Only then does an empty club mean that the player has none.
    bool is_known() const { return _is_known; }
    /// Why the last load has failed, or "".
    const std::string& load_error() const { return _load_error; }
    bool has_club() const { return !_club.group_id.empty(); }
    bool has_pending_request() const { return !_pending.group_id.empty(); }
    const ClubRecord& get_club() const { return _club; }
    const ClubCard& get_pending() const { return _pending; }
    const std::string& get_club_id() const { return _club.group_id; }
    /// The number of chests that the player can open now, including last week's.
    int claimable_chest_count() const;

    /// Returns immediately if another load is running.
    Task<> refresh_async();
    /// The cached state has changed.
    Signal<> club_updated;

    // What a role allows. The back end checks this, too.
    static bool can_manage_requests(std::string_view role) { return role == ROLE_OWNER || role == ROLE_ADMIN; }
    static bool can_edit_text(std::string_view role) { return can_manage_requests(role); } ///< motto and announcement
    static bool can_edit_identity(std::string_view role) { return role == ROLE_OWNER; } ///< name, emblem and mode
    static bool can_kick(std::string_view actor_role, std::string_view target_role, bool is_self);

    // Finding clubs
    /// Finds a club by its id or, if that is "", by its tag.
    Task<FoundClub> fetch_async(std::string group_id, std::string tag = "");
    Task<FoundClubs> search_async(std::string query, bool only_joinable);
    Task<ClubBoard> leaderboard_async(std::string board, int limit = 30);
    /// Returns the club and the player to whom a code belongs.
    Task<ResolvedClubCode> resolve_code_async(std::string code);

    // Joining and leaving
    Task<CallResult> create_async(NewClub club);
    /// `ref` is the code of the player who has invited this one. An invalid code is left out.
    Task<JoinedClub> join_async(std::string group_id, std::string ref = "");
    Task<CallResult> cancel_request_async();
    Task<CallResult> leave_async();

    // For members
    /// If all attempts have the same `reference`, the message is only sent once, even if a reply gets lost.
    Task<SentMessage> send_message_async(std::string group_id, std::string text, std::string reference = "");
    Task<OpenedChest> claim_chest_async(std::string week, std::string tier);
    Task<ClubRecruits> recruits_async();

    // Managing the club
    Task<CallResult> respond_request_async(std::string group_id, std::string user_id, bool accept);
    Task<CallResult> kick_async(std::string group_id, std::string user_id);
    Task<CallResult> set_role_async(std::string group_id, std::string user_id, std::string role);
    Task<CallResult> transfer_async(std::string group_id, std::string user_id);
    Task<CallResult> update_async(std::string group_id, ClubChanges changes);
    Task<CallResult> disband_async(std::string group_id);

    // Texts for the player
    static std::string role_label(std::string_view role);
    static std::string mode_label(std::string_view mode);
    static std::string mode_description(std::string_view mode);
    static std::string tier_label(std::string_view tier);
    static std::string reward_text(const ClubReward& reward);
    static std::string time_left_text(std::int64_t ends_at_ms, std::int64_t now_ms);
    static std::string recruit_status_label(std::string_view status, std::string_view prime_skipped = "");
    static std::string recruit_note(const ClubRecruit& recruit);
    /// Why a request has failed.
    static std::string map_error(std::string_view code);
    /// Returns an invitation to send to friends, or "" if the club has no tag.
    static std::string share_text(const ClubRecord& club);

    // For scenes and tests
    void install(ClubRecord club, ClubCard pending = {});
    std::function<std::string()> device_id_provider;

private:
    void ready() override;
    void _forget();
    Json _with_device(Json payload) const;
    Task<> _load();
    /// Loads the state again, even if an older load is still running.
    Task<> _reload();
    template <class Result>
    Task<Result> _ask(std::string rpc, Json payload, void (*read)(const Json& reply, Result& result));
    template <class Result> Task<Result> _then_reload(Task<Result> call);
    Task<CallResult> _change(std::string rpc, Json payload = Json::object());

    ClubRecord _club;
    ClubCard _pending;
    bool _is_loaded = false, _is_known = false;
    std::string _load_error;
    OneFlight<> _loading;
    Timer _next_load; ///< needed because a lost reply doesn't always interrupt the connection
};
