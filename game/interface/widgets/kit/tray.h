#pragma once
#include "engine/ui/containers.h"

class Label;

/// The ground that rows lie on together, with fine lines between them. It takes the rows themselves or, for many, a
/// `LongList` without a gap.
class Tray : public Column {
public:
    /// Where the lines begin: beside the faces.
    static constexpr float BESIDE_FACES = 64;
    explicit Tray(float indent = BESIDE_FACES);

protected:
    void children_change() override;
    void draw(Canvas& canvas) override;
    void draw_over(Canvas& canvas) override;

private:
    float _indent;
};

/// What belongs together under a small caption in capitals: a tray, a piece of paper.
class Section : public Column {
public:
    explicit Section(std::string caption);
    void set_caption(std::string caption);

private:
    Label& _caption;
};
