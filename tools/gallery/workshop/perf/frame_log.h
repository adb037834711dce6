#pragma once
#include "engine/base/object.h"
#include <vector>

class Tree;

/// Returns the microseconds since the program began, in real time.
std::int64_t wall_time();

/// Records when each frame was drawn, and how long it took. Every frame is drawn while it records.
class FrameLog : public Object {
public:
    struct Frame {
        std::int64_t at = 0; ///< when the frame was drawn
        double process_ms = 0, render_ms = 0;
    };

    explicit FrameLog(Tree& tree);
    void record(bool records);
    void clear() { _frames.clear(); }
    const std::vector<Frame>& frames() const { return _frames; }
    std::int64_t last_drawn() const { return _last_drawn; }

    // Intervals between frames. The first one begins at `start`.
    static constexpr double HITCH_MS = 33;
    double interval_ms(std::size_t frame, std::int64_t start) const;
    double longest_ms(std::int64_t start) const;
    int hitches(std::int64_t start) const;

private:
    Tree& _tree;
    std::vector<Frame> _frames;
    bool _records = false;
    std::int64_t _begun = 0, _drawing = 0, _last_drawn = 0;
};
