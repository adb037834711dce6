/*
 * Tests when emotes send their signals, and whether the catalog's emotes keep the limits that a
 * match needs. `Gesture` is an effect without a picture that writes its signals into a list owned
 * by the test, with times from the tree's clock. The last test poses the real toys without playing
 * them, and measures how far they reach.
 */
#include "engine/base/log.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/belongings/emotes/open.h"
#include "game/belongings/looks/toy_emote.h"
#include "game/shared/goods/looks.h"
#include <gtest/gtest.h>

namespace {

/// An emote that draws nothing, and records its signals with their times.
struct Gesture final : EmoteEffect {
    // The handlers use `heard` only when a signal comes, so it can be set after the construction,
    // but must be set before `play`.
    Gesture(const Clip& clip, double boost) : EmoteEffect(clip)
    {
        impact.connect(this, [this] { heard->emplace_back("impact", seconds()); });
        ready_to_resume.connect(this, [this] { heard->emplace_back("resume", seconds()); });
        leaving.connect(this, [this] { heard->emplace_back("gone", seconds()); });
        set_speed_boost(boost);
    }
    void pose(double) override { }
    double seconds() const { return double(tree().clock().milliseconds() - began) / 1000; }

    // When the emote began on the tree's clock; a test that compares times sets it just before
    // `play`.
    std::int64_t began = 0;
    std::vector<std::pair<std::string, double>>* heard = nullptr;
};

}

TEST(Emotes, ImpactAndEndAreOnTime)
{
    using Heard = std::vector<std::pair<std::string, double>>;
    // The delays belong to the duration: 0.2 + 1 + 0.3 = 1.5 seconds, or 0.75 at double speed. A
    // clip that should let go on impact but has none does so at its end.
    const struct {
        const char* name;
        EmoteEffect::Clip clip;
        double boost;
        Heard heard;
    } cases[] = {
        {"waits to the end", {.length = 1, .delay_before = 0.2, .delay_after = 0.3}, 1,
            {{"resume", 1.5}, {"gone", 1.5}}},
        {"twice as fast", {.length = 1, .delay_before = 0.2, .delay_after = 0.3}, 2,
            {{"resume", 0.75}, {"gone", 0.75}}},
        {"lets go when it strikes", {.length = 1.2, .impact = 0.4, .capture_resume_trigger = EmoteEffect::ON_IMPACT}, 1,
            {{"impact", 0.4}, {"resume", 0.4}, {"gone", 1.2}}},
        {"strikes and waits", {.length = 1.2, .impact = 0.4}, 1, {{"impact", 0.4}, {"resume", 1.2}, {"gone", 1.2}}},
        {"never strikes", {.length = 1, .capture_resume_trigger = EmoteEffect::ON_IMPACT}, 1,
            {{"resume", 1}, {"gone", 1}}},
    };
    for (const auto& [name, clip, boost, expected] : cases) {
        Tree tree;
        Heard heard;
        auto& gesture = tree.root().add<Gesture>(clip, boost);
        gesture.heard = &heard;
        gesture.began = tree.clock().milliseconds();
        gesture.play({});
        // Two seconds, longer than the longest case with its 1.5.
        for (int i = 0; i < 200; i++)
            tree.step(0.01);
        // Stops here if a signal is missing or came twice, as the loop below uses the same index
        // for both lists.
        ASSERT_EQ(heard.size(), expected.size()) << name;
        for (std::size_t i = 0; i < heard.size(); i++) {
            EXPECT_EQ(heard[i].first, expected[i].first) << name;
            // Signals come in steps of 0.01 seconds, so two steps of delay are allowed.
            EXPECT_NEAR(heard[i].second, expected[i].second, 0.021) << name;
        }
    }
}

TEST(Emotes, AnEmoteWithoutAnimationEndsImmediately)
{
    Tree tree;
    std::vector<std::pair<std::string, double>> heard;
    // Keeps the messages about the empty clip out of the test's output.
    const LogCapture quiet([](LogLevel, const std::string&) { });
    auto& gesture = tree.root().add<Gesture>(EmoteEffect::Clip{}, 1);
    gesture.heard = &heard;
    // The tree isn't stepped afterwards, so both signals must come during this call. Otherwise the
    // match would wait for an emote that has nothing to show.
    gesture.play({});
    EXPECT_EQ(heard.front().first, "resume");
    EXPECT_EQ(heard.back().first, "gone");
}

/// The match waits for capture emotes, but not for victory emotes. A model strikes the cell in front of it.
TEST(Emotes, AreShortAndHitTheirVictim)
{
    for (const EmoteDefinition& emote : EmoteCatalog::shared().all()) {
        const ToyPlan* plan = Toy::plan_of(emote.id);
        if (emote.category == EmoteDefinition::Category::VICTORY) {
            // A victory emote may do without a plan, but if it has one, its length is limited.
            EXPECT_TRUE(emote.is_drawn && (!plan || (plan->length > 1 && plan->length < 4.5))) << emote.id;
            continue;
        }
        ASSERT_TRUE(plan) << emote.id;
        EXPECT_TRUE(plan->impact > 0.3 && plan->impact < 0.81 && plan->length <= 1.3) << emote.id;
        Tree tree;
        auto& toy = tree.root().add<Toy>(*plan);
        // Shows the model just after its strike, without running the animation up to there.
        toy.pose(plan->impact + 0.02);
        const Bounds reach = toy.bounds();
        // Forward is negative z, so `from.z` is the foremost point. It must reach into the next
        // cell but not too far beyond.
        EXPECT_TRUE(reach.from.z < -0.17f && reach.from.z > -0.45f) << emote.id << " " << reach.from.z;
    }
}
