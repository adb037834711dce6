#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/community/clubs/club_records.h"

/// The player's club, or the one that he has asked to join: a copy of what the back end keeps, which decides
/// everything.
///
/// Whoever has waited for a change finds the new state.
class ClubManager : public Node, public ClubRules {
public:
    static constexpr char BOARD_WEEK[] = "week", BOARD_PRESTIGE[] = "prestige";

    bool is_available() const;
    /// Guests may join a club, but found none.
    bool can_create() const;

    // As last heard
    bool is_loaded() const { return _is_loaded; }
    /// The back end has answered: whoever has no club here has none.
    bool is_known() const { return _is_known; }
    /// Why it did not answer the last time; "" when it did.
    const std::string& load_error() const { return _load_error; }
    bool has_club() const { return !_club.group_id.empty(); }
    bool has_pending_request() const { return !_pending.group_id.empty(); }
    const ClubRecord& get_club() const { return _club; }
    const ClubCard& get_pending() const { return _pending; }
    const std::string& get_club_id() const { return _club.group_id; }
    /// Chests that he can open now, last week's too.
    int claimable_chest_count() const;

    /// Returns at once while another load is under way.
    Task<> refresh_async();
    /// The cached state has changed.
    Signal<> club_updated;

    // What a role may do there. The back end has the last word.
    static bool can_manage_requests(std::string_view role) { return role == ROLE_OWNER || role == ROLE_ADMIN; }
    static bool can_edit_text(std::string_view role) { return can_manage_requests(role); } ///< motto and announcement
    static bool can_edit_identity(std::string_view role) { return role == ROLE_OWNER; } ///< name, emblem and mode
    static bool can_kick(std::string_view actor_role, std::string_view target_role, bool is_self);

    // Finding one
    /// By its id, or by its tag when that is "".
    Task<FoundClub> fetch_async(std::string group_id, std::string tag = "");
    Task<FoundClubs> search_async(std::string query, bool only_joinable);
    Task<ClubBoard> leaderboard_async(std::string board, int limit = 30);
    /// To whose club a code leads.
    Task<ResolvedClubCode> resolve_code_async(std::string code);

    // Coming and going
    Task<CallResult> create_async(NewClub club);
    /// `ref` is the code of whoever has invited him; one that is none is left out.
    Task<JoinedClub> join_async(std::string group_id, std::string ref = "");
    Task<CallResult> cancel_request_async();
    Task<CallResult> leave_async();

    // Being there
    /// A message whose answer was lost is written once, if each try bears the same reference.
    Task<SentMessage> send_message_async(std::string group_id, std::string text, std::string reference = "");
    Task<OpenedChest> claim_chest_async(std::string week, std::string tier);
    Task<ClubRecruits> recruits_async();

    // Keeping it in order
    Task<CallResult> respond_request_async(std::string group_id, std::string user_id, bool accept);
    Task<CallResult> kick_async(std::string group_id, std::string user_id);
    Task<CallResult> set_role_async(std::string group_id, std::string user_id, std::string role);
    Task<CallResult> transfer_async(std::string group_id, std::string user_id);
    Task<CallResult> update_async(std::string group_id, ClubChanges changes);
    Task<CallResult> disband_async(std::string group_id);

    // What the player reads
    static std::string role_label(std::string_view role);
    static std::string mode_label(std::string_view mode);
    static std::string mode_description(std::string_view mode);
    static std::string tier_label(std::string_view tier);
    static std::string reward_text(const ClubReward& reward);
    static std::string time_left_text(std::int64_t ends_at_ms, std::int64_t now_ms);
    static std::string recruit_status_label(std::string_view status, std::string_view prime_skipped = "");
    static std::string recruit_note(const ClubRecruit& recruit);
    /// Why something failed.
    static std::string map_error(std::string_view code);
    /// An invitation to send to friends; "" without a tag.
    static std::string share_text(const ClubRecord& club);

    // For scenes and tests
    void install(ClubRecord club, ClubCard pending = {});
    std::function<std::string()> device_id_provider;

private:
    void ready() override;
    void _forget();
    Json _with_device(Json payload) const;
    Task<> _load();
    /// The state is new to whoever waits, also when an older load is under way.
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
    Timer _next_load; ///< the line may not have noticed that an answer got lost
};
