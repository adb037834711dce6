#pragma once
#include "engine/gpu/texture.h"
#include "engine/ui/widgets/picture.h"

/// A still picture of something that stands on the board, on clear ground: a skin, a yard, a die or an emote. Empty
/// when there is no such look, or nothing can be drawn here.
Image draw_look(const std::string& id, int camp_seat = 0, int side = 512);

/// The same for lists, cards and shelves. Each is drawn once; where many come into sight, one a frame, so that none of
/// them holds the others up.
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
