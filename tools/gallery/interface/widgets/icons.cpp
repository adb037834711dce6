/*
 * Registers a scene that lays out a catalogue of icons for comparison by eye. The name list is
 * split into single names, and each name yields a column with a sample above a caption. The sample
 * keeps its own icon and draws it in three sizes, while the gallery only arranges the columns in a
 * flow inside a scroll view. A new icon appears here once its name joins the list.
 */
#include "engine/base/text.h"
#include "engine/scene/scenes.h"
#include "engine/ui/containers.h"
#include "engine/ui/draw/canvas.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "tools/gallery/interface/widgets/open.h"

// The list is split at single spaces, so each literal but the last ends with one. Without it two
// names would fuse, as save and emote would at the first break.
static constexpr std::string_view NAMES =
    "back close chevron chevron_down home search leaderboard rewards inventory shop social history settings save "
    "emote emote_burst chat dice pause gift ad profile friends group message add report block notification lock "
    "check alert info more send mic mic_off speaker_off sticker wardrobe pawn bot human music volume_on volume_off "
    "view_3d view_2d inbox timer trophy shield unlock swords wave target check_circle lightbulb replay crown globe "
    "play hourglass medal bolt touch build finish_flag castle cancel star star_outline flag exit handshake megaphone "
    "chart folder trash edit key palette id_card link antenna burst clover fire rocket heart party gamepad "
    "shopping_bag sparkle signature backpack image label swap refresh coin gem xp energy fragment emoji_gamepad "
    "emoji_dice emoji_fire emoji_trophy emoji_star emoji_crown emoji_rocket emoji_target emoji_clover emoji_gem "
    "emoji_grin emoji_joy emoji_rage emoji_cool emoji_sob emoji_clap emoji_skull emoji_heart emoji_triumph "
    "emoji_smirk emoji_eyes emoji_neutral emoji_smile emoji_wave emoji_party emoji_label emoji_medal_gold "
    "emoji_medal_silver emoji_medal_bronze emoji_tomato emoji_bucket";

namespace {

/// Shows an icon in the sizes that widgets use.
class IconSample : public Control {
public:
    // The width is the sum of the three sides and a gap of 8 after each: 16 + 8 + 24 + 8 + 48 + 8
    // = 112. The height leaves 4 above and below the largest icon.
    explicit IconSample(Icon icon) : _icon(std::move(icon)) { set_minimum_size({112, 56}); }

protected:
    void draw(Canvas& canvas) override
    {
        float x = 0;
        // The icons start at x = 0, 24 and 56, centred on one line: at a height of 56 their tops
        // are at 20, 16 and 4. A further size needs a larger minimum width.
        for (float side : {16.f, 24.f, 48.f}) {
            _icon.draw(canvas, {{x, (size().y - side) / 2}, Vec2(side)}, {1, 1, 1, 0.8f});
            x += side + 8;
        }
    }

private:
    Icon _icon;
};

/// Shows every icon with its name.
class IconGallery : public Control {
public:
    IconGallery()
    {
        place(anchors::FULL);
        add<Panel>("Surface0").place(anchors::FULL);
        auto& scroll = add<ScrollView>();
        scroll.place(anchors::FULL);
        auto& flow = scroll.add<Margin>(16.f).add<Flow>(Vec2(12));
        for (const std::string& name : split(NAMES, " ")) {
            auto& column = flow.add<Column>(0);
            column.add<IconSample>(IconCatalog::get_icon(name));
            // The caption is the lookup name itself, so it must not be translated.
            column.add<Label>(name, "Caption").set_translated(false);
        }
    }
};

}

void add_icon_gallery()
{
    scenes::add<IconGallery>("scenes/test/icons");
}
