/*
 * Turns the records of each kind of look into definitions, and derives the shop's list from
 * several of them. Loading runs in two stages: read() fills and checks a definition from its
 * fields, then load_all() adds what depends on its id or its file. The shop comes last in that
 * chain, because it copies emotes and priced yards from their finished catalogs.
 */
#include "game/shared/goods/looks.h"
#include "game/shared/goods/shop_item_definition.h"

// The id is the record's name and is set after read() has run. Whatever depends on the id
// therefore belongs in load_all(), not in read().
template <class Definition> static std::vector<Definition> _load(const char* name)
{
    std::vector<Definition> all;
    for (auto& [id, definition] : load_records<Definition>(fmt::format("resources/goods/{}", name)))
        all.emplace_back(std::move(definition)).id = id;
    return all;
}

// ---------------------------------------------------------------------------------------------------------------------
// The name plate

void CosmeticItemDefinition::read(Record& record)
{
    // Set before Good::read() so that it is the default, since a name plate item needs no shape to
    // be drawn.
    is_drawn = true;
    Good::read(record);
    // A title shows its own name unless the record says otherwise. The copy must follow
    // Good::read(), which fills display_name.
    title_text = display_name;
    record.field("description", description);
    record.field("title_text", title_text);
    record.field("effect_color", effect_color);
    record.field("season_id", season_id);
    record.field("event_id", event_id);
    record.field("starts_at", starts_at);
    record.field("ends_at", ends_at);
    record.field("limited", limited);
    if (starts_at < 0 || ends_at < 0)
        record.fault("starts_at/ends_at ne peuvent pas être négatifs");
    // Compared when both ends are set, as 0 means no limit. Equal times pass.
    if (starts_at > 0 && ends_at > 0 && ends_at < starts_at)
        record.fault(fmt::format("fenêtre inversée (ends_at {} < starts_at {})", ends_at, starts_at));
}

std::string_view CosmeticItemDefinition::source() const
{
    using enum Origin;
    switch (from) {
    case BASE:
        return "FREE";
    case COINS:
    case GEMS:
        return "SHOP";
    case PASS:
    case PREMIUM:
        return "BATTLE_PASS";
    case MISSION:
        return "MISSION";
    case EVENT:
        return "EVENT";
    case WHEEL:
        return "SPECIAL";
    case CUP:
        return "TOURNAMENT";
    }
    return "FREE";
}

// Both ends belong to the window: with starts_at 100 and ends_at 200, the item is active at 100
// and at 200, but not at 201.
bool CosmeticItemDefinition::is_active(std::string_view current_season_id, std::int64_t now) const
{
    return (season_id.empty() || season_id == current_season_id) && (starts_at <= 0 || now >= starts_at)
        && (ends_at <= 0 || now <= ends_at);
}

std::vector<CosmeticItemDefinition> CosmeticItemDefinition::load_all()
{
    std::vector<CosmeticItemDefinition> all;
    // The first pair fixes the element type of the list, and the braces after it are converted to
    // that type.
    for (const auto& [file, category] : {std::pair("frames", Category::FRAME), {"badges", Category::BADGE},
             {"titles", Category::TITLE}, {"effects", Category::EFFECT}, {"signatures", Category::SIGNATURE}})
        for (auto& item : _load<CosmeticItemDefinition>(file)) {
            item.category = category;
            // read() gave each item a title_text, by default its name. It is removed here, where
            // category and id are known, so that a frame or the choice of no title carries no
            // text.
            if (category != Category::TITLE || item.is_empty_choice())
                item.title_text.clear();
            all.push_back(std::move(item));
        }
    return all;
}

// ---------------------------------------------------------------------------------------------------------------------
// The board

static float _luminance(const Color& color)
{
    // The Rec. 709 weights: green counts most and blue least, so two colours of different hue can
    // still be too close in brightness.
    return 0.2126f * color.r + 0.7152f * color.g + 0.0722f * color.b;
}

void DiceSkinDefinition::read(Record& record)
{
    is_drawn = true; // dice consist of colours only
    Good::read(record);
    record.field("body_color", body_color);
    record.field("pip_color", pip_color);
    record.field("outline_color", outline_color);
    // The default colours have luminances of about 0.97 and 0.09, a difference of 0.88 and far
    // above the minimum of 0.35.
    if (std::abs(_luminance(body_color) - _luminance(pip_color)) < MIN_PIP_CONTRAST)
        record.fault("points trop proches du corps (face illisible)");
}

std::vector<DiceSkinDefinition> DiceSkinDefinition::load_all()
{
    return _load<DiceSkinDefinition>("dice_skins");
}

void EmoteDefinition::read(Record& record)
{
    // Unlike dice or stickers, emotes get no is_drawn default here: the record must give a shape
    // or set is_drawn before one can be for sale.
    Good::read(record);
    record.field("category", category, {"CAPTURE", "VICTORY", "TURN_START_TAUNT"});
}

std::vector<EmoteDefinition> EmoteDefinition::load_all()
{
    return _load<EmoteDefinition>("emotes");
}

void StickerDefinition::read(Record& record)
{
    is_drawn = true;
    Good::read(record);
    record.field("category", category, {"PROVOCATION", "CAPTURE", "VICTORY", "REACTION", "DEFEAT"});
    record.field("sfx", sfx);
}

std::vector<StickerDefinition> StickerDefinition::load_all()
{
    return _load<StickerDefinition>("stickers");
}

/// Returns the id of the offer that sells the yard, such as "offer_marelle" for "yard_marelle".
static std::string _offer_of(const Good& yard)
{
    // Cuts off the first five characters without comparing them, so the id must begin with
    // "yard_".
    return "offer_" + yard.id.substr(std::string_view("yard_").size());
}

void YardSkinDefinition::read(Record& record)
{
    Good::read(record);
    record.field("cosmetic_only", cosmetic_only);
    record.field("custom_intro_id", custom_intro_id);
}

std::vector<YardSkinDefinition> YardSkinDefinition::load_all()
{
    auto yards = _load<YardSkinDefinition>("yard_skins");
    // Done after loading because the offer's id is made from the yard's id, which read() doesn't
    // have. Yards without a price have no offer and keep goes_with as it is.
    for (YardSkinDefinition& yard : yards)
        if (yard.has_price())
            yard.goes_with = _offer_of(yard);
    return yards;
}

std::vector<ArenaSkinDefinition> ArenaSkinDefinition::load_all()
{
    return _load<ArenaSkinDefinition>("arena_skins");
}

std::vector<ThrowableDefinition> ThrowableDefinition::load_all()
{
    return _load<ThrowableDefinition>("throwables");
}

void AnimatedEmoteDefinition::read(Record& record)
{
    is_drawn = true;
    Good::read(record);
}

std::vector<AnimatedEmoteDefinition> AnimatedEmoteDefinition::load_all()
{
    return _load<AnimatedEmoteDefinition>("anims");
}

// ---------------------------------------------------------------------------------------------------------------------
// The shop

std::vector<ShopItemDefinition> ShopItemDefinition::load_all()
{
    auto all = _load<ShopItemDefinition>("skins");
    // The returned reference is good until the next add(), which may move the elements of the
    // vector.
    const auto add = [&](const Good& good, Category category) -> ShopItemDefinition& {
        ShopItemDefinition& item = all.emplace_back();
        // Copies the shared part alone, including id, price and origin; the fields of an emote or
        // a yard itself are left behind.
        static_cast<Good&>(item) = good;
        item.category = category;
        return item;
    };
    for (const EmoteDefinition& emote : EmoteCatalog::shared().all())
        if (!emote.is_default_owned())
            add(emote, Category::EMOTE);
    for (const YardSkinDefinition& yard : YardSkinCatalog::shared().all())
        if (yard.has_price()) {
            ShopItemDefinition& offer = add(yard, Category::DAILY_OFFER);
            // The copy has the yard's view, id "yard_marelle" and goes_with "offer_marelle". The
            // swap turns it round, so the offer has its own id and points back to the yard.
            std::swap(offer.id, offer.goes_with);
        }
    // Runs over the finished list, so that skins, emotes and offers follow one rule. Offers come
    // out false, since a yard needs a price to become one.
    for (ShopItemDefinition& item : all)
        item.pass_exclusive = !item.has_price();
    return all;
}
