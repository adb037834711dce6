/*
 * Creates, checks and describes club emblems, which are stored as four indices into fixed tables.
 * Emblems from messages pass through `sanitize`, which replaces bad indices, while the lookups of
 * colours and names clamp theirs.
 */
#include "game/shared/identity/club_emblem.h"
#include "engine/base/random.h"
#include "engine/base/translation.h"

// `to_json` writes the position in this list and not the name, so a new order would change the
// symbol of existing emblems. The same goes for the shapes and colours below.
const std::array<std::string_view, ClubEmblem::SYMBOL_COUNT> ClubEmblem::SYMBOLS{"crown", "fire", "star", "rocket",
    "shield", "castle", "swords", "target", "clover", "bolt", "heart", "flag", "medal", "music", "pawn", "handshake",
    "globe", "key", "gamepad", "party", "megaphone", "burst", "lightbulb", "dice"};

static constexpr std::array<const char*, ClubEmblem::SHAPE_COUNT> SHAPE_NAMES{
    "Rond", "Carré", "Écu", "Hexagone", "Losange", "Octogone", "Médaillon", "Pointe"};

static constexpr std::array<std::pair<const char*, const char*>, ClubEmblem::COLOR_COUNT> COLORS{{
    {"#e53935", "Rouge"},
    {"#fb8c00", "Orange"},
    {"#fdd835", "Jaune"},
    {"#7cb342", "Vert clair"},
    {"#00897b", "Vert"},
    {"#00acc1", "Turquoise"},
    {"#1e88e5", "Bleu"},
    {"#3949ab", "Indigo"},
    {"#8e24aa", "Violet"},
    {"#d81b60", "Rose"},
    {"#455a64", "Ardoise"},
    {"#f5f5f5", "Blanc"},
}};

ClubEmblem ClubEmblem::random_emblem()
{
    // Seeded once and then shared by all calls.
    static Random random = Random::from_entropy();
    ClubEmblem emblem;
    emblem.c1 = random.between(0, COLOR_COUNT - 1);
    emblem.c2 = random.between(0, COLOR_COUNT - 1);
    // Equal colours would hide the symbol. Moving half the palette on always gives another one: 9
    // and 9 become 9 and (9 + 6) % 12 = 3.
    if (emblem.c1 == emblem.c2)
        emblem.c2 = (emblem.c1 + COLOR_COUNT / 2) % COLOR_COUNT;
    emblem.shape = random.between(0, SHAPE_COUNT - 1);
    emblem.symbol = random.between(0, SYMBOL_COUNT - 1);
    return emblem;
}

ClubEmblem ClubEmblem::sanitize(const Json& value)
{
    ClubEmblem emblem;
    // Anything but an object gives the default emblem.
    if (!value.is_object())
        return emblem;
    const auto read = [&](const char* name, int& part, int count) {
        // A missing part keeps its default, such as SHIELD for the shape.
        if (!value.contains(name))
            return;
        const int given = int32_in(value, name);
        // A part that is present but out of range becomes 0 and not the nearest index: shape 8
        // turns into ROUND.
        part = given >= 0 && given < count ? given : 0;
    };
    read("shape", emblem.shape, SHAPE_COUNT);
    read("symbol", emblem.symbol, SYMBOL_COUNT);
    read("c1", emblem.c1, COLOR_COUNT);
    read("c2", emblem.c2, COLOR_COUNT);
    return emblem;
}

Color ClubEmblem::color_of(int index)
{
    return Color::hex(COLORS[std::size_t(std::clamp(index, 0, COLOR_COUNT - 1))].first);
}

std::string ClubEmblem::shape_name(int shape)
{
    // The context tells the translation which sense is meant, as words like "Pointe" have several.
    return tr_context("emblème", SHAPE_NAMES[std::size_t(std::clamp(shape, 0, SHAPE_COUNT - 1))]);
}

std::string ClubEmblem::color_name(int index)
{
    return tr_context("emblème", COLORS[std::size_t(std::clamp(index, 0, COLOR_COUNT - 1))].second);
}
