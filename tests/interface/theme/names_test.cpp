/*
 * Looks up the colours, sizes, text styles, boxes, buttons and icons that screens request by name,
 * and reports each one that is missing. The names stand in long lists, each paired with a function
 * that knows where to look. A second test makes sure that asking for an unknown name fails the
 * running test, so that a misspelling elsewhere is noticed as well. Both work with the real game
 * theme and icon catalog.
 */
#include "engine/base/text.h"
#include "engine/scene/tree.h"
#include "engine/ui/interface.h"
#include "game/interface/theme/game_theme.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/theme/tokens.h"
#include <gtest/gtest-spi.h>

// A function rather than a local variable, because the lambdas below can't capture anything if
// they are to become plain function pointers.
static const Theme& _theme()
{
    return *game_theme();
}

// Checks everything that screens request by name. A missing name would hardly be noticed otherwise.
TEST(Names, RequestedNamesExist)
{
    // One kind of name, with the check that applies to each entry of its list.
    struct Case {
        bool (*is_known)(const std::string& name);
        // The names are separated by single blanks and split when the test runs.
        const char* names;
    };
    // The compiler joins neighbouring string pieces without adding anything. Each piece that is
    // followed by another must therefore end with a blank, or two names melt into one that doesn't
    // exist. The last piece of a list has none. Some checks ask for two things: a text style must
    // exist as a type and also have a text size, and a button must have a box for its normal
    // state.
    const Case cases[] = {
        {[](const std::string& name) { return _theme().find<Color>("Tokens", name) != nullptr; },
            "accent_primary accent_primary_dark accent_success accent_info accent_warning accent_danger neutral_muted "
            "text_primary text_secondary text_muted text_on_accent surface_0 surface_1 surface_2 surface_3 scrim "
            "elev_1_shadow elev_2_shadow elev_3_shadow rarity_common rarity_rare rarity_super_rare rarity_epic "
            "rarity_legendary rarity_mythic"},
        {[](const std::string& name) { return _theme().find<float>("Tokens", name) != nullptr; },
            "space_1 space_2 space_3 space_4 space_5 space_6 space_8 radius_s radius_m radius_l radius_pill "
            "elev_1_size "
            "elev_2_size elev_3_size elev_1_offset_y elev_2_offset_y elev_3_offset_y"},
        {[](const std::string& name) { return _theme().has_type(name) && _theme().find<float>(name, "text_size"); },
            "Label DisplayXL DisplayL TitleM TitleS BodyM BodyS Caption Numeric HudChipName HudChipScore HudTurnLabel "
            "HudTurnHelper HistoryEntryDetail Section ChatAuthor ChatMeta ChatDayLabel ChatUnreadLabel"},
        {[](const std::string& name) { return _theme().find<StyleBox>(name, "panel") != nullptr; },
            "Surface0 Surface1 Surface2 Surface3 Tray Paper SkeletonBlock PlayerChipActive DiePip DiePipPenalty "
            "AvatarSurface "
            "PlayerAvatar StatusDotOnline StatusDotOffline StatusDotInGame StatusDotAway ChatBubbleIn "
            "ChatBubbleInStack "
            "ChatBubbleOut ChatBubbleOutStack ChatBubbleBare ChatDayPill ChatUnreadPill ChatBanner ChatSkeletonBubble"},
        {[](const std::string& name) { return _theme().has_type(name) && _theme().find<StyleBox>(name, "normal"); },
            "CtaPrimary CtaSecondary CtaTertiary CtaDestructive IconButton BackButton DieButton DieButtonSelected "
            "PaperRow RollButton AvatarButton TierBadgeButton RailTileButton FlatButton SegmentedTab ListRowButton "
            "CardButton "
            "CardHighlight ChatJumpButton"},
        {[](const std::string& name) { return IconCatalog::has_icon(name); },
            // interface
            "back close chevron chevron_down home search leaderboard rewards inventory shop social history settings "
            "save "
            "emote emote_burst chat dice pause gift ad profile friends group message add report block notification "
            "lock "
            "check alert info more send mic mic_off speaker_off sticker wardrobe pawn bot human coin gem xp energy "
            "fragment music volume_on volume_off view_3d view_2d inbox timer trophy unlock wave target check_circle "
            "replay play hourglass touch build finish_flag cancel star_outline exit chart folder dot id_card image "
            "label "
            "sparkle signature backpack palette link shopping_bag cards "
            // notices
            "ic_add ic_alert ic_block ic_check ic_die ic_friends ic_gift ic_group ic_leaderboard ic_message ic_mic "
            "ic_notification ic_profile ic_rewards ic_save "
            // club emblems
            "crown fire star rocket shield castle swords target clover bolt heart flag medal music pawn handshake "
            "globe "
            "key gamepad party megaphone burst lightbulb dice "
            // expressions
            "emoji_bow emoji_bucket emoji_clap emoji_clover emoji_cool emoji_crown emoji_dance emoji_dice emoji_eyes "
            "emoji_fire emoji_gamepad emoji_gem emoji_grin emoji_heart emoji_joy emoji_kiss emoji_label "
            "emoji_medal_gold "
            "emoji_medal_silver emoji_medal_bronze emoji_neutral emoji_party emoji_rage emoji_rocket emoji_shrug "
            "emoji_shush emoji_skull emoji_smile emoji_smirk emoji_sob emoji_spin emoji_star emoji_target emoji_tease "
            "emoji_tomato emoji_triumph emoji_trophy emoji_wave"},
    };
    // The expectation doesn't stop the test, so one run lists all missing names together.
    for (const Case& one : cases)
        for (const std::string& name : split(one.names, " "))
            EXPECT_TRUE(one.is_known(name)) << name;
}

TEST(Names, UnknownNamesFailTheTest)
{
    Tree tree;
    // The control gets its theme from this service, so the service has to be ready before the
    // control is asked for anything.
    tree.start_service<Interface>().set_theme(game_theme());
    auto& control = tree.root().add<Control>();
    // The macro passes only if the statement causes exactly one failure whose message contains the
    // given text. The message must therefore name the wrong item, which makes the mistake easy to
    // find.
    EXPECT_NONFATAL_FAILURE(Tokens::color("rarity_epik"), "rarity_epik");
    EXPECT_NONFATAL_FAILURE(control.theme_color("rarity_epiq", "Tokens"), "rarity_epiq");
    EXPECT_NONFATAL_FAILURE(control.set_variation("TitelM"), "TitelM");
    // Overriding is checked too, since a wrong name there would have no visible effect. The theme
    // calls this item "text_size", as the list above shows.
    EXPECT_NONFATAL_FAILURE(control.override_theme("font_size", 20.f), "font_size");
}
