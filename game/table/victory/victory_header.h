#pragma once
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "game/interface/widgets/effects/shockwave_ring.h"
#include "game/interface/widgets/effects/sun_rays.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/motion/auto_tween.h"
#include "game/interface/widgets/motion/container_cascade.h"
#include "game/table/victory/victory_banner.h"
#include "game/table/victory/victory_result.h"

/// The kind of match, and its result in large letters on a ribbon.
class VictoryHeader : public Column {
public:
    VictoryHeader();
    void fill(const VictoryResult& result, int seconds);
    /// Shrinks the title until it fits into that width.
    void fit(float width);

private:
    Label& _mode_duration = add_part<Label>(*this, "ModeDuration", "", "Caption");
    Control& _title_stage = add_part<Control>(*this, "TitleStage");

public:
    SunRays& rays = add_part<SunRays>(_title_stage, "Rays");
    VictoryBanner& banner = add_part<VictoryBanner>(_title_stage, "Banner");
    Label& title = add_part<Label>(_title_stage, "Title", "", "DisplayXL");
    AutoTween& title_tween = title.add<AutoTween>();
    ShockwaveRing& wave = add_part<ShockwaveRing>(_title_stage, "TitleWave");

private:
    Label& _subtitle = add_part<Label>(*this, "Subtitle", "", "BodyM");

public:
    ContainerCascade& cascade = add<ContainerCascade>(); ///< for the small lines
    /// True if this result has a ribbon.
    bool has_banner = false;
};
