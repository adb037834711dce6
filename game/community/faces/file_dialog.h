#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"
#include <filesystem>

class Column;
class LongList;

/// Lists the pictures on the device by name, for systems without a file dialog of their own.
class FileDialog : public ModalBase {
public:
    FileDialog();
    void open(const std::filesystem::path& folder);
    /// Returns the folder with the player's photos or, if there is none, their home folder.
    static std::filesystem::path pictures_folder();
    /// Returns an empty path if the system has no such folder.
    static std::filesystem::path photos_folder();

    Signal<std::string> chosen; ///< the file's path
    Signal<> cancelled;

protected:
    void _dismiss() override;

private:
    struct Entry {
        std::filesystem::path path;
        std::string name;
        bool is_folder = false;
    };
    void _show(const std::filesystem::path& folder);
    std::unique_ptr<Control> _make_row(int index);
    void _choose(const Entry& entry);

    std::vector<Entry> _entries;
    std::string _chosen;
    Column& _content;
    Label& _place;
    LongList& _list;
    Label& _nothing;
};
