#pragma once
#include "engine/scene/tween.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/panel.h"
#include "game/prizes/missions/mission_manager.h"
#include "game/prizes/missions/reward_text.h"

class Label;

/// A notice of a match about missions: it comes, stays for a moment and goes by itself.
class MissionNotice : public PanelBox {
public:
    void dismiss();
    /// It has gone.
    Signal<> finished;

protected:
    MissionNotice(std::string_view accent, const std::string& headline, double lifetime);
    void enter() override;
    void ready() override;
    // How it comes into sight, and out of it
    virtual Tween come() = 0;
    virtual Tween go() = 0;
    /// Below the headline.
    Column& lines() const { return _lines; }

private:
    Column& _lines;
    Timer _lifetime;
    Tween _moving;
    bool _is_dismissed = false;
};

/// Missions come forward: one with its bar, several by their names.
class MissionProgressChip : public MissionNotice {
public:
    /// `threshold`: how far one alone has come, as `MissionFeedbackLayer` counts it.
    MissionProgressChip(const std::vector<MissionManager::Progress>& missions, int threshold);
    static std::string headline(const MissionManager::Progress& mission, int threshold);

private:
    Tween come() override;
    Tween go() override;
};

/// Missions are done: what each brings, and all together.
class MissionCelebration : public MissionNotice {
public:
    explicit MissionCelebration(const std::vector<MissionManager::Progress>& missions);

private:
    void ready() override;
    Tween come() override;
    Tween go() override;

    RewardSum _total;
    Weak<Label> _reward; ///< counts up to it
};
