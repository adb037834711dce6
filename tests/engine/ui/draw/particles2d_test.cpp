/*
 * Runs particle effects in simulated time and checks how many particles fly and when an effect
 * counts as finished. A single burst ends after its lifetime, while endless particles renew
 * themselves until they are stopped.
 */
#include "engine/ui/widgets/particles2d.h"
#include "tests/engine/ui/screen.h"

TEST_F(Screen, ParticlesBurstAndEnd)
{
    auto& burst = tree.root().add<Particles2D>(Particles2D::Recipe{.count = 20, .lifetime = 0.5f});
    bool has_finished = false;
    burst.finished.connect([&] { has_finished = true; });
    burst.start();
    burst.set_size({100, 100});
    tree.run_for(0.25);
    EXPECT_EQ(burst.flying_count(), 20);
    tree.run_for(0.35);
    EXPECT_TRUE(has_finished);
    EXPECT_FALSE(burst.is_running());

    has_finished = false;
    // Starts 2 s into an effect of 0.5 s. The flag was reset before, so it can only come from this
    // second run.
    burst.start(2);
    tree.run_for(0.1);
    EXPECT_TRUE(has_finished) << "it had already ended when it began";
}

TEST_F(Screen, EndlessParticlesFillTheScreenFromTheStartAndDieOutWhenStopped)
{
    auto& specks = tree.root().add<Particles2D>(Particles2D::Recipe{
        .count = 30, .lifetime = 7, .explosiveness = 0, .is_endless = true, .own = {.from_everywhere = true}});
    specks.set_size({100, 100});
    // Starting a full lifetime ahead fills the screen at once; otherwise the particles would
    // appear one after another over 7 s.
    specks.start(7);
    EXPECT_GE(specks.flying_count(), 28);
    tree.run_for(20);
    EXPECT_GE(specks.flying_count(), 28);
    specks.stop();
    EXPECT_FALSE(specks.is_running()) << "no new ones will follow";
    tree.run_for(3);
    EXPECT_GT(specks.flying_count(), 5);
    // 3 + 4.2 = 7.2 s since the stop, just more than one lifetime, so even the youngest particle
    // is gone.
    tree.run_for(4.2);
    EXPECT_EQ(specks.flying_count(), 0);
}

TEST(Particles, EndlessOnesContinueForWeeks)
{
    const Particles2D::Recipe recipe{.count = 30, .lifetime = 7, .explosiveness = 0, .is_endless = true};
    std::vector<Particle<Vec2>> particles(30);
    Random random(1);
    // Two weeks are 1,209,600 s. A float of that size moves in steps of 0.125 s, too coarse for
    // frames of 1/60 s.
    double age = 14 * 24 * 3600;
    for (int i = 0; i < 20 * 60; i++)
        advance_particles(particles, recipe, age, 1 / 60.f, true, [&](auto& each) { each.begin(recipe, random); });
    EXPECT_GE(std::ranges::count_if(particles, &Particle<Vec2>::is_flying), 28);
}
