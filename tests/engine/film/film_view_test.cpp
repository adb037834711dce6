/*
 * Checks the film view inside a running scene tree: its picture, position, sound and `ended`
 * signal. The fixture starts a worker and a mixer, adds the view, and counts how often a film
 * ends. Tests then play a film and move the tree's time forward by hand.
 */
#include "engine/files/folder.h"
#include "engine/film/film_view.h"
#include "engine/gpu/texture.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "tests/engine/film/made_film.h"
#include "tests/engine/sound/ear.h"
#include <gtest/gtest.h>

namespace {

struct Cinema : testing::Test {
    Cinema()
    {
        tree.start_service<Worker>(0);
        tree.start_service<Mixer>(std::make_unique<Ear>(tree, heard));
        view = &tree.root().add<FilmView>();
        view->ended.connect([this] { endings++; });
    }
    void play(const std::string& film)
    {
        user_folder().write("film.ogv", film);
        view->play(user_folder().path_of("film.ogv"));
    }

    const FreshUserFolder folder;
    // Declared before the tree, so it outlives the Ear that is handed a reference to it.
    Ear::Log heard;
    Tree tree;
    FilmView* view;
    int endings = 0;
};

}

TEST_F(Cinema, PlaysAFilmAtItsSpeedAndKeepsTheLastFrame)
{
    // 45 frames last 1.5 seconds. The five paused seconds don't count, so the film has reached 1.3
    // seconds after the next run and ends in the one after that.
    play(MadeFilm{.frames = 45}.make());
    tree.run_for(0.5);
    EXPECT_TRUE(view->has_picture());
    EXPECT_NEAR(view->position(), 0.5, 0.05);
    view->set_paused(true);
    tree.run_for(5);
    view->set_paused(false);
    EXPECT_NEAR(view->position(), 0.5, 0.05);
    tree.run_for(0.8);
    EXPECT_EQ(endings, 0);
    tree.run_for(0.3);
    EXPECT_EQ(endings, 1);
    EXPECT_TRUE(view->has_picture());
    tree.run_for(1);
    EXPECT_EQ(endings, 1);
    EXPECT_GT(tree.idle_time(), 0);
}

TEST_F(Cinema, ShowsNothingForAnInvalidFilm)
{
    play("a letter");
    tree.run_for(0.5);
    EXPECT_FALSE(view->has_picture());
    EXPECT_FALSE(view->is_reading());
    play(MadeFilm().make());
    tree.run_for(0.2);
    EXPECT_TRUE(view->has_picture());
    view->stop();
    // The film lasts one second and would be over by now, but stopping it is not an ending.
    tree.run_for(2);
    EXPECT_FALSE(view->has_picture());
    EXPECT_EQ(endings, 0);
}

TEST_F(Cinema, PlaysTheNextFilmWithSoundAfterOneThatWasStoppedWhilePaused)
{
    play(MadeFilm{.frames = 45}.make());
    tree.run_for(0.5);
    EXPECT_GT(heard.peak(), 0.1f);
    view->set_paused(true);
    tree.run_for(0.1);
    view->stop();
    tree.run_for(0.5);
    // Forgets the first film, so that the peak below can only come from the second.
    heard.clear();
    play(MadeFilm{.frames = 45}.make());
    tree.run_for(0.5);
    EXPECT_GT(heard.peak(), 0.1f);
}

TEST_F(Cinema, WaitsIfItWasPausedWhileTheFilmWasBeingOpened)
{
    tree.start_service<Mailbox>();
    tree.start_service<Worker>(1);
    play(MadeFilm{.frames = 45}.make());
    view->set_paused(true);
    // The film is now opened while real time passes, so the loop sleeps between small steps. It
    // gives up after 5000 rounds instead of hanging.
    for (int i = 0; i < 5000 && !view->has_picture(); i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        tree.step(0.001);
    }
    tree.run_for(1);
    EXPECT_TRUE(view->has_picture());
    // The first picture is shown despite the pause, but the position doesn't move.
    EXPECT_EQ(view->position(), 0);
    view->set_paused(false);
    tree.run_for(0.5);
    EXPECT_NEAR(view->position(), 0.5, 0.05);
}
