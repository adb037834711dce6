#pragma once
#include "engine/base/flow.h"
#include "engine/ui/containers.h"
#include "game/shared/campaigns/house_ad_campaign.h"
#include <filesystem>

class AdCorner;
class Button;
class FilmView;
class Picture;

/// Shows the picture or video of a campaign on the whole screen. The player can close it at any time; a ring shows how
/// long they have to stay for the reward.
class HouseAdView : public Control {
public:
    static constexpr float COVER_MIN_VISIBLE_FRACTION = 0.62f; ///< below this, the whole picture is shown
    static constexpr int BACKDROP_SAMPLE_WIDTH = 24; ///< pixels of the blurred copy behind it
    /// The longest time that players have to stay for the reward, whatever the campaign asks for.
    static constexpr double MOST_WATCH_SECONDS = 60;

    struct Media {
        std::filesystem::path local_path = {}; ///< videos need one
        std::string address = ""; ///< for a picture that isn't on this device
        bool fit_whole_image = false; ///< never cropped to fill the screen
    };
    using Outcome = std::optional<bool>;

    HouseAdView();
    /// Returns when the view has been closed: true if the player has earned the reward, nullopt if nothing could be
    /// shown.
    Task<Outcome> present(std::shared_ptr<const HouseAdCampaign> campaign, Media media);
    bool is_presenting() const { return _is_presenting; }
    void request_close() { _end(_is_rewarded); }
    /// How much of a video the player has watched.
    double watched_seconds() const { return _watched_seconds; }

    Signal<> shown; ///< the picture or the video's first frame is visible
    Signal<> clicked; ///< the player wants to learn more

    double image_timeout_seconds = 10, video_start_timeout_seconds = 4;

protected:
    void ready() override;
    void leave() override { _end(_is_rewarded); }
    void process(double) override;
    void resize() override { _fit(); }
    void draw(Canvas& canvas) override;

private:
    Task<> _show_picture(Media media);
    void _follow_film();
    void _finish_film();
    void _display(double watch_seconds);
    void _count_down(double seconds_left);
    void _fit();
    void _set_away(bool away);
    void _set_muted(bool muted);
    void _hold_music() const;
    void _end(Outcome outcome);

    FilmView& _film;
    Picture& _backdrop;
    Picture& _picture;
    Center& _loading;
    Margin& _frame;
    Column& _controls;
    Row& _top;
    Button& _mute;
    AdCorner& _corner;
    Button& _learn_more;

    std::shared_ptr<const HouseAdCampaign> _campaign;
    std::optional<Latch<Outcome>> _outcome;
    Task<> _showing; ///< only for pictures
    bool _is_presenting = false, _is_displayed = false, _is_rewarded = false;
    bool _fit_whole_image = false, _is_muted = false;
    bool _is_away = false; ///< the player is in another window or app
    double _watch_total = 0; ///< how long the player has to stay for the reward, in seconds
    double _watched_seconds = 0;
    std::int64_t _since = 0; ///< when it was displayed or, before that, when loading began; in milliseconds
};
