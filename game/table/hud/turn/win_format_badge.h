#pragma once
#include "game/interface/widgets/kit/icon_label.h"

/// Shows how the match is won: by the first player to bring all pawns home, or with a full ranking.
class WinFormatBadge : public IconLabel {
public:
    WinFormatBadge();
    void refresh();
    /// `format` is a WinFormat. `pending` is the one that the match will have from the next turn on, or -1 if it stays
    /// the same.
    static std::string badge_text(int format, int pending);

private:
    void ready() override;
    void language_change() override { refresh(); }
};
