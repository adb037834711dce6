/*
 * Lists the saved matches, or shows a message if there are none. _refresh() reads the saves and
 * tells the list their number; the list then calls _make_row() for an index into _saves. Tapping a
 * row queues its save and switches to the match scene, while its overflow button offers to delete
 * it.
 */
#include "game/table/pause/load_game_screen.h"
#include "engine/base/translation.h"
#include "engine/scene/tree.h"
#include "engine/ui/widgets/long_list.h"
#include "engine/ui/widgets/panel.h"
#include "engine/ui/widgets/popup_menu.h"
#include "engine/ui/widgets/scroll_view.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/interface/navigation/top_bar.h"
#include "game/interface/theme/icons/icon_catalog.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/narrow.h"
#include "game/interface/widgets/kit/tray.h"
#include "game/interface/widgets/motion/button_juice.h"
#include "game/interface/widgets/motion/motion.h"

LoadGameScreen::LoadGameScreen()
    : _scroll((add<Panel>("Surface0").place(anchors::FULL), add_part<ScrollView>(*this, "SavesScroll"))),
      _list(add_part<LongList>(
          add_part<Margin>(_scroll, "Content").add<Narrow>(880.f).add<Tray>(), "SavesList",
          [this](int index) { return _make_row(index); }, 0.f)),
      _empty(add_part<EmptyState>(
          *this, "Empty", "Aucune sauvegarde", "Les parties sauvegardées apparaîtront ici.", "save"))
{
    place(anchors::FULL);
    _scroll.place(anchors::FULL);
    _empty.place(anchors::FULL);
    auto& bar = add_part<TopBar>(*this, "TopBar", "Parties sauvegardées");
    ScreenFrame::apply(find<Margin>("Content"), &bar);
    ButtonJuice::attach(*this);
}

void LoadGameScreen::_refresh()
{
    // Rows refer to _saves by index, so the list has to be reset whenever the saves are read
    // again.
    _saves = service<SaveManager>().list_saves();
    _scroll.set_visible(!_saves.empty());
    _empty.set_visible(_saves.empty());
    _list.reset(int(_saves.size()));
}

/// Formats a time such as "2026-12-26T06:24:22". Any other text is returned unchanged.
static std::string _moment(const std::string& timestamp)
{
    int year = 0, month = 0, day = 0, hour = 0, minute = 0;
    // Needs all five numbers and ignores the seconds. The example above becomes "26/12/2026
    // 06:24".
    if (std::sscanf(timestamp.c_str(), "%4d-%2d-%2dT%2d:%2d", &year, &month, &day, &hour, &minute) != 5)
        return timestamp;
    return fmt::format("{:02}/{:02}/{} {:02}:{:02}", day, month, year, hour, minute);
}

std::unique_ptr<ListRow> LoadGameScreen::_make_row(int index)
{
    const SaveManager::Entry& save = _saves[std::size_t(index)];
    const std::string format = tr(save.win_mode == GameSetup::FULL_RANKING ? "Classement" : "Premier gagnant");
    const std::string players = tr("%d joueurs", save.player_count);
    auto row = std::make_unique<ListRow>("", fmt::format("{} · {} · {}", _moment(save.timestamp), format, players));
    row->set_player(save.name);
    row->set_icon_name("save");
    row->set_show_overflow(true);
    // Captures the plain pointer, as the unique_ptr of the same name is handed to the caller. The
    // index is not captured but asked from the list when the row is pressed.
    row->pressed.connect(this, [this, row = row.get()] { _load(*row); });
    row->overflow_pressed.connect(this, [this, row = row.get()] { _offer_more(*row); });
    return row;
}

/// The match scene then loads the match.
void LoadGameScreen::_load(ListRow& row)
{
    // If the save can't be queued, the player stays here and the row shakes.
    if (service<SaveManager>().queue_load(_saves[std::size_t(_list.row_of(row))].filename))
        service<NavStack>().reset(std::string(NavStack::MATCH_SCENE));
    else
        Motion::error_shake(row);
}

void LoadGameScreen::_offer_more(ListRow& row)
{
    // Copied, so that the menu deletes the save it was opened for, whatever happens to the row or
    // _saves until then.
    const std::string filename = _saves[std::size_t(_list.row_of(row))].filename;
    auto& button = *row.find<Button>("OverflowButton");
    PopupMenu::open(button, {{}, button.size()}, {{.text = "Supprimer", .icon = IconCatalog::get_icon("trash")}})
        .chosen.connect(this, [this, filename] {
            // Taken before the refresh resets the list, and restored afterwards, so the player
            // keeps the place in the list.
            const LongList::Spot spot = _list.spot();
            service<SaveManager>().delete_save(filename);
            _refresh();
            _list.jump(spot);
        });
}
