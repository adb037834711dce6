#pragma once
#include "engine/base/json.h"
#include "engine/base/task.h"
#include "engine/scene/node.h"

class FileDialog;
class NativePlugin;

/// Lets the player choose a picture of his device, in whatever way the device has for it, and hands over the file.
/// Each choice ends with one of the signals.
class ImagePicker : public Node {
public:
    /// What phones choose photos with, and the system's own file dialog, by the names of their plug-ins.
    static constexpr char IOS_SINGLETON[] = "TamoPhotoPicker", FILE_DIALOG[] = "FileDialog";
    static constexpr int IOS_MAX_SIDE = 2048;
    static constexpr char FILTER[] = "*.png,*.jpg,*.jpeg,*.webp;Images;image/png,image/jpeg,image/webp";

    /// What the player reads above his pictures.
    std::string title = "Choisir une photo de profil";

    bool is_available() const;
    bool is_open() const { return _open; }
    /// Nothing while a choice is under way.
    void open();

    Signal<std::string, std::string> picked; ///< the file's content and its bare name
    Signal<> cancelled;
    Signal<std::string> failed; ///< "picker_unavailable", "plugin_error", "read_failed" or "file_too_large"

private:
    void _ask(NativePlugin& plugin);
    void _hear(const std::string& answer, const std::vector<Json>& values);
    void _ask_player();
    void _cancel();
    void _fail(const std::string& code);
    Task<> _read(std::string path, bool is_temporary);

    bool _open = false, _hears_plugin = false;
    FileDialog* _fallback_dialog = nullptr;
};
