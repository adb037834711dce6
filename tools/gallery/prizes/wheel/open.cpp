/*
 * Registers scenes that open the wheel of fortune with a chosen number of spins, some with a prize
 * still to be shown. Each row of a table becomes a scene, whose node at the root replays that past
 * at the gallery's own back end: it resets the wheel, gives spins, uses some up, and then
 * navigates to the real screen.
 */
#include "tools/gallery/prizes/wheel/open.h"
#include "engine/scene/scenes.h"
#include "engine/scene/tree.h"
#include "game/connections/online/session/inside_network.h"
#include "game/connections/online/session/network_manager.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/prizes/wheel/fortune_wheel_screen.h"
#include "server/wheel/fortune_wheel.h"

namespace {

struct Fortune {
    const char* name;
    int spins; ///< spins that are left
    int used = 0; ///< spins that won nothing rare
    const char* won = ""; ///< the rarity of a prize that the player hasn't seen yet
};

constexpr Fortune FORTUNES[] = {
    {"wheel", 3, 13},
    {"wheel_rare", 3, 0, "RARE"},
    {"wheel_epic", 3, 0, "EPIC"},
    {"wheel_jackpot", 0, 0, "JACKPOT"},
    {"wheel_empty", 0, 3},
};

/// Gives the player those spins and results at the back end, then opens the wheel.
class Fortunate final : public Node {
public:
    explicit Fortunate(const Fortune& fortune) : _fortune(fortune) { }

private:
    void ready() override { _enter(); }
    Task<> _enter()
    {
        auto* inside = find_service<InsideNetwork>();
        if (!inside)
            co_return;
        // Comes first, since the user id below is needed for every call to the wheel.
        co_await service<NetworkManager>().ensure_online_ready_async();
        const std::string player = service<NetworkManager>().get_user_id();
        auto& wheel = inside->back_end().part<FortuneWheel>();
        wheel.reset(player);
        // For "wheel" that is 13 + 3 + 1 = 17. With the day's two free spins there are 19; the
        // loop uses 15, and one more goes below, which leaves 3.
        wheel.give_spins(player, FortuneWheel::EVENT, _fortune.used + _fortune.spins + 1);
        const auto spin = [&](int number, const char* brings) {
            return text_in(wheel.spin(player, std::to_string(number), brings).result, "transactionId");
        };
        for (int i = 0; i < _fortune.used + 2; i++) // includes the day's free spins
            wheel.claim(player, spin(i, "COMMON"));
        // This prize isn't claimed, which is what leaves it for the screen to show. The spin costs
        // the spare one; without a prize, the spare spin is taken back instead.
        if (*_fortune.won)
            spin(-1, _fortune.won);
        else
            wheel.give_spins(player, FortuneWheel::EVENT, -1);
        service<NavStack>().reset(std::string(FortuneWheelScreen::SCENE));
    }

    const Fortune& _fortune;
};

}

void open_gallery_wheel(Tree& tree)
{
    // The functions keep references into FORTUNES, which lives as long as the program.
    for (const Fortune& fortune : FORTUNES)
        scenes::add(fmt::format("scenes/test/{}", fortune.name), [&tree, &fortune] {
            tree.root().add<Fortunate>(fortune);
            return std::make_unique<Control>();
        });
}
