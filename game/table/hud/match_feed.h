#pragma once
#include "engine/base/task.h"
#include "engine/ui/containers.h"

/// The latest lines about what happens to the seats of a match, the newest below; each goes after a moment.
class MatchFeed : public Column {
public:
    static constexpr int MOST = 3;

    /// How long each line stays.
    explicit MatchFeed(double seconds);
    /// `seat` -1 for nobody. `sign` stands before the text.
    void tell(int seat, std::string text, Color fill, std::unique_ptr<Control> sign = nullptr);
    /// The side on which the lines stand.
    void set_side(Align side);

private:
    Task<> _show(Weak<Control> line);

    const double _seconds;
    Align _side = Align::CENTER;
};
