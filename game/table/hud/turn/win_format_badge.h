#pragma once
#include "game/interface/widgets/kit/icon_label.h"

/// What the match is played for: the first who is home, or all places.
class WinFormatBadge : public IconLabel {
public:
    WinFormatBadge();
    void refresh();
    /// `pending`: the format that the match will have from the next turn on; -1 when it keeps its own.
    static std::string badge_text(int format, int pending);

private:
    void ready() override;
    void language_change() override { refresh(); }
};
