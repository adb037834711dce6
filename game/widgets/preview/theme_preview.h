#pragma once
#include "engine/ui/containers.h"

class Label;
class SegmentedTabs;

/// The design system on one page, for those who build screens: everything that the theme names with its use, the shared
/// widgets at work, and whether each measures what it should, upright and lying.
class ThemePreview : public Control {
public:
    static constexpr std::string_view SCENE = "scenes/ui/theme_preview";
    static constexpr Vec2 PORTRAIT{360, 800}, LANDSCAPE{800, 360};

    ThemePreview();
    /// Lets every widget on the page lay itself out for a screen of that size, until the window really changes.
    static void simulate(Vec2 viewport);

protected:
    void ready() override;

private:
    void _add_switch(Column& page);
    void _add_measures(Column& page);
    Task<> _measure();

    SegmentedTabs* _orientation = nullptr;
    /// For each component, upright and lying.
    std::vector<std::array<Label*, 2>> _cells;
};
