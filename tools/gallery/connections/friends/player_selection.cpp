/*
 * Registers a screen with a scrolling list of six made-up friends under a title bar. The
 * constructor builds everything once. After that the list reports each change of its selection,
 * and the label above it is rewritten with the new count.
 */
#include "engine/base/translation.h"
#include "engine/scene/scenes.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/connections/friends/player_selection_list.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/widgets/kit/narrow.h"
#include "tools/gallery/connections/friends/open.h"

namespace {

class PlayerSelectionSample : public Control {
public:
    PlayerSelectionSample();
};

}

PlayerSelectionSample::PlayerSelectionSample()
{
    static constexpr int MOST = 3;
    place(anchors::FULL);
    add<Panel>("Surface0").place(anchors::FULL);
    auto& scroll = add<ScrollView>();
    scroll.place(anchors::FULL);
    auto& frame = scroll.add<Margin>();
    auto& column = frame.add<Narrow>(560.f).add<Column>(12);
    auto& count = column.add<Label>("", "BodyM");
    auto& list = column.add<PlayerSelectionList>();
    // Connected before setup() and set_selected(), so that a change which these report reaches the
    // label too. With two friends ticked out of three, the format gives "2 sur 3".
    list.selection_changed.connect(this, [&count](int chosen) { count.set_text(tr("%d sur %d", chosen, MOST)); });
    // The rows cover the special cases: a friend with a note about being in a match, and one whose
    // name is empty.
    list.setup(
        {{"zoe", "Zoé", PresenceManager::ONLINE}, {"max", "Maximilien de la Tour", PresenceManager::AWAY},
            {"ines", "Inès", PresenceManager::IN_GAME, "Déjà en partie"}, {"tom", "Tom", PresenceManager::OFFLINE},
            {"naim", "Naïm", PresenceManager::ONLINE}, {"3f9c", "", PresenceManager::OFFLINE}},
        MOST);
    list.set_selected({"zoe", "tom"});
    auto& bar = add<TopBar>("Inviter des amis");
    ScreenFrame::apply(&frame, &bar);
}

void add_player_selection_sample()
{
    scenes::add<PlayerSelectionSample>("scenes/test/player_selection");
}
