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
}

TEST_F(Screen, EndlessParticlesFillTheScreenFromTheStartAndDieOutWhenStopped)
{
    auto& specks = tree.root().add<Particles2D>(Particles2D::Recipe{
        .count = 30, .lifetime = 7, .explosiveness = 0, .is_endless = true, .own = {.from_everywhere = true}});
    specks.set_size({100, 100});
    specks.start(7);
    EXPECT_GE(specks.flying_count(), 28);
    tree.run_for(20);
    EXPECT_GE(specks.flying_count(), 28);
    specks.stop();
    tree.run_for(3);
    EXPECT_GT(specks.flying_count(), 5);
    tree.run_for(4.2);
    EXPECT_EQ(specks.flying_count(), 0);
}
