/*
 * Checks the records of goods, rewards and missions against each other and against the drawings
 * and sounds on disk. The reward files are first gathered into a set of pairs of origin and id,
 * and each item is then looked up there under the origin it claims. Other checks walk the shared
 * catalogs, or read the .cfg texts again to find slips that the parsed records no longer show.
 * Paths are relative, so the program has to run in the project's root. The last line registers the
 * whole series as one check.
 */
#include "engine/files/assets.h"
#include "engine/files/config_file.h"
#include "game/shared/goods/club_pay.h"
#include "game/shared/goods/economy_config.h"
#include "game/shared/goods/event_plan.h"
#include "game/shared/goods/looks.h"
#include "game/shared/goods/mission_definition.h"
#include "game/shared/goods/pass_tier_definition.h"
#include "game/shared/goods/season_definition.h"
#include "game/shared/goods/shop_item_definition.h"
#include "game/shared/goods/stake_pay.h"
#include "game/shared/goods/tournament_pay.h"
#include "game/shared/goods/wheel_rules.h"
#include "tools/validate_content/findings.h"
#include <filesystem>
#include <set>

using Origin = Good::Origin;

namespace {

/// Which items the reward files hand out, and through which origin.
class Givers {
public:
    explicit Givers(Findings& findings) : _findings(findings) { }

    // Matches the pair, not just the id: an item that claims MISSION but is only handed out under
    // EVENT isn't found.
    bool give(Origin from, const std::string& id) const { return _given.contains({from, id}); }

    // Has to run for each reward file before give() can answer for its origin. A file that can't
    // be read counts as empty text, while one that can't be parsed is reported and adds nothing.
    void read(const char* name, Origin from)
    {
        const auto sections = parse_config(assets::read(fmt::format("resources/goods/{}.cfg", name)).value_or(""));
        if (!sections)
            return _findings.fault("{} n'a pas la forme « nom = valeur ».", name);
        for (const auto& [section, fields] : sections->items()) {
            // Kept for the messages of _note, which is called from deep within the recursion and
            // doesn't know the section.
            _place = section.empty() ? name : fmt::format("{}, [{}]", name, section);
            _look_into(fields, from);
        }
    }

private:
    // Walks the fields recursively, so rewards are found at whatever depth their objects are
    // nested. Only texts under one of the known names count as ids; other texts are passed over.
    void _look_into(const Json& fields, Origin from)
    {
        constexpr std::array NAMES{"item", "looks", "podium", "reward_item_id", "arena", "arenas"};
        for (const auto& [name, value] : fields.items()) {
            const bool is_named = std::ranges::find(NAMES, name) != NAMES.end();
            // Wraps a single value in an array, so that `item = "a"` and `item = ["a", "b"]` go
            // through the same loop.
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
        // Arenas are looked up in their own catalog as well, so an id is only unknown if both
        // searches fail.
        if (!find_good(id) && !ArenaSkinCatalog::shared().find(id))
            _findings.fault("{} : donne « {} », que rien ne décrit.", _place, id);
        // Unknown ids are noted, too. As this is a set, an item that is given several times under
        // one origin is kept once.
        _given.emplace(from, id);
    }

    Findings& _findings;
    std::string _place;
    std::set<std::pair<Origin, std::string>> _given;
};

}

/// Finds sections with the same name: the second would silently be merged into the first.
static void _find_twins(Findings& findings)
{
    // Maps each section name to the first file that contains it. emplace leaves an existing entry
    // alone, so later twins are compared with that first file.
    std::map<std::string, std::string> files;
    for (const std::string& file : assets::list("resources/goods", ".cfg")) {
        const std::string text = *assets::read("resources/goods/" + file);
        // Works on the raw text, because twins are already merged once it is parsed. The line
        // break in the pattern keeps brackets within a line, such as lists, from being taken for
        // headers.
        for (std::size_t at = text.find("\n["); at != text.npos; at = text.find("\n[", at + 1)) {
            // Skips the line break and the bracket. For "[die_red]" with the break at 10, the
            // closing bracket is at 19, and 19 - 10 - 2 gives the 7 letters of the name.
            const std::string id = text.substr(at + 2, text.find(']', at) - at - 2);
            const auto [entry, is_new] = files.emplace(id, file);
            // Within one file a repeated name is always a fault. Across files it is one only if
            // the name is that of a good, so other sections may share their names.
            if (!is_new && (entry->second == file || find_good(id)))
                findings.fault("« {} » est décrit deux fois : dans {} et dans {}.", id, entry->second, file);
        }
    }
}

/// Finds quotes within texts: an invalid value is read as a text that still contains its quotes.
static void _find_stray_quotes(Findings& findings)
{
    for (const std::string& file : assets::list("resources/goods", ".cfg")) {
        // A file that can't be parsed becomes an empty object here and yields no findings in this
        // check.
        const Json sections = parse_config(*assets::read("resources/goods/" + file)).value_or(Json::object());
        for (const auto& [section, fields] : sections.items())
            for (const auto& [name, value] : fields.items())
                if (value.is_string() && value.get<std::string>().find('"') != std::string::npos)
                    findings.fault("{}, [{}] : « {} » ne se lit pas. Il y manque un guillemet ou une virgule.", file,
                        section, name);
    }
}

/// Finds definitions without a drawing. All kinds that are checked here are drawn, so a new entry needs a drawing, too.
template <class Definition> static void _check_drawn(Findings& findings)
{
    for (const Definition& definition : Catalog<Definition>::shared().all())
        if (!definition.is_drawn)
            findings.fault("« {} » ({}) n'a pas encore d'image.", definition.id, definition.display_name);
}

/// Checks that items which aren't drawn by code have an SVG file: badges, signatures, reactions and arenas.
static void _check_drawings(Findings& findings)
{
    // The id doubles as the file's name, so renaming an item means renaming its drawing.
    const auto check = [&](const char* folder, const Good& good) {
        const std::string drawing = fmt::format("game/{}/drawings/{}.svg", folder, good.id);
        if (!std::filesystem::exists(drawing))
            findings.fault("« {} » ({}) n'a pas encore de dessin : {}.", good.id, good.display_name, drawing);
    };
    using enum CosmeticItemDefinition::Category;
    // Empty choices are skipped first, as there is nothing to draw for them. An effect without
    // opacity is only a doubt: it can be worn, but shows nothing.
    for (const CosmeticItemDefinition& item : CustomizationCatalog::shared().all())
        if (item.is_empty_choice())
            continue;
        else if (item.category == BADGE || item.category == SIGNATURE)
            check("table/nameplate", item);
        else if (item.category == EFFECT && item.effect_color.a <= 0)
            findings.doubt("« {} » ({}) n'a pas d'effect_color : on le porte sans que rien ne change.", item.id,
                item.display_name);
    for (const Good& sticker : StickerCatalog::shared().all())
        check("talk/reactions", sticker);
    for (const Good& throwable : ThrowableCatalog::shared().all())
        check("talk/reactions", throwable);
    for (const Good& emote : AnimatedEmoteCatalog::shared().all())
        check("talk/reactions", emote);
    for (const Good& arena : ArenaSkinCatalog::shared().all())
        check("prizes/events", arena);
}

static void _check_sounds(Findings& findings)
{
    // The caller chooses the name of the sound: emotes use their own id, whereas stickers name
    // theirs in `sfx` and may thus share one or use one of the game's own.
    const auto check = [&](const Good& good, const std::string& sound) {
        const std::string score = fmt::format("assets/sounds/{}.abc", sound);
        if (!sound.starts_with("sfx_") && !std::filesystem::exists(score)) // sfx_… are the game's own sounds
            findings.fault("« {} » ({}) n'a pas encore de son : {}.", good.id, good.display_name, score);
    };
    for (const EmoteDefinition& emote : EmoteCatalog::shared().all())
        check(emote, emote.id);
    for (const StickerDefinition& sticker : StickerCatalog::shared().all())
        check(sticker, sticker.sfx);
}

// Definition can't be deduced from the arguments, so callers have to name it; it selects the
// catalog.
template <class Definition> static void _check_prefix(Findings& findings, std::string_view prefix)
{
    for (const Definition& definition : Catalog<Definition>::shared().all())
        if (!definition.id.starts_with(prefix))
            findings.fault("L'id « {} » doit commencer par « {} ».", definition.id, prefix);
}

static void _check_origins(Findings& findings)
{
    // All five files are read before the first item is checked, as an item may be given by any of
    // them.
    Givers givers(findings);
    givers.read("pass_tiers", Origin::PASS);
    givers.read("missions", Origin::MISSION);
    givers.read("wheel_segments", Origin::WHEEL);
    givers.read("events", Origin::EVENT);
    givers.read("tournaments", Origin::CUP);
    const auto check = [&](const Good& good) {
        // One way to get an item is enough: owned from the start, sold, or given by the origin in
        // its `from`. An item with a price therefore passes even if no reward file names it.
        if (!good.is_default_owned() && !good.has_price() && !givers.give(good.from, good.id))
            findings.fault("Rien ne donne « {} » ({}) : ni la boutique, ni les récompenses que nomme « from ».",
                good.id, good.display_name);
    };
    for (const Good* good : all_goods())
        check(*good);
    for (const Good& arena : ArenaSkinCatalog::shared().all())
        check(arena);
}

static void _check_missions(Findings& findings)
{
    constexpr std::array STEPS{"spawn", "capture", "enter_home", "finish", "barrier"};
    for (const MissionDefinition& mission : MissionCatalog::shared().all()) {
        // An empty alt_mission_id means that there is no replacement, so only a filled one is
        // looked up.
        if (!mission.alt_mission_id.empty() && !MissionCatalog::shared().find(mission.alt_mission_id))
            findings.fault(
                "La mission « {} » propose à sa place une mission qui n'existe pas (alt_mission_id).", mission.id);
        for (const std::string& step : mission.sequence)
            if (std::ranges::find(STEPS, step) == STEPS.end())
                findings.fault(
                    "La mission « {} » contient l'étape « {} », que le jeu ne connaît pas.", mission.id, step);
    }
    const SeasonDefinition& season = SeasonDefinition::shared();
    // A tier of 0 or less stands for no hero reward and isn't looked up.
    if (season.hero_reward_tier > 0 && !PassTierCatalog::shared().find(season.hero_reward_tier))
        findings.fault("La récompense phare de la saison est au palier {}, qui n'existe pas.", season.hero_reward_tier);
}

/// Checks the items that the game's code names: the first die, and the reactions that every player has.
static void _check_first_things(Findings& findings)
{
    for (const char* id : {"die_classic", "sticker_laugh", "sticker_watching", "throw_tomato", "anim_dance"})
        if (const Good* good = find_good(id); !good || !good->is_default_owned())
            findings.fault("« {} » manque : le jeu compte dessus, et chaque joueur l'a dès le début.", id);
}

static void _check_records(Findings& findings)
{
    // The results of these calls are dropped, so they matter only for what happens inside them:
    // whatever they log is caught by main and becomes a fault.
    EconomyConfig::shared();
    MatchPay::shared();
    AdPay::shared();
    WheelRules::shared();
    ClubPay::shared();
    RecruitPay::shared();
    StakePay::shared();
    TournamentPay::shared();
    if (all_goods().empty())
        findings.fault("Rien ne se laisse lire.");
    // Printed at once, while findings are collected for the end, so the counts appear above them
    // in the report.
    fmt::print("Catalogues trouvés : {} article(s) boutique, {} émote(s), {} palier(s) de Pass, {} skin(s) de yard, "
               "{} objet(s) d'identité, {} mission(s), {} skin(s) d'arène, {} événement(s).\n\n",
        ShopCatalog::shared().all().size(), EmoteCatalog::shared().all().size(), PassTierCatalog::shared().all().size(),
        YardSkinCatalog::shared().all().size(), CustomizationCatalog::shared().all().size(),
        MissionCatalog::shared().all().size(), ArenaSkinCatalog::shared().all().size(),
        EventPlans::shared().all().size());
    _check_prefix<CosmeticItemDefinition>(findings, "id_");
    _check_prefix<DiceSkinDefinition>(findings, "die_");
    _check_prefix<YardSkinDefinition>(findings, "yard_");
    _check_drawn<ShopItemDefinition>(findings);
    _check_drawn<EmoteDefinition>(findings);
    _check_drawn<YardSkinDefinition>(findings);
    _check_drawn<ArenaSkinDefinition>(findings);
    _check_drawn<DiceSkinDefinition>(findings);
    _check_drawings(findings);
    _check_sounds(findings);
    _check_first_things(findings);
    _check_origins(findings);
    _check_missions(findings);
    _find_twins(findings);
    _find_stray_quotes(findings);
}

// Only stores the function's address at startup; the catalogs aren't touched from here until main
// runs the check.
static const ContentCheck CHECK(_check_records);
