/*
 * Decides whether a reaction or sticker that a player sends is passed on to everybody in the
 * match. `take` looks up the pace kept for the player's seat, and the two kinds of request then
 * check a known id, ownership and that pace before they note the time and tell the audience. Both
 * use the same pace, so a sticker that was just shown can hold up a reaction.
 */
#include "server/reactions/reactions.h"
#include "game/shared/goods/looks.h"
#include "server/economy/economy.h"

std::optional<std::string> Reactions::take(
    MatchAudience& audience, const MatchFacts& match, const std::string& user_id, MatchOp op, const Json& data)
{
    const bool is_sticker = op == MatchOp::INTENT_PROVOCATION;
    // No value means that the request is of another kind. A text means that it was dealt with
    // here, and an empty one that there is nothing to report.
    if (!is_sticker && op != MatchOp::INTENT_REACTION)
        return {};
    const auto table = _tables.find(match.id);
    const auto player = std::ranges::find(match.players, user_id, &MatchFacts::Player::user_id);
    if (table == _tables.end() || player == match.players.end())
        return is_sticker ? "" : "reaction_not_playing";
    // The first request from a seat creates its pace; later ones get the same object back, because
    // `try_emplace` leaves an existing entry alone.
    ReactionPace& pace = table->second.try_emplace(player->seat, ReactionPace::TOLERANCE_SEC).first->second;
    if (!is_sticker)
        return _react(audience, match, *player, pace, data);
    _show_sticker(audience, *player, pace, text_in(data, "stickerId"));
    return "";
}

/// If players show too many stickers, or one that they don't own, nothing happens and they aren't told.
void Reactions::_show_sticker(
    MatchAudience& audience, const MatchFacts::Player& player, ReactionPace& pace, const std::string& id)
{
    const std::int64_t now = _back_end.clock.milliseconds();
    if (!StickerCatalog::shared().find(id) || !_back_end.part<Economy>().owns(player.user_id, id)
        || pace.wait_for(ReactionPace::ANY, now) > 0)
        return;
    pace.note(ReactionPace::ANY, now);
    audience.tell_all(MatchOp::PROVOCATION_PLAYED, {{"seat", player.seat}, {"stickerId", id}});
}

std::string Reactions::_react(MatchAudience& audience, const MatchFacts& match, const MatchFacts::Player& player,
    ReactionPace& pace, const Json& data)
{
    const std::string id = text_in(data, "id");
    const int target = int32_in(data, "target", -1);
    const bool is_thrown = ThrowableCatalog::shared().find(id);
    const auto kind = is_thrown ? ReactionPace::THROW : ReactionPace::ANIM;
    const std::int64_t now = _back_end.clock.milliseconds();
    if ((!is_thrown && !AnimatedEmoteCatalog::shared().find(id)) || !_back_end.part<Economy>().owns(player.user_id, id))
        return "reaction_not_owned";
    const auto sits_there = [target](const MatchFacts::Player& other) { return other.seat == target; };
    // A throw needs somebody else at the target seat. An animated emote skips this check, and its
    // target isn't told to the others.
    if (is_thrown && (target == player.seat || std::ranges::none_of(match.players, sits_there)))
        return "reaction_bad_target";
    if (pace.wait_for(ReactionPace::ANY, now) > 0 || pace.wait_for(kind, now) > 0)
        return "reaction_cooldown";
    if (is_thrown && pace.is_spared(target, now))
        return "reaction_target_limit";
    // Noted only once nothing can refuse the reaction any more, so a refused one doesn't lengthen
    // the player's wait.
    pace.note(kind, now, target);
    Json reaction{{"seat", player.seat}, {"id", id}, {"kind", is_thrown ? "throwable" : "animated"}};
    if (is_thrown)
        reaction["target"] = target;
    audience.tell_all(MatchOp::REACTION_PLAYED, reaction);
    return "";
}
