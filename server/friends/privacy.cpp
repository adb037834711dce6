/*
 * Stores one row for each answer that a player has chosen, and falls back on a default for the
 * rest. The list in questions() is the measure for both reading and writing. allows combines an
 * answer with friendship and blocks to decide what another player may do.
 */
#include "server/friends/privacy.h"

Privacy::Privacy(BackEnd& back_end) : _back_end(back_end), _database(back_end.database)
{
    _database.lay_out("privacy", {R"(
        CREATE TABLE privacy (
            user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
            question TEXT NOT NULL,
            answer TEXT NOT NULL,
            PRIMARY KEY (user_id, question));)"});
}

const std::vector<Privacy::Question>& Privacy::questions()
{
    // The first answer of each question is its default, so reordering them changes the setting of
    // everybody who hasn't chosen one.
    static const std::vector<Question> QUESTIONS{{"friendRequests", {"EVERYONE", "NOBODY"}},
        {"gameInvites", {"FRIENDS_AND_RECENT", "FRIENDS", "NOBODY"}}, {"groupInvites", {"FRIENDS", "NOBODY"}},
        {"spectators", {"FRIENDS", "NOBODY"}}, {"stats", {"EVERYONE", "FRIENDS", "NOBODY"}},
        {"searchable", {"EVERYONE", "NOBODY"}}};
    return QUESTIONS;
}

std::string Privacy::answer(const std::string& user_id, std::string_view question) const
{
    const auto found = _database.first<std::string>(
        "SELECT answer FROM privacy WHERE user_id = $1 AND question = $2", user_id, question);
    return found ? *found : std::string(std::ranges::find(questions(), question, &Question::name)->answers[0]);
}

bool Privacy::set(const std::string& user_id, std::string_view question, const std::string& answer)
{
    // The question must be one from the list, since the result is used unchecked. Its answers are
    // its own: EVERYONE is valid for stats but refused for spectators.
    const auto& answers = std::ranges::find(questions(), question, &Question::name)->answers;
    if (std::ranges::find(answers, answer) == answers.end())
        return false;
    _database.run("INSERT INTO privacy (user_id, question, answer) VALUES ($1, $2, $3) "
                  "ON CONFLICT (user_id, question) DO UPDATE SET answer = excluded.answer",
        user_id, question, answer);
    return true;
}

bool Privacy::allows(
    const std::string& user_id, std::string_view question, const std::string& other_id, bool have_just_played) const
{
    const auto& friends = _back_end.part<Friends>();
    const std::string answer = this->answer(user_id, question);
    // A block by either player outweighs even EVERYONE.
    if (answer == "NOBODY" || friends.is_blocked(user_id, other_id))
        return false;
    // With FRIENDS_AND_RECENT, a stranger passes only if have_just_played is true; with FRIENDS,
    // that makes no difference.
    return answer == "EVERYONE" || friends.are_friends(user_id, other_id)
        || (answer == "FRIENDS_AND_RECENT" && have_just_played);
}
