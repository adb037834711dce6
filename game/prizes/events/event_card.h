#pragma once
#include "engine/ui/widgets/button.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/prizes/events/banner_picture.h"
#include "game/prizes/events/event_countdown.h"
#include "game/prizes/events/event_definition.h"

/// An event in the list: shows its banner, its type and how long it runs, and opens its page.
class EventCard : public Button {
public:
    static constexpr float BANNER_RATIO = 2.5f, BANNER_MIN_HEIGHT = 96, BANNER_MAX_HEIGHT = 320,
                           BANNER_MAX_SCREEN_FRACTION = 0.42f;

    explicit EventCard(std::string event_id);
    /// Shows nothing if `count` is 0.
    void set_participants(int count, bool is_capped = false);
    const std::string& event_id() const { return _event_id; }

    /// "Tournoi", "Chez Awa · Défi" or "Par Zoé · Privé", in the player's language.
    static std::string subtitle_of(const EventDefinition& event);
    /// Returns the height of a banner of that width.
    static float banner_height(float width, float screen_height);

private:
    void ready() override;
    void resize() override;
    void _refresh();
    void _draw_ground(Canvas& canvas) const;

    const std::string _event_id;
    Column& _column;
    Control& _ground;
    BannerPicture& _banner;
    GlyphBox& _sign;
    Label &_title, &_subtitle;
    Row& _facts;
    Label& _status;
    EventCountdown& _countdown;
    IconLabel& _participants;
    Color _color;
};
