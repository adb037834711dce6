/*
 * Looks through a parsed configuration for names and values that wouldn't work as meant, and
 * describes each in a sentence. `mistakes_in` walks from the top level down to single events and
 * passes each piece to a `Proofreader` with its place, such as "features."; the reader's checks
 * add to one shared list and leave the configuration unchanged. `why_no_json` is for text that
 * never became such an object.
 */
#include "server/configuration/mistakes.h"
#include "engine/base/iso_text.h"

namespace {

/// Checks the document and collects its mistakes.
class Proofreader {
public:
    using Names = std::vector<std::string_view>;
    std::vector<std::string> mistakes;

    // `place` is put directly before the name, so it must be empty or end with a dot: "features."
    // and "shp" give "features.shp is unknown".
    void names(const std::string& place, const Json& entries, const Names& known_names)
    {
        for (const auto& [name, entry] : entries.items())
            if (std::ranges::find(known_names, name) == known_names.end())
                _note(place + name, "is unknown and ignored; known names are {}", fmt::join(known_names, ", "));
    }
    /// Anything else than an object would be ignored.
    void object(const std::string& place, const Json& entry)
    {
        // Null passes, because `mistakes_in` hands over null for a part that is missing.
        if (!entry.is_object() && !entry.is_null())
            _note(place, "is {}; it must be an object, which begins with {{", to_text(entry));
    }
    void feature(const std::string& place, const Json& entry)
    {
        // Stricter than `object`: null is reported too. Here `place` has no dot at the end; it is
        // added for the checks inside.
        if (!entry.is_object())
            return _note(place, R"(is {}; write {{"enabled": false}} to switch it off)", to_text(entry));
        names(place + ".", entry, {"enabled", "message"});
        flag(place + ".", entry, "enabled");
    }
    // `entry` must be an object, as `value` throws for anything else.
    void platform(const std::string& place, const Json& entry)
    {
        names(place, entry, {"min_version", "recommended_version", "download_url"});
        // A missing version gets the default "", which is a text and passes. Quotes matter because
        // 1.10 as a number is the same as 1.1.
        for (const char* name : {"min_version", "recommended_version"})
            if (const Json version = entry.value(name, Json("")); !version.is_string())
                _note(place + name, "is {}; write it in quotes, such as \"1.4.0\"", to_text(version));
        const std::string address = text_in(entry, "download_url");
        if (!address.empty() && !address.starts_with("https://") && !address.starts_with("http://"))
            _note(place + "download_url", "is {}; it must begin with https://", address);
    }
    /// A text instead of true or false would be ignored.
    void flag(const std::string& place, const Json& entry, const char* name)
    {
        // The test for presence must come first: a constant JSON object must not be indexed with a
        // key that it lacks.
        if (entry.contains(name) && !entry[name].is_boolean())
            _note(place + name, "is {}; write true or false, without quotes", to_text(entry[name]));
    }
    /// A text instead of a number would count as 0, or as if it were missing.
    void numbers(const std::string& place, const Json& entry, const Names& names)
    {
        for (const auto& [name, value] : entry.items())
            if (!value.is_number() && std::ranges::find(names, name) != names.end())
                _note(place + name, "is {}; write a number, without quotes", to_text(value));
    }
    /// Checks an object that has only these texts and numbers.
    void entry(const std::string& place, const Json& entry, const Names& texts, const Names& numbers)
    {
        // Texts are checked by name only, not by type, so a nested object may be listed among
        // them.
        Names known_names = texts;
        known_names.insert(known_names.end(), numbers.begin(), numbers.end());
        names(place, entry, known_names);
        // The parameter hides the method of the same name, hence `this->`.
        this->numbers(place, entry, numbers);
    }
    /// `in_a_second` is 1 for seconds and 1000 for milliseconds.
    void moment(const std::string& place, const Json& entry, const char* name, std::int64_t in_a_second)
    {
        constexpr std::int64_t FIRST = 1'000'000'000, LAST = 10'000'000'000; // in seconds: from 2001 to 2286
        const auto is_moment = [](std::int64_t seconds) { return seconds >= FIRST && seconds < LAST; };
        // A missing value becomes 0, which stands for "not set" and passes.
        const Json value = entry.is_object() ? entry.value(name, Json(0)) : Json(0);
        // Anything that isn't a whole number becomes -1, which no unit turns into a valid moment,
        // so it goes on to the guesses below.
        const std::int64_t number = whole_number(value).value_or(-1);
        if (number == 0 || is_moment(number / in_a_second))
            return;
        // Guesses the intended time in seconds: a written date, seconds in place of milliseconds,
        // or the reverse. If milliseconds are expected, 1,800,000,000 fails above as 1,800,000
        // seconds, is a moment as it stands, and the advice is 1,800,000,000,000. The accepted
        // ranges of the two units don't overlap, so the guess is unambiguous.
        const std::int64_t meant = value.is_string() ? written_time(value.get<std::string>())
            : is_moment(number)                      ? number
                                                     : number / 1000;
        if (is_moment(meant))
            _note(place + name, "is {}; write {}", to_text(value), meant * in_a_second);
        else
            _note(place + name,
                "is {}, which is not a valid time; write {} since 1970, as printed by: date -ud '2027-02-14 18:00' +{}",
                to_text(value), in_a_second == 1 ? "seconds" : "milliseconds", in_a_second == 1 ? "%s" : "%s000");
    }
    // An end of 0 or none is no mistake, nor is an end equal to the start.
    void order(const std::string& place, const Json& entry, const char* start, const char* end)
    {
        if (int_in(entry, end) > 0 && int_in(entry, end) < int_in(entry, start))
            _note(place + end, "is before {}", start);
    }

private:
    template <class... Values>
    void _note(const std::string& place, fmt::format_string<Values...> text, Values&&... values)
    {
        // The place is joined on separately, since it contains names from the file: braces in them
        // would otherwise be taken for placeholders.
        mistakes.push_back(place + " " + fmt::format(text, std::forward<Values>(values)...));
    }
};

}

// `event` must be an object, and `place` ends with a dot.
static void _check_event(Proofreader& reader, const std::string& place, const Json& event)
{
    reader.entry(place, event,
        {"display_name", "description", "event_type", "starts_at", "ends_at", "theme_color", "banner_url",
            "arena_skin_id", "access_rules", "rewards", "rank_rewards", "sponsors"},
        {"match_party_size", "points_per_win", "points_per_participation", "max_counted_matches_per_day", "people"});
    // Entries are numbered from 0, so the first reward of an event "cup" is at
    // "events.cup.rewards[0].".
    const auto check_list = [&](const char* name, const Proofreader::Names& texts, const Proofreader::Names& numbers) {
        int number = 0;
        for (const Json& entry : list_in(event, name))
            reader.entry(fmt::format("{}{}[{}].", place, name, number++), entry, texts, numbers);
    };
    check_list("access_rules", {"rule_type", "label"}, {"int_param"});
    check_list(
        "rewards", {"tier_id", "kind", "item_id", "label"}, {"points_required", "amount", "bonus_coins", "rarity"});
    check_list("rank_rewards", {"reward", "label"}, {"rank_from", "rank_to"});
    // `reward` is an object inside each prize. The check above only accepted its name; its content
    // is checked here.
    for (const Json& prize : list_in(event, "rank_rewards"))
        reader.entry(
            place + "rank_rewards.reward.", dictionary_in(prize, "reward"), {"item_id"}, {"coins", "gems", "xp"});
    check_list("sponsors", {"sponsor_name", "tier", "logo_url", "banner_url", "click_url"}, {"display_order"});
}

// `configuration` must be an object, or `value` below throws; `Configuration` makes sure of that
// before it calls this.
std::vector<std::string> mistakes_in(const Json& configuration)
{
    Proofreader reader;
    reader.names("", configuration, {"revision", "platforms", "features", "motd", "events"});
    for (const char* name : {"platforms", "features", "motd", "events"})
        reader.object(name, configuration.value(name, Json()));
    reader.names("platforms.", dictionary_in(configuration, "platforms"), {"pc", "android", "ios"});
    for (const auto& [name, platform] : dictionary_in(configuration, "platforms").items()) {
        reader.object("platforms." + name, platform);
        // One wrong platform is reported by `object` and skipped, and the others are still
        // checked.
        if (platform.is_object())
            reader.platform("platforms." + name + ".", platform);
    }
    const Json& features = dictionary_in(configuration, "features");
    reader.names("features.", features,
        {"quick_match", "ranked", "private_match", "events", "clubs", "shop", "stakes", "fortune_wheel", "voice_chat",
            "game_chat", "spectate"});
    for (const auto& [name, feature] : features.items())
        reader.feature("features." + name, feature);
    const Json& motd = dictionary_in(configuration, "motd");
    reader.names("motd.", motd, {"enabled", "kind", "title", "body", "starts_at_ms", "ends_at_ms"});
    reader.flag("motd.", motd, "enabled");
    // The message of the day counts in milliseconds, whereas events further down count in seconds.
    for (const char* name : {"starts_at_ms", "ends_at_ms"})
        reader.moment("motd.", motd, name, 1000);
    reader.order("motd.", motd, "starts_at_ms", "ends_at_ms");
    for (const auto& [id, event] : dictionary_in(configuration, "events").items()) {
        reader.object("events." + id, event);
        if (event.is_object())
            _check_event(reader, "events." + id + ".", event);
        for (const char* name : {"starts_at", "ends_at"})
            reader.moment("events." + id + ".", event, name, 1);
        reader.order("events." + id + ".", event, "starts_at", "ends_at");
    }
    // A member of a local variable isn't moved by itself on return; without `std::move` the list
    // would be copied.
    return std::move(reader.mistakes);
}

// Parses the text a second time, with exceptions, to learn the reason for the failure. For a valid
// object it returns "".
std::string why_no_json(const std::string& text)
{
    try {
        return Json::parse(text).is_object() ? "" : "it must be a JSON object, which begins with {";
    } catch (const Json::parse_error& fault) {
        const std::string_view words = fault.what();
        // Turns "[json.exception.parse_error.101] parse error at ..." into "parse error at ...".
        // The result must be a copy, because `words` points into the exception.
        return std::string(words.substr(words.find("] ") + 2)); // without the library's error code in front
    }
}
