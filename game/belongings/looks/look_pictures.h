#pragma once
#include "engine/gpu/texture.h"
#include "engine/ui/widgets/picture.h"

/// Draws a still picture of a skin, a yard, a die or an emote on a transparent background. Returns an empty image if
/// there is no such look or no GPU.
Image draw_look(const std::string& id, int camp_seat = 0, int side = 512);

/// A widget with such a picture, for lists and cards. Each picture is drawn only once. If many become visible at the
/// same time, one is drawn per frame, so that the game doesn't stutter.
class LookPicture : public Picture {
public:
    explicit LookPicture(std::string id = "", int camp_seat = 0);
    void show_look(const std::string& id, int camp_seat = 0);

private:
    void ready() override;
    Task<> _fetch();

    std::string _id;
    int _camp_seat;
};
