#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "game/prizes/missions/mission_manager.h"
#include "game/prizes/missions/reward_text.h"

class Label;

/// A notice about missions during a match. It appears, stays for a moment, and disappears by itself.
class MissionNotice : public PanelBox {
public:
    void dismiss();
    /// The notice has disappeared.
    Signal<> finished;

protected:
    /// `accent` is the name of a colour in `Tokens`. `lifetime` is in seconds.
    MissionNotice(std::string_view accent, const std::string& headline, double lifetime);
    void enter() override;
    void ready() override;
    // Animations for appearing and disappearing
    virtual Tween come() = 0;
    virtual Tween go() = 0;
    /// The content below the headline.
    Column& lines() const { return _lines; }

private:
    Column& _lines;
    Timer _lifetime;
    Tween _moving;
    bool _is_dismissed = false;
};

/// Announces progress: of one mission with its bar, or of several by their names.
class MissionProgressChip : public MissionNotice {
public:
    /// `threshold` is used if there is only one mission; see `MissionFeedbackLayer`.
    MissionProgressChip(const std::vector<MissionManager::Progress>& missions, int threshold);
    static std::string threshold_headline(const MissionManager::Progress& mission, int threshold);

private:
    Tween come() override;
    Tween go() override;
};

/// Announces completed missions: the reward of each, and their total.
class MissionCelebration : public MissionNotice {
public:
    explicit MissionCelebration(const std::vector<MissionManager::Progress>& missions);

private:
    void ready() override;
    Tween come() override;
    Tween go() override;

    RewardSum _total;
    Weak<Label> _reward; ///< counts up to `_total`
};
