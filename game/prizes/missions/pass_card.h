#pragma once
#include "engine/ui/widgets/button.h"
#include "game/interface/widgets/effects/claim_halo.h"
#include "game/interface/widgets/kit/icon_label.h"
#include "game/interface/widgets/kit/notification_badge.h"
#include "game/interface/widgets/kit/progress_track.h"

class Drawn;
class Texture;

/// Shows the player's progress on the pass in front of the season's picture. Pressing it opens the pass.
class PassCard : public Button {
public:
    PassCard();
    /// Returns the point to which experience flies.
    Vec2 bar_center() const { return _bar.center(); }

    /// "1 récompense à récupérer"
    static std::string claim_cue_text(int count);

private:
    void ready() override;
    void resize() override;
    void _refresh();
    void _draw_art(Canvas& canvas) const;

    std::shared_ptr<Texture> _picture;
    Drawn& _art;
    Margin& _frame;
    Label& _title;
    ProgressTrack& _bar;
    Label& _caption;
    IconLabel& _cue;
    ClaimHalo& _halo;
    NotificationBadge& _badge;
    bool _is_shown = false;
};
