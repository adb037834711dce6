/*
 * Serves the calls of clients about tournaments, from founding and joining them to reports,
 * partners, sponsors and payment details. open_tournaments starts the parts that hold the data and
 * registers a handler for each call. The wish types read what the client sent with wide limits,
 * and the handlers check it and refuse with a code the client can tell apart. Most handlers find
 * their tournament through _by_code or _by_id, which treat one that the player may not see as
 * missing. Creating, joining, leaving and cancelling answer through Economy.
 */
#include "server/tournaments/open.h"
#include "engine/base/base64.h"
#include "engine/base/secrets.h"
#include "engine/base/text.h"
#include "game/shared/goods/tournament_pay.h"
#include "server/accounts/public_words.h"
#include "server/accounts/shared_phones.h"
#include "server/safety/reports.h"
#include "server/tournaments/tournament_view.h"

namespace {

/// Texts and numbers are checked below, where each fault has a code of its own.
struct NewTournament : DeviceWish {
    Tournament plan{.format = ""};
    std::int64_t starts_in = 0, duration = 24 * 3600;
    std::string reference; ///< the same for each attempt, as a reply may get lost
    void read(Given& given)
    {
        DeviceWish::read(given);
        std::string visibility;
        given.text("display_name", plan.name, 0, 1000);
        given.lines("description", plan.description, 0, 4000);
        given.text("visibility", visibility, 0, 64);
        given.number("starts_in_s", starts_in, 0, INT_MAX);
        given.number("duration_s", duration, 0, INT_MAX);
        given.number("match_party_size", plan.party_size, 0, INT_MAX);
        given.number("max_players", plan.max_players, 0, INT_MAX);
        given.text("theme_color", plan.theme_color, 0, 64);
        given.number("entry_fee", plan.entry_fee, 0, INT_MAX);
        given.text("format", plan.format, 0, 64);
        given.number("round_minutes", plan.round_minutes, 0, INT_MAX);
        given.text("reference", reference, 0, 64);
        // Trimmed before any check, so that surrounding spaces don't count towards the lengths and
        // aren't stored.
        plan.name = trimmed(plan.name);
        plan.description = trimmed(plan.description);
        // Any word other than PUBLIC makes the tournament private, so a misspelt one can't publish
        // it by accident.
        plan.is_public = visibility == "PUBLIC";
        // The plan starts with an empty format so that a missing choice can be told apart here and
        // becomes an arena.
        if (plan.format.empty())
            plan.format = Tournament::ARENA;
    }
};

struct CodeWish {
    std::string code;
    void read(Given& given) { given.text("code", code, 0, 64); }
};

struct EventWish {
    std::string event_id;
    void read(Given& given) { given.id("event_id", event_id); }
};

// Names the tournament by code or by id. _join looks at event_id only if the code is empty.
struct JoinWish : DeviceWish {
    std::string code, event_id;
    void read(Given& given)
    {
        DeviceWish::read(given);
        given.text("code", code, 0, 64);
        given.text("event_id", event_id, 0, 64);
    }
};

// The same call shows the bracket and, if checkin is set, checks the player in first.
struct BracketWish : EventWish {
    bool checks_in = false;
    void read(Given& given)
    {
        EventWish::read(given);
        given.flag("checkin", checks_in);
    }
};

struct TournamentReport : EventWish {
    std::string reason, details;
    void read(Given& given)
    {
        EventWish::read(given);
        given.choice("reason", reason, {"INAPPROPRIATE_NAME", "SPAM", "OTHER"});
        given.lines("details", details, 0, 300);
    }
};

struct PartnerWish : Organizers::Application {
    void read(Given& given)
    {
        given.text("link", link, 0, 1000);
        given.text("city", city, 0, 1000);
        given.text("country", country, 0, 1000);
        given.lines("message", message, 0, 300);
        // Negative numbers are let through here, so that _why_not_apply can refuse them with
        // invalid_followers.
        given.number("followers", followers, INT_MIN, INT_MAX);
    }
};

struct AccountWish : Payouts::Account {
    void read(Given& given)
    {
        given.text("name", name, 0, 1000);
        given.text("phone", phone, 0, 64);
        // The client's "operator" goes into provider, as operator is a reserved word in C++.
        given.text("operator", provider, 0, 64);
    }
};

struct SponsorWish : EventWish {
    std::string name, link, banner;
    void read(Given& given)
    {
        EventWish::read(given);
        given.text("name", name, 0, 1000);
        given.text("link", link, 0, 1000);
        given.text("banner", banner, 0, MOST_BYTES);
    }
    // Banners arrive as Base64, which makes 4 characters of 3 bytes: 300 bytes become 400
    // characters. Twice the limit leaves room for that, and for the other fields when
    // open_tournaments applies the same number to the whole call.
    static constexpr int MOST_BYTES = 2 * Sponsors::MOST_BYTES;
};

}

static Tournaments& _tournaments(const Call& call)
{
    return call.back_end.part<Tournaments>();
}

static TournamentView& _view(const Call& call)
{
    return call.back_end.part<TournamentView>();
}

// The checks in this file return a code, or "" if nothing is wrong. This turns such a result into
// the reply.
static Reply _done(const std::string& refusal)
{
    return refusal.empty() ? Reply() : refuse(refusal);
}

static bool _has_length(const std::string& text, int least, int most)
{
    return text_length(text) >= least && text_length(text) <= most;
}

static bool _is_link(const std::string& text)
{
    constexpr std::string_view HTTPS = "https://";
    return text.starts_with(HTTPS) && _has_length(text, int(HTTPS.size()) + 4, 200) && text.find(' ') == text.npos;
}

// ---------------------------------------------------------------------------------------------------------------------
// Creating a tournament

static std::string _fault_in_texts(const Tournament& plan)
{
    constexpr int MOST_DESCRIPTION = 200;
    // Both limits are included: names of 3 and of 40 characters pass.
    if (!_has_length(plan.name, 3, 40))
        return "invalid_name";
    if (text_length(plan.description) > MOST_DESCRIPTION)
        return "invalid_description";
    // Line breaks become spaces, so that forbidden words spread over two lines are checked as one
    // text. Reserved words matter only in the name.
    const bool is_forbidden = public_words::is_forbidden(plan.name) || public_words::is_reserved(plan.name)
        || public_words::is_forbidden(replaced(plan.description, "\n", " "));
    return is_forbidden ? "forbidden_text" : "";
}

static std::string _fault_in_format(const NewTournament& wish, Organizers::Level level)
{
    constexpr std::int64_t HOUR = 3600, WEEK = 7 * 24 * HOUR;
    const Tournament& plan = wish.plan;
    if (plan.format != Tournament::ARENA && plan.format != Tournament::ELIMINATION && plan.format != Tournament::SWISS)
        return "invalid_format";
    // The format has to be a known one before this asks whether the organiser's level includes it.
    if (!Organizers::may_have(level, plan.format))
        return "format_not_allowed";
    // Formats with rounds need the whole check-in period before the start. An arena may start at
    // once.
    if (plan.has_rounds() && wish.starts_in < Tournament::CHECK_IN_SECONDS)
        return "bracket_start_too_soon";
    const bool is_round = plan.round_minutes == 20 || plan.round_minutes == 30 || plan.round_minutes == 45;
    // Duration and round length are checked for every format, although _create uses only one of
    // them to find the end: the rounds if there are any, else the duration.
    if (wish.starts_in > WEEK || wish.duration < HOUR || wish.duration > WEEK || !is_round)
        return "invalid_schedule";
    // Parties of 4 are possible only in formats without rounds.
    const bool is_party = plan.party_size == 2 || (plan.party_size == 4 && !plan.has_rounds());
    const bool has_size =
        plan.max_players >= plan.party_size && plan.max_players <= Organizers::limits_of(level).max_players;
    return is_party && has_size ? "" : "invalid_size";
}

static std::string _why_not_found(const Call& call, const NewTournament& wish)
{
    const auto& organizers = call.back_end.part<Organizers>();
    const Organizers::Level level = organizers.level_of(call.user_id());
    const auto limits = Organizers::limits_of(level);
    const auto& fees = TournamentPay::shared().entry_fees;
    // Returns the first reason found, so the order decides which code the client sees. The levels
    // are compared by their order, and FRIENDS is the lowest that may create a tournament.
    if (level < Organizers::FRIENDS)
        return "not_eligible";
    if (organizers.active_count(call.user_id()) >= limits.max_active)
        return "too_many_active";
    if (wish.plan.is_public && !limits.is_public_allowed)
        return "public_not_allowed";
    if (std::string fault = _fault_in_texts(wish.plan); !fault.empty())
        return fault;
    if (std::string fault = _fault_in_format(wish, level); !fault.empty())
        return fault;
    // A free tournament needs no further check.
    if (wish.plan.entry_fee == 0)
        return "";
    // Charging a fee takes a level that may hold public tournaments, even if this one is private.
    // The fee also has to be one of those in TournamentPay.
    if (!limits.is_public_allowed)
        return "fee_not_allowed";
    return std::ranges::find(fees, wish.plan.entry_fee) != fees.end() ? "" : "invalid_fee";
}

static Reply _creation_reply(Call& call, const Tournament& tournament)
{
    return call.back_end.part<Economy>().answer(call, {{"event_id", tournament.id}, {"invite_code", tournament.code}});
}

static Reply _create(Call& call, const NewTournament& wish)
{
    // The same player with the same reference gets the same id each time, so a repeated attempt
    // finds the first tournament instead of founding and paying for another. Including the user id
    // keeps equal references of two players apart.
    const std::string id = wish.reference.empty()
        ? ""
        : "tournament_" + secrets::fingerprint(call.user_id() + " " + wish.reference).substr(0, 20);
    // Comes before the checks, as the first attempt may have changed their outcome: the tournament
    // it founded already counts towards the limit of active ones.
    if (const auto found = _tournaments(call).find(id))
        return _creation_reply(call, *found);
    if (const std::string refusal = _why_not_found(call, wish); !refusal.empty())
        return refuse(refusal);
    Tournament plan = wish.plan;
    plan.id = id;
    plan.organizer_id = call.user_id();
    // Accepts "#" and exactly six hexadecimal digits, such as "#12ab9F". Anything else, like
    // "#fff", is replaced by a default instead of refused. The size is tested first, so that
    // reading the first character is valid.
    const bool is_color = plan.theme_color.size() == 7 && plan.theme_color[0] == '#'
        && plan.theme_color.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos;
    if (!is_color)
        plan.theme_color = "#ffc72b";
    plan.starts_at = call.back_end.clock.unix_seconds() + wish.starts_in;
    // The time for all rounds if the tournament fills up: 4 rounds of 30 minutes take 7200
    // seconds. It sets the end only for formats with rounds.
    const std::int64_t longest = Rounds::count_for(plan.max_players) * plan.round_minutes * 60;
    plan.ends_at = plan.starts_at + (plan.has_rounds() ? longest : wish.duration);
    const auto founded = _tournaments(call).found(plan, wish.device);
    if (!founded)
        return refuse("insufficient_funds");
    return _creation_reply(call, *founded);
}

// ---------------------------------------------------------------------------------------------------------------------
// Joining and leaving

static std::optional<Tournament> _by_code(const Call& call, const std::string& code)
{
    // Codes may be typed in lower case or with spaces around them: " abc234 " finds ABC234. A
    // blocked player gets the same answer as for a code that doesn't exist.
    auto tournament = _tournaments(call).find_by_code(upper(trimmed(code)));
    return tournament && !_view(call).is_blocked(*tournament, call.user_id()) ? tournament : std::nullopt;
}

/// Returns nothing if the player may not know about the tournament.
static std::optional<Tournament> _by_id(const Call& call, const std::string& event_id)
{
    auto tournament = _tournaments(call).find(event_id);
    return tournament && !_view(call).is_hidden_from(*tournament, call.user_id()) ? tournament : std::nullopt;
}

static Reply _resolve(Call& call, const CodeWish& wish)
{
    const auto tournament = _by_code(call, wish.code);
    if (!tournament)
        return refuse("not_found");
    // Only shows the tournament, without joining it. The id is added because later calls, such as
    // the one for the bracket, need it.
    Json event = _view(call).event(*tournament, call.user_id());
    event["event_id"] = tournament->id;
    return {{"tournament", std::move(event)}};
}

static std::string _why_not_join(const Call& call, const Tournament& tournament)
{
    const bool is_running = tournament.state == Tournament::RUNNING;
    // The clock is asked as well as the state, so nobody joins after the end even while the state
    // doesn't show it yet.
    if (tournament.is_over() || call.back_end.clock.unix_seconds() > tournament.ends_at)
        return "ended";
    // Once the rounds have begun the field is fixed, whereas an arena can be joined while it runs.
    if (tournament.has_rounds() && is_running)
        return "checkin_closed";
    // A new account has some coins: nobody is to win those of many accounts that they have made themselves.
    if (tournament.entry_fee > 0 && _tournaments(call).is_newcomer(call.user_id()))
        return "hardly_played";
    return _tournaments(call).member_count(tournament) >= tournament.max_players ? "full" : "";
}

static Reply _join(Call& call, const JoinWish& wish)
{
    const auto tournament = wish.code.empty() ? _by_id(call, wish.event_id) : _by_code(call, wish.code);
    if (!tournament)
        return refuse("not_found");
    // Somebody who is already in gets a success with "already" set, before any other check and
    // without joining or paying again. A client that missed the first reply can therefore ask once
    // more, even if the tournament is full by now.
    const bool is_in = _tournaments(call).member(*tournament, call.user_id()).has_value();
    const Json reply{{"event_id", tournament->id}, {"entry_fee", tournament->entry_fee}, {"already", is_in}};
    if (is_in)
        return reply;
    if (const std::string refusal = _why_not_join(call, *tournament); !refusal.empty())
        return refuse(refusal);
    // The checks above have dealt with the other reasons, so a failure here is reported as a lack
    // of coins.
    if (!_tournaments(call).join(*tournament, call.user_id(), wish.device))
        return refuse("insufficient_funds");
    return call.back_end.part<Economy>().answer(call, reply);
}

static Reply _leave(Call& call, const EventWish& wish)
{
    const auto tournament = _by_id(call, wish.event_id);
    // Not being a member gives the same code as a tournament that doesn't exist.
    if (!tournament || !_tournaments(call).member(*tournament, call.user_id()))
        return refuse("not_found");
    // The organiser has to stay a member; what they can do instead is cancel, by _cancel.
    if (tournament->organizer_id == call.user_id())
        return refuse("organizer_cannot_leave");
    if (tournament->is_over())
        return refuse("ended");
    // Whether coins came back is decided there and passed on, so that the client can tell the
    // player.
    const bool is_refunded = _tournaments(call).leave(*tournament, call.user_id());
    return call.back_end.part<Economy>().answer(call, {{"refunded", is_refunded}});
}

static Reply _cancel(Call& call, const EventWish& wish)
{
    const auto tournament = _by_id(call, wish.event_id);
    if (!tournament)
        return refuse("not_found");
    if (tournament->organizer_id != call.user_id())
        return refuse("forbidden");
    if (tournament->state == Tournament::CANCELLED)
        return call.back_end.part<Economy>().answer(call); // the player asks again, as the first reply got lost
    if (tournament->is_over())
        return refuse("ended");
    _tournaments(call).call_off(*tournament, Tournament::CANCELLED);
    return call.back_end.part<Economy>().answer(call);
}

static std::string _check_in(Call& call, const Tournament& tournament)
{
    if (!_tournaments(call).member(tournament, call.user_id()))
        return "event_not_member";
    // Checking in is possible only in formats with rounds, from CHECK_IN_SECONDS before the start
    // until the state is no longer OPEN. The end thus depends on the change of state and not on
    // the clock.
    if (tournament.state != Tournament::OPEN || !tournament.has_rounds())
        return "checkin_closed";
    if (call.back_end.clock.unix_seconds() < tournament.starts_at - Tournament::CHECK_IN_SECONDS)
        return "checkin_not_open";
    _tournaments(call).check_in(tournament, call.user_id());
    return "";
}

static Reply _bracket(Call& call, const BracketWish& wish)
{
    const auto tournament = _by_id(call, wish.event_id);
    if (!tournament)
        return refuse("not_found");
    // Checking in comes before the bracket is put together, so the reply already reflects it. If
    // it is refused, the client gets the code and no bracket.
    if (const std::string refusal = wish.checks_in ? _check_in(call, *tournament) : ""; !refusal.empty())
        return refuse(refusal);
    return {{"bracket", _view(call).bracket(*tournament, call.user_id())}};
}

// ---------------------------------------------------------------------------------------------------------------------
// Everything about a player

static Reply _profile(Call& call)
{
    return _view(call).profile(call.user_id());
}

static Reply _mine(Call& call)
{
    return _view(call).list(call.user_id());
}

/// Stored with the reports about players, as the organiser is responsible for the tournament.
static Reply _report(Call& call, const TournamentReport& wish)
{
    const auto tournament = _by_id(call, wish.event_id);
    // Without an organiser there is nobody whom the report could be about.
    if (!tournament || tournament->organizer_id.empty())
        return refuse("not_found");
    if (tournament->organizer_id == call.user_id())
        return refuse("forbidden");
    auto& reports = call.back_end.part<Reports>();
    // Stands in for a chat channel and is what has_reported looks for, so each player can report a
    // tournament once, whatever the reason given.
    const std::string channel = "tournament:" + tournament->id;
    if (reports.has_reported(call.user_id(), channel))
        return refuse("already_reported");
    // Code, name and description come from the stored tournament and not from the reporter, who
    // supplies only the reason and the details.
    reports.add({.user_id = tournament->organizer_id,
        .reason = wish.reason,
        .details = trimmed(wish.details),
        .channel_id = channel,
        .message_id = tournament->code,
        .message_text =
            fmt::format("tournament {}: {}\n{}", tournament->code, tournament->name, tournament->description),
        .reporter_id = call.user_id(),
        .created_at_ms = call.now(),
        .is_proven = true});
    return {};
}

// ---------------------------------------------------------------------------------------------------------------------
// Partners, sponsors and money

static std::string _why_not_apply(const Call& call, const Organizers::Application& wish)
{
    const auto& organizers = call.back_end.part<Organizers>();
    const Organizers::Level level = organizers.level_of(call.user_id());
    const auto former = organizers.application_of(call.user_id());
    // Partners are told so before the next check, which would otherwise refuse them as forbidden:
    // only the level ORGANIZER may apply.
    if (level == Organizers::PARTNER)
        return "already_partner";
    if (level != Organizers::ORGANIZER)
        return "forbidden";
    if (former && former->status == "PENDING")
        return "already_pending";
    // After a decision the player has to wait for RETRY_SECONDS. This relies on the check above,
    // as a pending application has not been decided yet.
    if (former && call.back_end.clock.unix_seconds() < former->decided_at + Organizers::RETRY_SECONDS)
        return "retry_later";
    if (!_is_link(wish.link))
        return "invalid_link";
    if (wish.followers <= 0)
        return "invalid_followers";
    return _has_length(wish.city, 2, 40) && _has_length(wish.country, 2, 40) ? "" : "invalid_place";
}

static Reply _apply(Call& call, const PartnerWish& given)
{
    // A copy, since the wish is constant. Trimming it before the checks makes sure that exactly
    // the checked texts are stored.
    Organizers::Application wish = given;
    for (std::string* text : {&wish.link, &wish.city, &wish.country, &wish.message})
        *text = trimmed(*text);
    const std::string refusal = _why_not_apply(call, wish);
    if (refusal.empty())
        call.back_end.part<Organizers>().apply(call.user_id(), wish);
    return _done(refusal);
}

/// Accepts "90 12 34 56" as well as "+228 90123456". Returns "" if the text is no phone number.
static std::string _phone_in(std::string_view text)
{
    constexpr std::string_view COUNTRY = "228";
    constexpr std::size_t DIGITS = 8;
    std::string digits;
    for (const char sign : text)
        if (std::isdigit(static_cast<unsigned char>(sign)))
            digits += sign;
        else if (std::string_view(" .-+()").find(sign) == std::string_view::npos)
            return "";
    // Removes the country code with or without "00" before it: 22890123456 and 0022890123456 both
    // become 90123456. The total length has to fit too, so a local number that happens to begin
    // with 228, like 22812345, stays whole.
    for (const std::string_view zeros : {"", "00"})
        if (digits.size() == zeros.size() + COUNTRY.size() + DIGITS
            && digits.starts_with(std::string(zeros) + std::string(COUNTRY)))
            digits = digits.substr(digits.size() - DIGITS);
    return digits.size() == DIGITS ? digits : "";
}

static Reply _set_account(Call& call, const AccountWish& wish)
{
    auto& payouts = call.back_end.part<Payouts>();
    // The phone number is kept as its 8 digits only, or as "" if it can't be read, which is
    // refused below. The provider isn't trimmed and has to match one of the two names exactly.
    const Payouts::Account account{trimmed(wish.name), _phone_in(wish.phone), wish.provider};
    // Without any cash tiers there is nothing to pay out, so no payment details are accepted.
    if (payouts.cash_tiers().empty())
        return refuse("cash_disabled");
    if (!_has_length(account.name, 3, 60))
        return refuse("invalid_payment_name");
    if (account.phone.empty())
        return refuse("invalid_phone");
    if (account.provider != "FLOOZ" && account.provider != "TMONEY")
        return refuse("invalid_operator");
    payouts.set_account(call.user_id(), account);
    return {};
}

// Takes the wish by value because the coroutine pauses for the check of the banner and still needs
// the wish afterwards, when a reference might no longer be valid.
static Task<Reply> _propose(Call& call, SponsorWish wish)
{
    const Sponsors::Sponsor sponsor{
        .tournament_id = wish.event_id, .name = trimmed(wish.name), .link = trimmed(wish.link)};
    // Looks the tournament up anew each time, as it runs once before the pause and once after it.
    const auto why_not = [&]() -> std::string {
        const auto tournament = _by_id(call, wish.event_id);
        return tournament ? _view(call).why_no_sponsor(*tournament, call.user_id()) : "not_found";
    };
    if (std::string refusal = why_not(); !refusal.empty())
        co_return refuse(std::move(refusal));
    if (!_has_length(sponsor.name, 2, 40))
        co_return refuse("invalid_sponsor_name");
    // The link is optional, but one that is given has to be valid.
    if (!sponsor.link.empty() && !_is_link(sponsor.link))
        co_return refuse("invalid_link");
    // The cheap checks are done by now, so only a plausible proposal costs the work of examining a
    // banner. The lambda owns the decoded bytes and shares nothing with this call while it runs in
    // the background.
    std::string fault =
        co_await call.in_background([banner = from_base64(wish.banner)] { return Sponsors::fault_in(banner); });
    if (!fault.empty())
        co_return refuse(std::move(fault));
    co_return call.back_end.calls.together([&] {
        const std::string refusal = why_not(); // much may have changed meanwhile
        // The banner is stored as the Base64 text that came in; the decoded form served only for
        // the check.
        if (refusal.empty())
            call.back_end.part<Sponsors>().propose(sponsor, wish.banner);
        return _done(refusal);
    });
}

static Reply _banner(Call& call, const EventWish& wish)
{
    const auto tournament = _by_id(call, wish.event_id);
    const auto& sponsors = call.back_end.part<Sponsors>();
    const auto sponsor = tournament ? sponsors.of_tournament(tournament->id) : std::nullopt;
    // A proposal that hasn't been accepted gets the same answer as none at all, so this call
    // doesn't reveal it.
    if (!sponsor || !sponsor->is_accepted())
        return refuse("not_found");
    return {{"ref", sponsor->ref}, {"banner", sponsors.banner_of(tournament->id)}};
}

void open_tournaments(BackEnd& back_end)
{
    // The handlers fetch these parts from the back end with each call, so all of them have to be
    // started before the first call arrives. Tournaments is also offered as a MatchExtra and
    // TournamentView as an EventSource, so other code can reach them without knowing their types.
    back_end.provide<MatchExtra>(back_end.start<Tournaments>(back_end));
    back_end.start<Organizers>(back_end);
    back_end.start<Payouts>(back_end);
    back_end.start<Sponsors>(back_end);
    back_end.provide<EventSource>(back_end.start<TournamentView>(back_end));

    Calls& calls = back_end.calls;
    // Puts all calls under the feature "events" and lets each choose its rate.
    const auto rules = [](Rate rate = {0, 0}) { return CallRules{.feature = "events", .rate = rate}; };
    calls.add("rpc_community_tournament_profile", _profile, rules());
    calls.add("rpc_community_tournament_create", _create, rules({0.1, 20}));
    calls.add("rpc_community_tournament_resolve_code", _resolve, rules({0.2, 20})); // so that nobody can try them all
    calls.add("rpc_community_tournament_join", _join, rules({0.2, 20}));
    calls.add("rpc_community_tournament_leave", _leave, rules());
    calls.add("rpc_community_tournament_cancel", _cancel, rules());
    calls.add("rpc_community_tournament_mine", _mine, rules());
    calls.add("rpc_community_tournament_report", _report, rules({1.0 / 60, 10}));
    calls.add("rpc_community_partner_apply", _apply, rules({1.0 / 60, 10}));
    calls.add("rpc_community_payment_details_set", _set_account, rules({1.0 / 60, 10}));
    // Written out in full, since the helper above can't set most_bytes, which this call needs for
    // the banner.
    calls.add("rpc_community_sponsor_propose", _propose,
        {.feature = "events", .rate = {1.0 / 60, 10}, .most_bytes = SponsorWish::MOST_BYTES});
    calls.add("rpc_community_sponsor_banner", _banner, rules({1, 50}));
    calls.add("rpc_community_bracket", _bracket, rules());
}
