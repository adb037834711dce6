#pragma once
#include "server/friends/friends.h"

/// What players allow one another. Whatever a player has not decided is as for every new one.
class Privacy {
public:
    explicit Privacy(BackEnd& back_end);

    /// What can be decided, and the answers to choose from; the first one holds until then.
    struct Question {
        std::string_view name;
        std::vector<std::string_view> answers;
    };
    static const std::vector<Question>& questions();
    std::string answer(const std::string& user_id, std::string_view question) const;
    /// False when there is no such answer.
    bool set(const std::string& user_id, std::string_view question, const std::string& answer);

    /// Whether a player lets another do that, "gameInvites" for one. Where either has blocked the other, neither may do
    /// anything. `have_just_played`: they have met in a match not long ago.
    bool allows(const std::string& user_id, std::string_view question, const std::string& other_id,
        bool have_just_played = false) const;

private:
    BackEnd& _back_end;
    Database& _database;
};
