#pragma once
#include "engine/base/task.h"
#include "engine/ui/containers.h"

/// Shows the latest events of the match's seats as lines, the newest at the bottom. Each disappears after a moment.
class MatchFeed : public Column {
public:
    static constexpr int MAX_LINES = 3;

    /// `seconds` is how long each line is shown.
    explicit MatchFeed(double seconds);
    /// Adds a line. `seat` is -1 if the event belongs to no seat; `sign` is shown before the text.
    void tell(int seat, std::string text, Color fill, std::unique_ptr<Control> sign = nullptr);
    /// Sets the side on which the lines stand.
    void set_side(Align side);

private:
    Task<> _show(Weak<Control> line);

    const double _seconds;
    Align _side = Align::CENTER;
};
