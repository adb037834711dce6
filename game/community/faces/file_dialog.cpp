/*
 * Shows a folder's subfolders and pictures as a list and lets the player walk through them until
 * they choose a file. open() and a press on a folder both go through _show(), which rebuilds
 * _entries and resets the list, whose rows come from _make_row(). A press on a picture stores its
 * path in _chosen and closes the dialog; _dismiss() then decides by _chosen which signal to emit.
 */
#include "game/community/faces/file_dialog.h"
#include "engine/base/text.h"
#include "engine/base/translation.h"
#include "engine/ui/containers.h"
#include "engine/ui/widgets/label.h"
#include "engine/ui/widgets/long_list.h"
#include "game/interface/widgets/kit/list_row.h"
#include "game/interface/widgets/kit/part.h"
#include "game/interface/widgets/kit/tray.h"
#include <fstream>

namespace fs = std::filesystem;

FileDialog::FileDialog()
    : _content(static_cast<Column&>(lay_out(560))),
      _place(add_part<Label>(_content, "FolderLabel", "", "BodyS")),
      _list(_content.add<Tray>().add<LongList>([this](int index) { return _make_row(index); }, 0.f)),
      _nothing(_content.add<Label>("Aucune image dans ce dossier.", "BodyM"))
{
    _place.set_translated(false);
    _place.set_cut(true);
    _nothing.set_wrap(true);
    set_actions("", "Annuler");
    primary_button()->hide();
}

static fs::path _home()
{
    const char* home = std::getenv(std::getenv("HOME") ? "HOME" : "USERPROFILE");
    return home ? home : "";
}

/// The folder's name depends on the system's language, so it is read from the system's settings.
fs::path FileDialog::photos_folder()
{
    const fs::path home = _home();
    std::vector<fs::path> places;
    std::ifstream names(home / ".config/user-dirs.dirs");
    // A line such as XDG_PICTURES_DIR="$HOME/Images" becomes "/home/me/Images" if the home folder
    // is "/home/me".
    constexpr std::string_view KEY = "XDG_PICTURES_DIR=\"";
    for (std::string line; std::getline(names, line);)
        if (line.starts_with(KEY))
            places.emplace_back(
                replaced(line.substr(KEY.size(), line.rfind('"') - KEY.size()), "$HOME", home.string()));
    places.push_back(home / "Pictures");
    std::error_code missing;
    // Relative paths are skipped: without a home folder, the last place is just "Pictures", which
    // would depend on the working directory.
    const auto found = std::ranges::find_if(
        places, [&](const fs::path& place) { return place.is_absolute() && fs::is_directory(place, missing); });
    return found == places.end() ? fs::path() : *found;
}

fs::path FileDialog::pictures_folder()
{
    const fs::path photos = photos_folder();
    return photos.empty() ? _home() : photos;
}

void FileDialog::open(const fs::path& folder)
{
    _chosen.clear();
    _show(folder.empty() ? fs::path("/") : folder);
    show();
}

void FileDialog::_show(const fs::path& folder)
{
    constexpr std::string_view KINDS[] = {".png", ".jpg", ".jpeg", ".webp"};
    _entries.clear();
    std::error_code error;
    // If the folder can't be read, the loop ends and the list keeps what was found until then.
    for (fs::directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error), end;
        !error && entry != end; entry.increment(error)) {
        const std::string name = readable(entry->path().filename().string());
        std::error_code ignored;
        const bool is_folder = entry->is_directory(ignored);
        const bool is_picture = !is_folder && entry->is_regular_file(ignored)
            && std::ranges::find(KINDS, lower(entry->path().extension().string())) != std::end(KINDS);
        if (!name.starts_with('.') && (is_folder || is_picture))
            _entries.push_back({entry->path(), name, is_folder});
    }
    // False sorts before true, so folders come first; within each group, the folded names decide.
    std::ranges::sort(_entries, {}, [](const Entry& entry) { return std::pair(!entry.is_folder, folded(entry.name)); });
    // Decided before the row for the parent folder is added, so the message also appears when that
    // row is the only one.
    _nothing.set_visible(_entries.empty());
    // The root's parent path is the root itself, so it gets no such row. The empty name marks the
    // row for _make_row().
    if (folder.has_parent_path() && folder != folder.root_path())
        _entries.insert(_entries.begin(), {folder.parent_path(), "", true});
    _place.set_text(readable(folder.string()));
    _list.reset(int(_entries.size()));
    _list.jump({});
    _clamp_panel();
}

std::unique_ptr<Control> FileDialog::_make_row(int index)
{
    const Entry& entry = _entries[std::size_t(index)];
    auto row = std::make_unique<ListRow>(entry.name.empty() ? tr("Dossier au-dessus") : entry.name);
    row->set_icon_name(entry.name.empty() ? "back" : entry.is_folder ? "folder" : "image");
    row->set_translated(false);
    // The row keeps its own copy of the entry, because _show() clears _entries before it has
    // finished with the chosen path.
    row->pressed.connect(this, [this, entry] { _choose(entry); });
    return row;
}

void FileDialog::_choose(const Entry& entry)
{
    if (entry.is_folder)
        return _show(entry.path);
    _chosen = entry.path.string();
    dismiss();
}

void FileDialog::_dismiss()
{
    hide();
    // Emptying _chosen here makes the next closing without a choice count as cancelled.
    if (const std::string path = std::exchange(_chosen, ""); path.empty())
        cancelled.emit();
    else
        chosen.emit(path);
}
