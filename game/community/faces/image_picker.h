#pragma once
#include "engine/base/json.h"
#include "engine/base/task.h"
#include "engine/scene/node.h"

class FileDialog;
class NativePlugin;

/// Lets the player choose a picture on their device, with the system's own dialog if there is one, and returns the
/// file. Each choice ends with one of the signals.
class ImagePicker : public Node {
public:
    /// The names of the plug-ins for the photo picker of phones and for the system's file dialog.
    static constexpr char IOS_SINGLETON[] = "TamoPhotoPicker", FILE_DIALOG[] = "FileDialog";
    static constexpr int IOS_MAX_SIDE = 2048;
    static constexpr char FILTER[] = "*.png,*.jpg,*.jpeg,*.webp;Images;image/png,image/jpeg,image/webp";

    /// The title of the dialog.
    std::string title = "Choisir une photo de profil";

    bool is_available() const;
    bool is_open() const { return _open; }
    /// Does nothing if a dialog is already open.
    void open();

    Signal<std::string, std::string> picked; ///< the file's content and its bare name
    Signal<> cancelled;
    Signal<std::string> failed; ///< "picker_unavailable", "plugin_error", "read_failed" or "file_too_large"

private:
    void _ask(NativePlugin& plugin);
    void _handle_answer(const std::string& answer, const std::vector<Json>& values);
    void _ask_player();
    void _cancel();
    void _fail(const std::string& code);
    Task<> _read(std::string path, bool is_temporary);

    bool _open = false, _is_plugin_connected = false;
    FileDialog* _fallback_dialog = nullptr;
};
