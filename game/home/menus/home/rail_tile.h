#pragma once
#include "engine/ui/widgets/button.h"

class GlyphBox;
class Label;
class NotificationBadge;

/// A square button at the side of the home screen, with an icon, a caption, and a badge for news.
class RailTile : public Button {
public:
    static constexpr float ICON_RATIO = 0.5f, CAPTION_RATIO = 0.17f; ///< of the button's side
    static constexpr float CAPTION_SIZE_MIN = 8, CAPTION_SIZE_MAX = 11;

    /// The tooltip is the caption, which may be hidden, unless `tooltip` is set.
    explicit RailTile(std::string icon, std::string caption, std::string tooltip = "");
    void set_side(float side);
    /// Returns the width that the caption needs on one line.
    float caption_width() const;
    void set_caption_shown(bool shown);
    void set_badge_count(int count);
    void set_badge_dot(bool active);

private:
    GlyphBox& _icon;
    Label& _caption;
    NotificationBadge& _badge;
};
