#pragma once
#include "server/accounts/block_list.h"
#include "server/base/back_end.h"

/// Stores friendships, friend requests, and who has blocked whom.
///
/// Blocked players get the same replies as those who aren't allowed to do something, so they can't tell the difference.
class Friends final : public BlockList {
public:
    explicit Friends(BackEnd& back_end);

    /// What another player is to this one: a friend, somebody they have asked, somebody who asks them, somebody they
    /// have blocked.
    enum Relation { NOBODY = -1, FRIEND, ASKED, ASKS, BLOCKED };
    Relation relation(const std::string& user_id, const std::string& other_id) const;
    bool are_friends(const std::string& one, const std::string& other) const { return relation(one, other) == FRIEND; }
    bool is_blocked(const std::string& one, const std::string& other) const override;
    std::vector<std::string> friends_of(const std::string& user_id) const;
    /// All players with a relation to this one, in the form for clients: friends first, and the latest of each kind.
    Json list(const std::string& user_id, int limit) const;

    // Changes by a player. Callers have to check whether the player may make them. All devices of both players are told
    // that their list has changed, except for the session that has caused this.
    /// Sends a friend request, or accepts that of the other player.
    void add(const std::string& user_id, const std::string& other_id, const std::string& but_session = "");
    /// Removes the other player, whatever their relation was.
    void remove(const std::string& user_id, const std::string& other_id, const std::string& but_session = "");
    void block(const std::string& user_id, const std::string& other_id, const std::string& but_session = "");
    /// Emitted after the first player has removed or blocked the second.
    Signal<std::string, std::string> parted;
    static constexpr int MOST_REQUESTS = 20; ///< that a player can send at once
    Allowances requests{{1.0 / 60, MOST_REQUESTS}}; ///< per player who sends them

private:
    void _relate(const std::string& user_id, const std::string& other_id, Relation relation);
    /// Keeps a block, which only the player who made it can lift. Returns true if anything was removed.
    bool _forget(const std::string& user_id, const std::string& other_id);
    void _part(const std::string& user_id, const std::string& other_id, const std::string& but_session);
    void _tell(const std::string& user_id, const std::string& but_session = "");
    void _notify(const std::string& user_id, const std::string& from_id, bool has_agreed);

    BackEnd& _back_end;
    Database& _database;
    /// A player who asks the same player again on the same day is not announced again.
    Allowances _announcements{{1.0 / (24 * 3600), 1}};
};
