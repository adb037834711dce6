/*
 * Turns the number of an online match kind into counter keys and player texts. Lookups go through
 * one table, and numbers outside the concrete kinds share its first row.
 */
#include "game/ludo/match/online_match_type.h"
#include "engine/base/translation.h"

namespace {

struct KindRecord {
    const char *suffix, *label, *glyph;
};

}

// Indexed by OnlineMatchType::Kind, so the rows must keep the order of that enum, starting with
// ANY at 0.
static constexpr KindRecord KINDS[] = {
    {"", "En ligne", "globe"},
    {"quick", "Partie rapide", "energy"},
    {"private", "Salon privé", "group"},
    {"ranked", "Partie classée", "trophy"},
    {"event", "Événement", "star"},
};

static const KindRecord& _record_of(int kind)
{
    return KINDS[OnlineMatchType::is_concrete(kind) ? kind : OnlineMatchType::ANY];
}

std::string OnlineMatchType::key_suffix(int kind)
{
    return _record_of(kind).suffix;
}

std::string OnlineMatchType::scoped_key(const std::string& base_key, int kind)
{
    // With "wins", RANKED gives "wins@ranked", while ANY gives "", so a caller can't mistake the
    // general counter for a scoped one.
    return base_key.empty() || !is_concrete(kind) ? "" : base_key + KEY_SEPARATOR + key_suffix(kind);
}

std::string OnlineMatchType::label(int kind)
{
    return tr(_record_of(kind).label);
}

std::string OnlineMatchType::glyph(int kind)
{
    return _record_of(kind).glyph;
}

std::vector<std::pair<std::string, OnlineMatchType::Kind>> OnlineMatchType::options()
{
    std::vector<std::pair<std::string, Kind>> options{{tr("En ligne (toute partie)"), ANY}};
    for (const Kind kind : CONCRETE)
        options.emplace_back(label(kind), kind);
    return options;
}
