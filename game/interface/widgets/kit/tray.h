#pragma once
#include "engine/ui/containers.h"

class Label;

/// The common background of rows that belong together, with thin lines between them. Add the rows themselves or, for
/// long lists, a `LongList` without a gap.
class Tray : public Column {
public:
    /// Where the lines begin: to the right of the avatars.
    static constexpr float BESIDE_AVATARS = 64;
    explicit Tray(float indent = BESIDE_AVATARS);

protected:
    void children_change() override;
    void draw(Canvas& canvas) override;
    void draw_over(Canvas& canvas) override;

private:
    float _indent;
};

/// A small caption in capitals, with a tray or a paper panel below it.
class Section : public Column {
public:
    explicit Section(std::string caption);
    void set_caption(std::string caption);

private:
    Label& _caption;
};
