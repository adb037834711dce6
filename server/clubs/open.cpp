/*
 * Answers the clients' calls about clubs, from finding and joining one to chat, weekly chests,
 * recruiting and management. Where a call has input, a wish struct reads it from `Given` and
 * refuses bad values, and the handler receives the filled struct. `Clubs` leaves it to callers to
 * check what a player may do, so the handlers ask the `_why_not…` functions before they change
 * something; these return an error code, or "" for yes. The handlers keep no state of their own
 * but work on the parts of the back end. `open_clubs` has to start `Clubs`, `Recruits` and
 * `ClubWeeks` before a handler runs, and it ties the names of the calls to the handlers.
 */
#include "server/clubs/open.h"
#include "engine/base/text.h"
#include "server/accounts/accounts.h"
#include "server/accounts/public_words.h"
#include "server/accounts/silences.h"
#include "server/clubs/club_view.h"
#include "server/clubs/club_weeks.h"
#include "server/clubs/recruits.h"

namespace {

struct ClubWish {
    std::string group_id;
    void read(Given& given) { given.id("group_id", group_id); }
};

// Names a club by id or by tag. Both may be empty here, since `_get` falls back to the tag when
// there is no id.
struct AnyClubWish {
    std::string group_id, tag;
    void read(Given& given)
    {
        given.text("group_id", group_id, 0, 64);
        given.text("tag", tag, 0, 64);
    }
};

struct SearchWish {
    std::string query;
    bool only_joinable = false;
    void read(Given& given)
    {
        given.text("q", query, 0, 64);
        given.flag("only_joinable", only_joinable);
    }
};

// Both bases have a `read`, which this one hides, so it has to call each of them by name. Without
// one of these calls, the fields of that base would stay unread.
struct JoinWish : ClubWish, DeviceWish {
    std::string code;
    void read(Given& given)
    {
        ClubWish::read(given);
        DeviceWish::read(given);
        given.text("ref", code, 0, 64);
    }
};

struct MemberWish : ClubWish {
    std::string user_id;
    void read(Given& given)
    {
        ClubWish::read(given);
        given.id("user_id", user_id);
    }
};

// The answer of a chief or lieutenant to a player's request. It is a refusal unless `accept` is
// set.
struct RequestAnswer : MemberWish {
    bool accept = false;
    void read(Given& given)
    {
        MemberWish::read(given);
        given.flag("accept", accept);
    }
};

struct RoleWish : MemberWish {
    std::string role;
    void read(Given& given)
    {
        MemberWish::read(given);
        given.choice("role", role, {ClubRules::ROLE_ADMIN, ClubRules::ROLE_MEMBER});
    }
};

/// What a club says about itself. Empty fields don't change.
struct Identity {
    // Without a value, the club keeps its text. A value of "" is a change too, which is how a
    // motto or an announcement can be emptied.
    std::optional<std::string> name, motto, announcement;
    std::string mode;
    Json emblem;
    void read(Given& given)
    {
        // Puts the trimmed text back into the field, so that the checks after it and `apply_to`
        // see the text without outer spaces. The word check is skipped for a field that has no
        // value.
        const auto take = [&](const char* field, std::optional<std::string>& text, int least, int most) {
            given.text(field, text, least, most);
            if (text && public_words::is_forbidden(text.emplace(trimmed(*text))))
                given.refuse("forbidden_text");
        };
        take("name", name, ClubRules::SHORTEST_NAME, ClubRules::LONGEST_NAME);
        // Only the name has to be plain and not reserved. The motto and the announcement just pass
        // the check for forbidden words in `take`.
        if (name && !public_words::is_plain(*name))
            given.refuse("invalid_name");
        if (name && public_words::is_reserved(*name))
            given.refuse("forbidden_text");
        take("motto", motto, 0, ClubRules::MOTTO_MAX);
        take("announcement", announcement, 0, ClubRules::ANNOUNCEMENT_MAX);
        // "" is among the choices because it stands for "leave the mode as it is" in `apply_to`.
        given.choice("mode", mode, {"", ClubRules::MODE_OPEN, ClubRules::MODE_REQUEST, ClubRules::MODE_CLOSED});
        given.dictionary("emblem", emblem);
        // The emblem has to equal its own sanitized form. So a client gets an error for an emblem
        // with unsuitable values, instead of a club whose emblem differs from the one it sent.
        if (emblem.is_object() && !same_value(emblem, ClubEmblem::sanitize(emblem).to_json()))
            given.refuse("invalid_emblem");
    }
    // Overwrites only what the wish contains, so it serves both a new club, where the defaults are
    // set beforehand, and an existing one, where the old values stay.
    void apply_to(Clubs::Club& club) const
    {
        club.name = name.value_or(club.name);
        club.motto = motto.value_or(club.motto);
        club.announcement = announcement.value_or(club.announcement);
        club.mode = mode.empty() ? club.mode : mode;
        if (emblem.is_object())
            club.emblem = ClubEmblem::sanitize(emblem);
    }
    // `_change` asks for the chief if this is true, and for a lieutenant otherwise. It goes by
    // which fields were sent, not by their values: sending the present name again still takes the
    // chief.
    bool changes_more_than_texts() const { return name || !mode.empty() || emblem.is_object(); }
};

// What a founder sends. The tag appears only here and not in `ClubChange`, as it stays the same
// for the life of the club.
struct NewClubWish : Identity {
    std::string tag;
    void read(Given& given)
    {
        // The length limit here is a wide one; `is_valid_tag` decides which tags are allowed.
        given.text("tag", tag, 0, 64);
        if (!ClubRules::is_valid_tag(tag))
            given.refuse("invalid_tag");
        if (public_words::is_forbidden(tag))
            given.refuse("forbidden_text");
        Identity::read(given);
        // `Identity` treats the name as optional because a change may omit it, but a new club
        // needs one.
        if (!name)
            given.refuse("invalid_name");
    }
};

struct ClubChange : ClubWish, Identity {
    void read(Given& given)
    {
        ClubWish::read(given);
        Identity::read(given);
    }
};

struct MessageWish : ClubWish {
    // Starts as a fresh id for each wish, before `read` looks for the client's own reference.
    std::string text, reference = secrets::make_id();
    void read(Given& given)
    {
        ClubWish::read(given);
        Given(given).lines("text", text, 0, 0); // `Messages::write` checks the text
        given.id("reference", reference);
    }
};

struct ChestWish {
    // The week is the decimal number of a club week, kept as text; `_open_chest` compares it with
    // the weeks it accepts.
    std::string week, tier;
    void read(Given& given)
    {
        given.id("week", week);
        given.choice("tier", tier, {"bronze", "silver", "gold", ClubRules::CHIEF_TIER});
    }
};

struct BoardWish {
    std::string board = "week";
    int limit = 30;
    void read(Given& given)
    {
        given.choice("board", board, {"week", "prestige"});
        given.number("limit", limit, 1, 100);
    }
};

struct CodeWish {
    std::string code;
    // The least and the greatest length are the same, so a code of another length is refused
    // before anything is looked up.
    void read(Given& given) { given.text("code", code, int(ClubRules::REF_LENGTH), int(ClubRules::REF_LENGTH)); }
};

}

static Clubs& _clubs(const Call& call)
{
    return call.back_end.part<Clubs>();
}

static Reply _done(const std::string& refusal)
{
    // Turns the result of a `_why_not…` function into a reply: an empty one for "", else the
    // refusal.
    return refusal.empty() ? Reply() : refuse(refusal);
}

/// Returns why the player can't do something in the club that requires this role, or "" if they can.
static std::string _why_not(const Call& call, const std::string& club_id, Clubs::Role least)
{
    // This comes first, so that a wrong club id isn't reported as a missing membership.
    if (!_clubs(call).is_there(club_id))
        return "club_not_found";
    const auto role = _clubs(call).role_of(call.user_id(), club_id);
    // Relies on the order of `Clubs::Role`, from NOBODY up to OWNER. If OWNER is required, a
    // lieutenant gets "forbidden", while a stranger gets "not_a_member". A new role has to be put
    // in its place by rank.
    return role == Clubs::NOBODY ? "not_a_member" : role < least ? "forbidden" : "";
}

/// The same for something that is done to a member, who must have a lower role than the player.
static std::string _why_not_to(const Call& call, const MemberWish& wish, Clubs::Role least)
{
    if (const std::string refusal = _why_not(call, wish.group_id, least); !refusal.empty())
        return refusal;
    const auto role = _clubs(call).role_of(wish.user_id, wish.group_id);
    if (role == Clubs::NOBODY)
        return "member_not_found";
    // The comparison is strict, so equals can't act on each other: a lieutenant can't remove
    // another lieutenant, as ADMIN < ADMIN is false. For the same reason, nobody can aim such a
    // call at themselves, not even the chief.
    return role < _clubs(call).role_of(call.user_id(), wish.group_id) ? "" : "forbidden";
}

// ---------------------------------------------------------------------------------------------------------------------
// Finding clubs

static Reply _mine(Call& call, const DeviceWish& wish)
{
    call.back_end.part<Recruits>().note_device(call.user_id(), wish.device);
    // Both keys are always in the answer, and are null for a player without a club or a request.
    Json answer{{"club", nullptr}, {"pending", nullptr}};
    // `club_of` returns "" for a player without a club, and `find` then has to come back empty.
    // `_board`, `_recruits` and `_resolve_code` use the same chain.
    if (const auto club = _clubs(call).find(_clubs(call).club_of(call.user_id())))
        answer["club"] = club_record(call.back_end, *club, call.user_id());
    // The result of `find` is used unchecked, so a request must not outlive the club it is for.
    if (const auto request = _clubs(call).request_of(call.user_id()))
        answer["pending"] = club_card(call.back_end, *_clubs(call).find(request->club_id));
    return answer;
}

static Reply _get(Call& call, const AnyClubWish& wish)
{
    // The id wins if both are given. The tag is put in upper case first, so "abc" finds the club
    // ABC.
    const auto club =
        wish.group_id.empty() ? _clubs(call).find_by_tag(upper(wish.tag)) : _clubs(call).find(wish.group_id);
    if (!club)
        return refuse("club_not_found");
    return {{"club", club_record(call.back_end, *club, call.user_id())},
        {"member", _clubs(call).is_member(club->id, call.user_id())}};
}

static Reply _search(Call& call, const SearchWish& wish)
{
    constexpr int MOST = 30;
    Json found = Json::array();
    for (const auto& club : _clubs(call).search(trimmed(wish.query), wish.only_joinable, MOST))
        found.push_back(club_card(call.back_end, club));
    return {{"clubs", std::move(found)}};
}

static Json _board_entry(const Call& call, const Clubs::Club& club, int score, int rank)
{
    // The level comes from the points of all weeks, whichever board is shown; `score` is what the
    // board is sorted by.
    return {{"group_id", club.id}, {"tag", club.tag}, {"name", club.name},
        {"level", ClubPay::shared().level_at(club.points)}, {"members", _clubs(call).member_count(club.id)},
        {"score", score}, {"rank", rank}, {"emblem", club.emblem.to_json()}};
}

static Reply _board(Call& call, const BoardWish& wish)
{
    const auto& weeks = call.back_end.part<ClubWeeks>();
    const bool is_of_week = wish.board == "week";
    Json entries = Json::array();
    // Compares with the last entry only, so clubs have to be added with the highest score first.
    // Scores of 50, 50 and 40 get the ranks 1, 1 and 3: the second copies the rank before it, and
    // the third finds two entries and takes 2 + 1.
    const auto add = [&](const Clubs::Club& club, int score) { // clubs with the same score share a rank
        const bool is_equal = !entries.empty() && entries.back()["score"] == score;
        entries.push_back(
            _board_entry(call, club, score, is_equal ? int32_in(entries.back(), "rank") : int(entries.size()) + 1));
    };
    if (is_of_week)
        for (const auto& [club_id, points] : weeks.best_clubs(wish.limit))
            add(*_clubs(call).find(club_id), points);
    else
        for (const auto& club : _clubs(call).strongest(wish.limit))
            add(club, club.prestige);

    // The player's own club, which may be too far down to be among the entries. So its rank is
    // asked for separately instead of being looked up there. This stays null without a club or
    // with a score of 0.
    Json mine;
    if (const auto club = _clubs(call).find(_clubs(call).club_of(call.user_id()))) {
        const int score = is_of_week ? weeks.points_of(club->id, weeks.this_week()) : club->prestige;
        if (score > 0)
            mine = _board_entry(
                call, *club, score, is_of_week ? weeks.rank_of(club->id) : _clubs(call).prestige_rank(*club));
    }
    return {{"entries", std::move(entries)}, {"mine", std::move(mine)},
        {"week_ends_at_ms", ClubWeeks::end_of(weeks.this_week())}};
}

// ---------------------------------------------------------------------------------------------------------------------
// Joining and leaving

static std::string _why_not_new(const Call& call)
{
    // A player has one club and one request at most, and `Clubs` expects its callers to see to
    // that. Founding a club and joining one both pass through here, so a player with a waiting
    // request can't found a club either.
    if (!_clubs(call).club_of(call.user_id()).empty())
        return "already_in_club";
    return _clubs(call).request_of(call.user_id()) ? "already_requesting" : "";
}

static Reply _create(Call& call, const NewClubWish& wish)
{
    // A silenced player can't found a club, whose name and texts others would read. `_change`
    // checks the same.
    if (const std::string refusal = Silences::why(call.back_end, call.user_id()); !refusal.empty())
        return refuse(refusal);
    if (const std::string refusal = _why_not_new(call); !refusal.empty())
        return refuse(refusal);
    if (_clubs(call).find_by_tag(wish.tag))
        return refuse("tag_taken");
    // The mode is set before `apply_to`, which keeps it if the founder chose none. Points and
    // prestige start at 0, and the id comes from `create`.
    Clubs::Club club{.tag = wish.tag, .mode = ClubRules::MODE_REQUEST, .owner_id = call.user_id()};
    wish.apply_to(club);
    const std::string id = _clubs(call).create(club);
    // The code is empty because a founder wasn't recruited by anybody.
    call.back_end.part<Recruits>().note_entry(call.user_id(), id, "", "");
    return {{"group_id", id}};
}

static std::string _why_not_join(const Call& call, const Clubs::Club& club)
{
    const Clubs& clubs = _clubs(call);
    // This and the next check come before `_why_not_new`, which would also refuse these players,
    // but with the less exact "already_in_club" or "already_requesting".
    if (clubs.is_member(club.id, call.user_id()))
        return "already_member";
    if (const auto request = clubs.request_of(call.user_id()); request && request->club_id == club.id)
        return "already_requested";
    if (const std::string refusal = _why_not_new(call); !refusal.empty())
        return refusal;
    if (club.mode == ClubRules::MODE_CLOSED)
        return "club_closed";
    // Applies to clubs that take requests too: while a club is full, nobody can start to wait for
    // a place.
    if (clubs.is_full(club.id))
        return "club_full";
    const bool needs_request = club.mode == ClubRules::MODE_REQUEST;
    // The limit counts only where a request is needed; an open club lets the player in at once.
    // With 50 players waiting, the next one is refused.
    return needs_request && clubs.requests_to(club.id).size() >= Clubs::MOST_REQUESTS ? "too_many_requests" : "";
}

static Reply _join(Call& call, const JoinWish& wish)
{
    const auto club = _clubs(call).find(wish.group_id);
    // A missing club yields a refusal as well, so `club` certainly has a value after the return
    // below.
    const std::string refusal = club ? _why_not_join(call, *club) : "club_not_found";
    if (!refusal.empty())
        return refuse(refusal);
    // `_why_not_join` has turned away closed clubs, so a club that isn't open takes requests.
    const bool is_open = club->mode == ClubRules::MODE_OPEN;
    if (is_open) {
        _clubs(call).join(club->id, call.user_id());
        // An entry is noted only once the player is in. For a request, the code and the device are
        // stored with it, and `_answer_request` notes them on acceptance.
        call.back_end.part<Recruits>().note_entry(call.user_id(), club->id, wish.code, wish.device);
    } else
        _clubs(call).ask({call.user_id(), club->id, wish.code, wish.device});
    return {{"joined", is_open}, {"requested", !is_open}};
}

static Reply _cancel_request(Call& call)
{
    if (!_clubs(call).request_of(call.user_id()))
        return refuse("request_not_found");
    _clubs(call).forget_request(call.user_id());
    return {};
}

static Reply _answer_request(Call& call, const RequestAnswer& answer)
{
    Clubs& clubs = _clubs(call);
    if (const std::string refusal = _why_not(call, answer.group_id, Clubs::ADMIN); !refusal.empty())
        return refuse(refusal);
    const auto request = clubs.request_of(answer.user_id);
    // A request to another club is treated like none, so that lieutenants can only answer those
    // made to their own club.
    if (!request || request->club_id != answer.group_id) {
        const std::string club_id = clubs.club_of(answer.user_id); // another lieutenant may have accepted the request
        // Tells the two cases apart for the client: a player without a club, or already in this
        // one, gives "request_not_found"; one who has joined elsewhere gives
        // "target_in_other_club".
        return refuse(club_id.empty() || club_id == answer.group_id ? "request_not_found" : "target_in_other_club");
    }
    const auto club = clubs.find(answer.group_id);
    // Handled before the check for a free place, so requests can be turned down while the club is
    // full.
    if (!answer.accept) {
        clubs.forget_request(answer.user_id);
        clubs.tell(answer.user_id, *club, "« " + club->name + " » n'a pas de place pour toi cette fois", "");
        return {};
    }
    // The club may have filled up since the player asked. The request isn't touched here, so it
    // can be accepted later when there is a place.
    if (clubs.is_full(club->id))
        return refuse("club_full");
    clubs.join(club->id, answer.user_id);
    // `request` is a copy taken before `join`, so the code and the device are at hand whatever
    // `join` does with the stored request.
    call.back_end.part<Recruits>().note_entry(answer.user_id, club->id, request->code, request->device);
    clubs.tell(answer.user_id, *club, "Te voilà dans « " + club->name + " »", "");
    return {};
}

static Reply _leave(Call& call)
{
    Clubs& clubs = _clubs(call);
    const std::string club_id = clubs.club_of(call.user_id());
    if (club_id.empty())
        return refuse("not_in_club");
    // A chief can't leave others behind without a chief, and has to use `_hand_over` or
    // `_disband`. A chief who is alone may go, and `part` then deletes the club.
    if (clubs.role_of(call.user_id(), club_id) == Clubs::OWNER && clubs.member_count(club_id) > 1)
        return refuse("owner_must_transfer");
    clubs.part(club_id, call.user_id(), call.user_id());
    return {};
}

// ---------------------------------------------------------------------------------------------------------------------
// For members

static Reply _write(Call& call, const MessageWish& wish)
{
    // Membership is checked here; the refusals about the message itself come from
    // `Messages::write`.
    if (const std::string refusal = _why_not(call, wish.group_id, Clubs::MEMBER); !refusal.empty())
        return refuse(refusal);
    auto& messages = call.back_end.part<Messages>();
    const auto written =
        messages.write(messages.channel_of_circle(wish.group_id), call.user_id(), wish.text, wish.reference);
    if (!written.refusal.empty())
        return refuse(written.refusal);
    const ChatMessage& message = written.message;
    return {{"message_id", message.id}, {"channel_id", message.channel_id}, {"created_at_ms", message.created_at_ms},
        {"number", message.number}};
}

static std::string _why_not_open(
    const Call& call, const std::string& club_id, std::int64_t week, const ClubWeeks::Chest& chest)
{
    // A chest that has been opened says so before the other reasons are looked at, which is what a
    // client needs to know when it repeats a request.
    if (chest.is_claimed)
        return "already_claimed";
    if (!chest.is_reached)
        return "goal_not_reached";
    // Counts what the player did for this very club in this very week, so reaching the goal isn't
    // enough for a member who took no part.
    return call.back_end.part<ClubWeeks>().score_of(call.user_id(), club_id, week).is_active() ? "" : "not_active";
}

static Reply _open_chest(Call& call, const ChestWish& wish)
{
    auto& weeks = call.back_end.part<ClubWeeks>();
    auto& economy = call.back_end.part<Economy>();
    const std::string club_id = _clubs(call).club_of(call.user_id());
    if (club_id.empty())
        return refuse("not_in_club");
    std::int64_t week = weeks.this_week();
    // Accepts this week and the one before, and leaves `week` at the one that was asked for. If
    // this is week 120, "120" matches at once and `week` stays 120; "119" fails the first
    // comparison, and the second lowers `week` to 119 and matches; "118" is refused.
    if (wish.week != std::to_string(week) && wish.week != std::to_string(--week))
        return refuse("chest_expired");
    const bool is_of_chief = wish.tier == ClubRules::CHIEF_TIER;
    // Goes by the role at the moment of the claim, also for the chest of last week.
    if (is_of_chief && _clubs(call).role_of(call.user_id(), club_id) != Clubs::OWNER)
        return refuse("forbidden");
    const auto chests = weeks.chests_of(call.user_id(), club_id, week);
    // `chests_of` has to contain each tier that `ChestWish` lets through, except the chief's,
    // because the result of the search is used unchecked.
    const ClubWeeks::Chest chest = is_of_chief ? weeks.chief_chest_of(call.user_id(), club_id, week)
                                               : *std::ranges::find(chests, wish.tier, &ClubWeeks::Chest::tier);
    std::string refusal = _why_not_open(call, club_id, week, chest);
    // `open` has the last word: if it returns false, the chest counts as claimed, even though the
    // check above still saw it closed.
    if (refusal.empty() && !weeks.open(call.user_id(), club_id, week, chest))
        refusal = "already_claimed";
    // The state tells the client what an earlier request has done if its reply got lost.
    return refusal.empty()
        ? economy.answer(
              call, {{"coins", chest.reward.coins}, {"gems", chest.reward.gems}, {"fragments", chest.reward.fragments}})
        : refuse(refusal, 409, economy.state(call.user_id()));
}

static Reply _recruits(Call& call, const DeviceWish& wish)
{
    auto& recruits = call.back_end.part<Recruits>();
    recruits.note_device(call.user_id(), wish.device);
    const std::string code = recruits.code_of(call.user_id());
    const auto club = _clubs(call).find(_clubs(call).club_of(call.user_id()));
    const auto tally = recruits.tally_of(call.user_id());
    const auto& pay = RecruitPay::shared();
    const auto reward = [](const RecruitPay::Reward& reward) {
        return Json{{"coins", reward.coins}, {"gems", reward.gems}};
    };
    // The link leads to the recruiter's club, so it is empty for a player without one. The code is
    // sent regardless.
    return {{"code", code}, {"invite_link", club ? fmt::format("tamoludo://club/{}?r={}", club->tag, code) : ""},
        {"validated", tally.validated}, {"week_paid", tally.week_paid},
        {"table",
            {{"new", {{"prime", reward(pay.prime)}, {"gift", reward(pay.gift)}}}, {"weekly_cap", pay.weekly_cap}}},
        {"recruits", recruits.list(call.user_id())}};
}

static Reply _resolve_code(Call& call, const CodeWish& wish)
{
    const std::string recruiter_id = call.back_end.part<Recruits>().owner_of(wish.code);
    // Players can't recruit themselves, so their own code is refused with a separate error.
    if (recruiter_id.empty() || recruiter_id == call.user_id())
        return refuse(recruiter_id.empty() ? "code_not_found" : "own_code");
    // Looks up the club in which the recruiter is now. The code belongs to the player, so it leads
    // to another club once they move.
    const auto club = _clubs(call).find(_clubs(call).club_of(recruiter_id));
    if (!club)
        return refuse("recruiter_without_club");
    return {{"code", wish.code}, {"group_id", club->id}, {"tag", club->tag}, {"name", club->name},
        {"recruiter_name", call.back_end.part<Accounts>().find(recruiter_id)->name()}};
}

// ---------------------------------------------------------------------------------------------------------------------
// Managing a club

static Reply _change(Call& call, const ClubChange& wish)
{
    // A lieutenant may change the motto and the announcement; the name, the mode and the emblem
    // are up to the chief.
    std::string refusal = _why_not(call, wish.group_id, wish.changes_more_than_texts() ? Clubs::OWNER : Clubs::ADMIN);
    if (refusal.empty())
        refusal = Silences::why(call.back_end, call.user_id());
    if (!refusal.empty())
        return refuse(refusal);
    // Starts from a copy of the whole club, because `change` writes everything but the tag. Fields
    // that the wish leaves out are thus written back with their old values.
    auto club = *_clubs(call).find(wish.group_id);
    wish.apply_to(club);
    _clubs(call).change(club);
    return {};
}

static Reply _kick(Call& call, const MemberWish& wish)
{
    // Lieutenants can remove plain members only, and the chief can remove anyone else. Passing the
    // caller's id to `part` marks this as a removal, whereas `_leave` passes the player's own id
    // twice.
    const std::string refusal = _why_not_to(call, wish, Clubs::ADMIN);
    if (refusal.empty())
        _clubs(call).part(wish.group_id, wish.user_id, call.user_id());
    return _done(refusal);
}

static Reply _set_role(Call& call, const RoleWish& wish)
{
    Clubs& clubs = _clubs(call);
    // Since the target must rank below the chief, chiefs can't change their own role here; that
    // takes `_hand_over`.
    if (const std::string refusal = _why_not_to(call, wish, Clubs::OWNER); !refusal.empty())
        return refuse(refusal);
    const bool wants_admin = wish.role == ClubRules::ROLE_ADMIN;
    const bool is_admin = clubs.role_of(wish.user_id, wish.group_id) == Clubs::ADMIN;
    // The limit matters only if the number of lieutenants would grow. Naming someone who already
    // is one passes even when all places are taken, and so does making one a plain member.
    if (wants_admin && !is_admin && clubs.lieutenant_count(wish.group_id) >= ClubRules::MAX_LIEUTENANTS)
        return refuse("too_many_lieutenants");
    clubs.set_admin(wish.group_id, wish.user_id, wants_admin);
    return {};
}

static Reply _hand_over(Call& call, const MemberWish& wish)
{
    std::string refusal = _why_not_to(call, wish, Clubs::OWNER);
    // A guest can't become chief. This matches `rpc_club_create`, which is open to accounts only;
    // otherwise handing over would be a way around that rule.
    if (refusal.empty() && call.back_end.part<Accounts>().is_guest(wish.user_id))
        refusal = "target_account_required";
    if (refusal.empty())
        _clubs(call).hand_over(wish.group_id, wish.user_id);
    return _done(refusal);
}

static Reply _disband(Call& call, const ClubWish& wish)
{
    // Unlike `_leave`, this doesn't require that the chief is the last member.
    const std::string refusal = _why_not(call, wish.group_id, Clubs::OWNER);
    if (refusal.empty())
        _clubs(call).remove(wish.group_id);
    return _done(refusal);
}

void open_clubs(BackEnd& back_end)
{
    // Each part is started and also provided under an interface, so that other code can reach it
    // without knowing the class. The handlers here ask for the classes themselves.
    back_end.provide<Circles>(back_end.start<Clubs>(back_end));
    back_end.provide<SharedPhones>(back_end.start<Recruits>(back_end));
    back_end.provide<MatchExtra>(back_end.start<ClubWeeks>(back_end));

    Calls& calls = back_end.calls;
    // Puts all these calls under the feature "clubs"; a call that names no rate gets {0, 0}.
    const auto rules = [](Rate rate = {0, 0}) { return CallRules{.feature = "clubs", .rate = rate}; };
    calls.add("rpc_club_mine", _mine, rules());
    calls.add("rpc_club_get", _get, rules());
    calls.add("rpc_club_search", _search, rules({2, 20}));
    calls.add("rpc_club_leaderboard", _board, rules({2, 20}));
    // Written out in full because `rules` has no way to set `who`.
    calls.add("rpc_club_create", _create, {.who = CallRules::ACCOUNTS, .feature = "clubs", .rate = {1.0 / 60, 10}});
    calls.add("rpc_club_join", _join, rules({0.1, 20}));
    calls.add("rpc_club_cancel_request", _cancel_request, rules());
    calls.add("rpc_club_respond_request", _answer_request, rules());
    calls.add("rpc_club_leave", _leave, rules());
    calls.add("rpc_club_kick", _kick, rules());
    calls.add("rpc_club_set_role", _set_role, rules());
    calls.add("rpc_club_transfer", _hand_over, rules());
    calls.add("rpc_club_update", _change, rules({0.1, 20}));
    calls.add("rpc_club_disband", _disband, rules());
    calls.add("rpc_club_send_message", _write, rules());
    calls.add("rpc_club_claim_chest", _open_chest, rules());
    calls.add("rpc_club_recruits", _recruits, rules());
    calls.add("rpc_club_resolve_code", _resolve_code, rules({0.2, 20})); // so that nobody can try them all
}
