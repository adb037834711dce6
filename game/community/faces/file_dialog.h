#pragma once
#include "game/interface/widgets/dialogs/modal_base.h"
#include <filesystem>

class Column;
class LongList;

/// Shows the pictures of the device by their names, for systems that have no dialog of their own.
class FileDialog : public ModalBase {
public:
    FileDialog();
    void open(const std::filesystem::path& folder);
    /// Where this device keeps its player's photos, else his files.
    static std::filesystem::path pictures_folder();
    /// Nothing where the system names no such place.
    static std::filesystem::path photos_folder();

    Signal<std::string> chosen; ///< its path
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
