/*
 * Turns one line of text from the operator into a decision about tournaments, organizers, sponsors
 * or payouts. The entry point is decide_on_tournaments(), which starts the parts it needs and
 * reads the text from left to right through one Words object. It hands that object, or what is
 * left in it, to the function for the command, so the order in which words are taken is the syntax
 * of the commands. The result is a sentence for the operator, or an empty Outcome if the command
 * can't be carried out.
 */
#include "server/tournaments/operator_commands.h"
#include "engine/base/base64.h"
#include "engine/base/text.h"
#include "engine/files/folder.h"
#include "server/safety/operator_commands.h"
#include "server/standings/played_matches.h"
#include "server/tournaments/organizers.h"
#include "server/tournaments/payouts.h"
#include "server/tournaments/sponsors.h"
#include <charconv>

namespace {

/// Returns one word after the other.
class Words {
public:
    // Empty words are dropped, so two spaces in a row don't shift the words that follow.
    explicit Words(std::string_view text) : _words(split(trimmed(text), " ")) { std::erase(_words, ""); }
    // Past the end this returns "" and stays there, so callers compare the word instead of
    // checking for the end first.
    std::string next() { return _at < _words.size() ? _words[_at++] : ""; }
    /// Returns 0 if the next word isn't a number. "1,000" isn't one: it must not be taken for 1.
    int number()
    {
        const std::string word = next();
        const char* end = word.data() + word.size();
        int number = 0;
        // The whole word has to be used up: "16x" stops before the x and gives 0. A number too
        // large for an int also gives 0, because from_chars then leaves `number` as it was. "-5"
        // is read as -5, so callers check the range themselves.
        return std::from_chars(word.data(), end, number).ptr == end ? number : 0;
    }
    bool are_over() const { return _at == _words.size(); }
    std::string rest()
    {
        // Takes all remaining words at once, after which are_over() is true. They are joined by
        // single spaces, whatever the spacing was in the command.
        const std::size_t from = std::exchange(_at, _words.size());
        return fmt::format("{}", fmt::join(_words.begin() + std::ptrdiff_t(from), _words.end(), " "));
    }

private:
    std::vector<std::string> _words;
    std::size_t _at = 0;
};

using Outcome = std::optional<std::string>;

}

/// Only starts what is needed: other modules could take this for a restart of the back end.
static void _start_parts(BackEnd& back_end)
{
    // Tournaments stands for the whole group: if it is found, none of the parts below is started.
    if (back_end.find<Tournaments>())
        return;
    back_end.start<PlayedMatches>(back_end);
    back_end.start<Economy>(back_end);
    back_end.start<EventScores>(back_end);
    back_end.start<Tournaments>(back_end);
    back_end.start<Organizers>(back_end);
    back_end.start<Payouts>(back_end);
    back_end.start<Sponsors>(back_end);
}

// ---------------------------------------------------------------------------------------------------------------------
// Waiting for a decision

static std::string _as_text(BackEnd& back_end, const Payouts::Payout& payout)
{
    const auto tournament = *back_end.part<Tournaments>().find(payout.tournament_id);
    const bool is_cash = payout.kind == Payouts::CASH, is_due = payout.due_at <= back_end.clock.unix_seconds();
    // The line begins like the command that answers it: "cash ABC234 16: ..." is decided by "cash
    // ABC234 16 paid". The due time is kept in seconds but formatted from milliseconds, and the
    // first ten characters of the ISO time are the day.
    std::string text = fmt::format("{} {} {}: {} {} for {}, {} {}", is_cash ? "cash" : "payout", tournament.code,
        payout.tier, payout.amount, is_cash ? "FCFA" : "gems", full_name_of(back_end, tournament.organizer_id),
        payout.status == "HELD" ? "held, due" : "due", iso_time(payout.due_at * 1000).substr(0, 10));
    const auto account = back_end.part<Payouts>().account_of(tournament.organizer_id);
    // Payment details appear only once cash is due, which is when the operator needs them to pay.
    if (is_cash && is_due)
        text += account ? fmt::format(", to {} {}, {}", account->provider, account->phone, account->name)
                        : ", no payment details yet";
    return text + "\n";
}

// Collects sponsors, then partners, then payouts. Every entry ends with a line break, so an empty
// text means that nothing was found in any of the three.
static std::string _list(BackEnd& back_end)
{
    std::string text;
    for (const auto& sponsor : back_end.part<Sponsors>().pending())
        text += fmt::format("sponsor {}: {} {}\n", back_end.part<Tournaments>().find(sponsor.tournament_id)->code,
            sponsor.name, sponsor.link);
    const auto& organizers = back_end.part<Organizers>();
    for (const std::string& user_id : organizers.applicants()) {
        const auto wish = *organizers.application_of(user_id);
        // Further lines of the applicant's message are indented too, so that none of them can pass
        // for an entry of its own.
        text += fmt::format("partner {}: {}, {} followers, {}, {}\n    {}\n", full_name_of(back_end, user_id),
            wish.link, wish.followers, wish.city, wish.country, replaced(wish.message, "\n", "\n    "));
    }
    for (const auto& payout : back_end.part<Payouts>().open())
        text += _as_text(back_end, payout);
    return text.empty() ? "No decisions are pending." : text;
}

// ---------------------------------------------------------------------------------------------------------------------
// Decisions

static Outcome _withdraw(BackEnd& back_end, const Tournament& tournament, const std::string& reason)
{
    // States are compared by their order. From CANCELLED on there is nothing left to withdraw, so
    // repeating the command can't call off the tournament or refuse its payouts again.
    if (tournament.state >= Tournament::CANCELLED)
        return {};
    back_end.part<Tournaments>().call_off(tournament, Tournament::WITHDRAWN, reason);
    back_end.part<Payouts>().refuse_all(tournament);
    return fmt::format("The tournament {} ({}) has been withdrawn.", tournament.name, tournament.code);
}

static Outcome _answer_sponsor(BackEnd& back_end, const Tournament& tournament, Words& words)
{
    auto& sponsors = back_end.part<Sponsors>();
    const std::string answer = words.next();
    // The sponsor is looked up before the answer is stored, since the reply needs the name
    // afterwards. Whatever follows "accept" or "refuse" is passed on as the reason.
    const auto sponsor = sponsors.of_tournament(tournament.id);
    if (!sponsor || (answer != "accept" && answer != "refuse"))
        return {};
    sponsors.answer(tournament.id, answer == "accept", words.rest());
    return sponsor->name + (answer == "accept" ? " is now shown as the sponsor." : " was refused as a sponsor.");
}

static Outcome _save_banner(BackEnd& back_end, const Tournament& tournament, const std::string& file)
{
    const std::string banner = from_base64(back_end.part<Sponsors>().banner_of(tournament.id));
    const std::filesystem::path path = file;
    // The conditions run from left to right, so nothing is written without a banner or a file
    // name. "/tmp/a b.png" is split into the folder "/tmp" and the name "a b.png"; the space
    // survives because the caller passes all remaining words as one name.
    if (banner.empty() || file.empty() || !Folder(path.parent_path()).write(path.filename().string(), banner))
        return {};
    return "The banner was saved to " + file + ".";
}

static Outcome _answer_partner(BackEnd& back_end, const std::string& user_id, Words& words)
{
    auto& organizers = back_end.part<Organizers>();
    const std::string answer = words.next();
    // Both checks come before answer(), which doesn't itself check that there is an application.
    if (!organizers.application_of(user_id) || (answer != "accept" && answer != "refuse"))
        return {};
    organizers.answer(user_id, answer == "accept", words.rest());
    return full_name_of(back_end, user_id) + (answer == "accept" ? " is now a partner." : " was refused as a partner.");
}

static Outcome _judge_organizer(BackEnd& back_end, const std::string& user_id, const std::string& answer)
{
    if (answer != "block" && answer != "free")
        return {};
    // "free" stores NONE, not the level from before the block: a partner who was blocked and freed
    // has to be accepted again.
    back_end.part<Organizers>().block(user_id, answer == "block");
    return full_name_of(back_end, user_id)
        + (answer == "block" ? " can no longer create tournaments." : " can create tournaments.");
}

static Outcome _decide_payout(BackEnd& back_end, const Tournament& tournament, Payouts::Kind kind, Words& words)
{
    // The operator's words and the stored statuses differ; "pay" and "paid" mean the same.
    static const std::map<std::string, const char*> STATUSES{
        {"pay", "PAID"}, {"paid", "PAID"}, {"hold", "HELD"}, {"refuse", "REFUSED"}};
    // The words are read in a fixed order: "payout ABC234 16 hold wrong name" gives tier 16,
    // status HELD and the reason "wrong name". These are separate statements because the order of
    // evaluation within one call's arguments isn't fixed.
    const int tier = words.number();
    const auto status = STATUSES.find(words.next());
    if (status == STATUSES.end()
        || !back_end.part<Payouts>().decide(
            {.tournament_id = tournament.id, .kind = kind, .tier = tier}, status->second, words.rest()))
        return {};
    return fmt::format("The {} of {} for {} players is now {}.", kind == Payouts::CASH ? "cash payout" : "payout",
        tournament.code, tier, status->second);
}

static Outcome _set_cash_tiers(BackEnd& back_end, Words& words)
{
    std::vector<Payouts::CashTier> tiers;
    // Braces evaluate their values from left to right, so the first number of a pair is read
    // first: "16 5000 32 12000" gives {16, 5000} and {32, 12000}.
    while (!words.are_over())
        tiers.push_back({words.number(), words.number()});
    // One bad pair rejects the whole command, and the earlier tiers stay. This also catches an odd
    // count of numbers: in "16 5000 32" the missing amount is read as 0. No numbers at all pass,
    // and turn cash payouts off.
    if (std::ranges::any_of(tiers, [](const auto& tier) { return tier.players <= 0 || tier.amount <= 0; }))
        return {};
    back_end.part<Payouts>().set_cash_tiers(tiers);
    return tiers.empty() ? "Cash payouts are off." : "These cash payouts apply to tournaments that end from now on.";
}

std::optional<std::string> decide_on_tournaments(BackEnd& back_end, const std::string& text)
{
    _start_parts(back_end);
    Words words(text);
    const std::string command = words.next();
    if (command == "list")
        return _list(back_end);
    // Has to come before the next word is taken as a name, which would swallow the first number.
    if (command == "cash-tiers")
        return _set_cash_tiers(back_end, words);
    const std::string name = words.next();
    if (command == "partner" || command == "organizer") {
        const std::string user_id = player_named(back_end, name);
        if (user_id.empty())
            return {};
        // Only the partner command takes a reason; words after "block" or "free" are ignored.
        return command == "partner" ? _answer_partner(back_end, user_id, words)
                                    : _judge_organizer(back_end, user_id, words.next());
    }
    // Codes may be typed in small letters: "abc234" finds ABC234.
    const auto tournament = back_end.part<Tournaments>().find_by_code(upper(name));
    if (!tournament)
        return {};
    if (command == "withdraw")
        return _withdraw(back_end, *tournament, words.rest());
    if (command == "sponsor")
        return _answer_sponsor(back_end, *tournament, words);
    if (command == "banner")
        return _save_banner(back_end, *tournament, words.rest());
    // Both commands share one syntax; the kind tells the gems of a tier from its cash.
    if (command == "payout" || command == "cash")
        return _decide_payout(back_end, *tournament, command == "cash" ? Payouts::CASH : Payouts::GEMS, words);
    return {};
}
