#pragma once
#include "server/accounts/block_list.h"
#include "server/base/back_end.h"

/// Who is friends with whom, who would like to be, and who wants nothing to do with whom.
///
/// Somebody who is blocked gets the same answers as one who may not do that at all: he cannot tell the difference.
class Friends final : public BlockList {
public:
    explicit Friends(BackEnd& back_end);

    /// What another is to a player: a friend, somebody he has asked, somebody who asks him, somebody he has blocked.
    enum Relation { NOBODY = -1, FRIEND, ASKED, ASKS, BLOCKED };
    Relation relation(const std::string& user_id, const std::string& other_id) const;
    bool are_friends(const std::string& one, const std::string& other) const { return relation(one, other) == FRIEND; }
    bool is_blocked(const std::string& one, const std::string& other) const override;
    std::vector<std::string> friends_of(const std::string& user_id) const;
    /// All whom he has to do with, as his game is told: friends first, and of each kind the latest.
    Json list(const std::string& user_id, int limit) const;

    // What a player does about it. Whether he may is for the caller to know. Both hear on all their devices that their
    // list is another one now, but for the one sign-in that knows it.
    /// Asks him to be a friend, or agrees when he has asked.
    void add(const std::string& user_id, const std::string& other_id, const std::string& but_session = "");
    /// Whatever he was: he is nobody to the player now.
    void remove(const std::string& user_id, const std::string& other_id, const std::string& but_session = "");
    void block(const std::string& user_id, const std::string& other_id, const std::string& but_session = "");
    /// They are no friends, or no more.
    Signal<std::string, std::string> parted;
    Allowances questions{{1.0 / 60, 20}}; ///< of one who asks others

private:
    void _relate(const std::string& user_id, const std::string& other_id, Relation relation);
    /// Only the player himself takes back that he has blocked the other. True when that was something new.
    bool _forget(const std::string& user_id, const std::string& other_id);
    void _part(const std::string& user_id, const std::string& other_id, const std::string& but_session);
    void _tell(const std::string& user_id, const std::string& but_session = "");
    void _notify(const std::string& user_id, const std::string& from_id, bool has_agreed);

    BackEnd& _back_end;
    Database& _database;
    /// Whoever asks the same player again on the same day is not announced any more.
    Allowances _announcements{{1.0 / (24 * 3600), 1}};
};
