#pragma once
#include "server/friends/friends.h"

/// The privacy settings of the players. A setting that a player hasn't changed has its default value.
class Privacy {
public:
    explicit Privacy(BackEnd& back_end);

    /// A setting and its possible values. The first one is the default.
    struct Question {
        std::string_view name;
        std::vector<std::string_view> answers;
    };
    static const std::vector<Question>& questions();
    std::string answer(const std::string& user_id, std::string_view question) const;
    /// Returns false if there is no such value.
    bool set(const std::string& user_id, std::string_view question, const std::string& answer);

    /// Returns true if the player lets the other do this, for example "gameInvites". If either has blocked the other,
    /// nothing is allowed. `have_just_played` means that they were in the same match not long ago.
    bool allows(const std::string& user_id, std::string_view question, const std::string& other_id,
        bool have_just_played = false) const;

private:
    BackEnd& _back_end;
    Database& _database;
};
