/*
 * Drags and taps a sponsor banner 500 wide, and checks which picture it shows and whether it
 * reports a swipe or a click. The handlers collect both signals, and the one for swipes also plays
 * the part of the page by sliding to the second picture, unless answers is false. Each drag is a
 * press, one move and a release, so a test sets the exact distance that is judged.
 */
#include "game/prizes/events/event_sponsor_banner.h"
#include "tests/interface/widgets/stage.h"

namespace {

struct Banner : Stage {
    Banner()
    {
        banner.place(anchors::TOP_LEFT, {0, 0, 500, 200});
        banner.present(first, {});
        banner.set_pager(2, 0);
        banner.set_neighbors(second, second);
        banner.clicked.connect([this] { clicks++; });
        banner.swiped.connect([this](int direction) {
            // The direction is 1 when the finger moves left and -1 when it moves right.
            swipes += std::to_string(direction) + " ";
            if (answers)
                banner.slide_to(second, {}, direction);
        });
        step(2);
    }
    void drag(Vec2 distance)
    {
        press({250, 100});
        tree.input().push({.kind = InputEvent::Kind::MOVE,
            .position = Vec2(250, 100) + distance,
            .finger = 0,
            .button = PointerButton::LEFT,
            .is_held = true});
        step();
        release(Vec2(250, 100) + distance);
    }
    /// Returns the texture of the middle picture, and its offset.
    std::pair<const Texture*, float> shown() const
    {
        const auto pictures = banner.all<BannerPicture>();
        return {pictures[0]->texture().get(), pictures[0]->visual_offset().x};
    }
    using Shown = std::pair<const Texture*, float>;

    EventSponsorBanner& banner = tree.root().add<EventSponsorBanner>();
    // Both have the same size, so the tests tell them apart by their addresses.
    const EventSponsorBanner::Image first = std::make_shared<Texture>(300, 100),
                                    second = std::make_shared<Texture>(300, 100);
    std::string swipes;
    int clicks = 0;
    bool answers = true;
};

}

TEST_F(Banner, CanBeSwipedToTheNextPicture)
{
    drag({-55, 0});
    EXPECT_EQ(swipes, "") << "the drag is too short for such a wide banner";
    step(20);
    EXPECT_EQ(shown(), Shown(first.get(), 0));
    drag({-70, 10});
    EXPECT_EQ(swipes, "1 ");
    EXPECT_LE(shown().second, -70) << "the picture continues from where the finger left it";
    step(30);
    EXPECT_EQ(shown(), Shown(second.get(), 0));
    answers = false;
    drag({80, 0});
    EXPECT_EQ(swipes, "1 -1 ");
    step(20);
    EXPECT_EQ(shown(), Shown(second.get(), 0)) << "there was no other picture, so it moved back";
    // Without neighbours even a drag of 200 is no swipe.
    banner.set_neighbors(nullptr, nullptr);
    drag({200, 0});
    EXPECT_EQ(swipes, "1 -1 ");
    drag({30, 40});
    EXPECT_FALSE(banner.is_dragging()) << "the page scrolls instead";
    EXPECT_EQ(clicks, 0);
}

// Once there is a link, a drag of 12 is still a tap and one of 13 is not.
TEST_F(Banner, DistinguishesTapsFromSwipes)
{
    drag({3, 4});
    EXPECT_EQ(clicks, 0) << "the banner has no link";
    banner.set_clickable(true);
    drag({0, 12});
    EXPECT_EQ(clicks, 1);
    drag({0, 13});
    EXPECT_EQ(clicks, 1);
    banner.slide_to(second, {}, 1);
    step(2);
    press({250, 100});
    EXPECT_EQ(shown(), Shown(second.get(), 0)) << "a touch completes the movement";
    // The picture changes between press and release, here by present and below by slide_to.
    // Neither may count as a click.
    banner.present(first, {});
    release({250, 100});
    press({250, 100});
    banner.slide_to(second, {}, 1);
    release({250, 100});
    EXPECT_EQ(clicks, 1) << "the press was meant for another picture";
    // The heights are equal, so the widths decide: 200 / 400 and 300 / 400.
    EXPECT_FLOAT_EQ(BannerPicture::visible_fraction({200, 100}, {400, 100}), 0.5f);
    EXPECT_FLOAT_EQ(BannerPicture::visible_fraction({300, 100}, {400, 100}), 0.75f);
}
