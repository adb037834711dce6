// Checks the records of all that players can own and earn, when the game is built. A fault is told in a sentence, and
// ends the build.
#include "engine/base/log.h"
#include "engine/files/assets.h"
#include "engine/files/config_file.h"
#include "game/goods/economy_config.h"
#include "game/goods/looks.h"
#include "game/goods/mission_definition.h"
#include "game/goods/pass_tier_definition.h"
#include "game/goods/season_definition.h"
#include "game/goods/shop_item_definition.h"
#include "game/goods/wheel_rules.h"
#include <filesystem>
#include <set>

using Origin = Good::Origin;

// Faults are gathered rather than ending the program at once, so one run tells the author about
// all that the checks find. A single entry is enough for exit code 1.
static std::vector<std::string> faults;

template <class... Arguments> static void _fault(fmt::format_string<Arguments...> form, Arguments&&... arguments)
{
    faults.push_back(fmt::format(form, std::forward<Arguments>(arguments)...));
}

namespace {

/// What each file of rewards hands out.
class Givers {
public:
    // Both parts must match: a good that claims to come from the pass isn't covered by a wheel
    // segment that hands it out.
    bool give(Origin from, const std::string& id) const { return _given.contains({from, id}); }

    void read(const char* name, Origin from)
    {
        const auto sections = parse_config(assets::read(fmt::format("resources/goods/{}.cfg", name)).value_or(""));
        // Nothing is noted from a malformed file, so goods that only it gives are reported by
        // `_check_origins` as well.
        if (!sections)
            return _fault("{} n'a pas la forme « nom = valeur ».", name);
        // Must be set before the descent, as `_note` names the file in its message.
        _file = name;
        _look_into(*sections, from);
    }

private:
    // Walks down through nested objects and collects the ids found under the known names. `from`
    // is handed down, so an origin that changes at one level holds for everything below it. In
    // `pass_tiers`, an `item` directly in a section counts as PASS, and one inside `premium` as
    // PREMIUM.
    void _look_into(const Json& fields, Origin from)
    {
        // A reward under a name that is missing here goes unnoticed, and its good may then be
        // reported as given by nothing.
        constexpr std::array NAMES{"item", "looks", "podium", "reward_item_id", "arena", "arenas"};
        for (const auto& [name, value] : fields.items()) {
            const bool is_named = std::ranges::find(NAMES, name) != NAMES.end();
            // Wraps a single value in a list, so that one id and a list of ids take the same path.
            const Json values = value.is_array() ? value : Json::array({value});
            for (const Json& one : values)
                if (one.is_object())
                    _look_into(one, name == "premium" ? Origin::PREMIUM : from);
                else if (is_named && one.is_string())
                    _note(one.get<std::string>(), name.starts_with("arena") ? Origin::EVENT : from);
        }
    }
    void _note(const std::string& id, Origin from)
    {
        if (!find_good(id) && !ArenaSkinCatalog::shared().find(id))
            _fault("{} donne « {} », que rien ne décrit.", _file, id);
        // Unknown ids are entered, too, but are already a fault by then. An id that is given
        // several times by the same origin is kept once.
        _given.emplace(from, id);
    }

    std::string _file;
    std::set<std::pair<Origin, std::string>> _given;
};

}

/// Two sections of one name would silently become one.
static void _find_twins()
{
    std::map<std::string, std::string> files;
    for (const std::string& file : assets::list("resources/goods", ".cfg")) {
        const std::string text = *assets::read("resources/goods/" + file);
        // Searches the raw text, because twins can no longer be told apart once the file is
        // parsed. A bracket counts only at the start of a line, so lists within values aren't
        // taken for sections.
        for (std::size_t at = text.find("\n["); at != text.npos; at = text.find("\n[", at + 1)) {
            const std::string id = text.substr(at + 2, text.find(']', at) - at - 2);
            const auto [known, is_new] = files.emplace(id, file);
            // Within one file any repeated name is a fault. Across files it is one only if the
            // name belongs to a good; a mission and a wheel segment, say, may share a name.
            // `emplace` keeps the first file, which the message names first.
            if (!is_new && (known->second == file || find_good(id)))
                _fault("« {} » est décrit deux fois : dans {} et dans {}.", id, known->second, file);
        }
    }
}

/// All of these kinds can be seen by now: whoever adds one draws it, too.
template <class Definition> static void _check_drawn()
{
    for (const Definition& definition : Catalog<Definition>::shared().all())
        if (!definition.is_drawn)
            _fault("« {} » ({}) n'a pas encore d'image.", definition.id, definition.display_name);
}

// The file must be called exactly like the id, with `.svg` after it.
static void _check_drawing(const std::filesystem::path& folder, const Good& good)
{
    if (!std::filesystem::exists(folder / (good.id + ".svg")))
        _fault("« {} » ({}) n'a pas encore de dessin dans {}.", good.id, good.display_name, folder.string());
}

/// What no code draws: a part of what name plates wear, and all that players show each other.
static void _check_drawings(const std::filesystem::path& of_plates, const std::filesystem::path& of_reactions)
{
    using enum CosmeticItemDefinition::Category;
    // Other categories aren't looked up here, and the empty choice needs no drawing.
    for (const CosmeticItemDefinition& item : CustomizationCatalog::shared().all())
        if ((item.category == BADGE || item.category == SIGNATURE) && !item.is_empty_choice())
            _check_drawing(of_plates, item);
    for (const Good& sticker : StickerCatalog::shared().all())
        _check_drawing(of_reactions, sticker);
    for (const Good& reaction : ReactionGoods::shared().all())
        _check_drawing(of_reactions, reaction);
}

template <class Definition> static void _check_prefix(std::string_view prefix)
{
    for (const Definition& definition : Catalog<Definition>::shared().all())
        if (!definition.id.starts_with(prefix))
            _fault("L'id « {} » doit commencer par « {} ».", definition.id, prefix);
}

// Each good needs a way to reach players: owned from the start, sold for a price, or given by the
// origin that it names itself. All files of rewards have to be read before the first good is
// checked, or those from later files would seem to be given by nothing.
static void _check_origins()
{
    Givers givers;
    givers.read("pass_tiers", Origin::PASS);
    givers.read("missions", Origin::MISSION);
    givers.read("wheel_segments", Origin::WHEEL);
    givers.read("events", Origin::EVENT);
    givers.read("tournaments", Origin::CUP);
    const auto check = [&](const Good& good) {
        if (!good.is_default_owned() && !good.has_price() && !givers.give(good.from, good.id))
            _fault("Rien ne donne « {} » ({}), ni la boutique ni ce dont il dit venir.", good.id, good.display_name);
    };
    for (const Good* good : all_goods())
        check(*good);
    // Arenas are checked from their own catalog, just as `_note` looks there for ids that
    // `find_good` doesn't know.
    for (const Good& arena : ArenaSkinCatalog::shared().all())
        check(arena);
}

static void _check_missions()
{
    // A new kind of step has to be added here as well, or each mission that waits for it ends the
    // build.
    constexpr std::array STEPS{"spawn", "capture", "enter_home", "finish", "barrier"};
    for (const MissionDefinition& mission : MissionCatalog::shared().all()) {
        // An empty id means that the mission offers no other.
        if (!mission.alt_mission_id.empty() && !MissionCatalog::shared().find(mission.alt_mission_id))
            _fault("La mission « {} » en propose une qui n'existe pas.", mission.id);
        for (const std::string& step : mission.sequence)
            if (std::ranges::find(STEPS, step) == STEPS.end())
                _fault("La mission « {} » attend « {} », que rien n'annonce.", mission.id, step);
    }
    const SeasonDefinition& season = SeasonDefinition::shared();
    // A tier of 0 or less means that none is set, and isn't looked up.
    if (season.hero_reward_tier > 0 && !PassTierCatalog::shared().find(season.hero_reward_tier))
        _fault("La saison se reconnaît au palier {}, qui n'existe pas.", season.hero_reward_tier);
}

/// Takes the folders with the drawings for name plates and for reactions.
int main(int count, char** arguments)
{
    {
        // Every line logged in this block becomes a fault, whatever its level, so even a warning
        // ends the build. The capture has to exist before the records are first asked for, or what
        // is logged while they are read would be missed.
        const LogCapture capture([](LogLevel, const std::string& line) { faults.push_back(line); });
        // The results of these four calls aren't used; they make sure that these records are read
        // while the log is captured.
        EconomyConfig::shared();
        MatchPay::shared();
        AdPay::shared();
        WheelRules::shared();
        // Without this, having no goods at all would pass: the loop over them would find nothing
        // to complain about.
        if (all_goods().empty())
            _fault("Rien ne se laisse lire.");
        _check_prefix<CosmeticItemDefinition>("id_");
        _check_prefix<DiceSkinDefinition>("die_");
        _check_prefix<YardSkinDefinition>("yard_");
        _check_drawn<ShopItemDefinition>();
        _check_drawn<EmoteDefinition>();
        _check_drawn<YardSkinDefinition>();
        _check_drawn<ArenaSkinDefinition>();
        _check_drawn<DiceSkinDefinition>();
        // The program's own name counts as one argument, so both folders must be given. Otherwise
        // the drawings aren't checked.
        if (count > 2)
            _check_drawings(arguments[1], arguments[2]);
        _check_origins();
        _check_missions();
        _find_twins();
    }
    for (const std::string& fault : faults)
        fmt::print(stderr, "[ERREUR] {}\n", fault);
    // The exit code is what ends the build.
    return faults.empty() ? 0 : 1;
}
