/*
 * Gets a picture from the player's device and emits its bytes. open() asks a plug-in of the system
 * if there is one, otherwise the game's own FileDialog; both ways lead to _read(), which loads the
 * file on a worker, or to _cancel() or _fail(). _open stays true from the request until the final
 * signal, also while the file is being read, and blocks a second request during that time.
 */
#include "game/community/faces/image_picker.h"
#include "engine/base/log.h"
#include "engine/platform/device.h"
#include "engine/platform/native_plugins.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "engine/ui/layer.h"
#include "game/community/faces/file_dialog.h"
#include "game/interface/navigation/nav_stack.h"
#include "game/shared/identity/profile_picture_codec.h"
#include <fstream>

static std::string _system()
{
    const auto* device = find_service<Device>();
    return device ? device->facts().system : "";
}

static NativePlugin* _plugin(std::string_view name)
{
    auto* plugins = find_service<NativePlugins>();
    return plugins ? plugins->find(name) : nullptr;
}

bool ImagePicker::is_available() const
{
    // Just iOS is checked here; on other systems, open() deals with a missing plug-in.
    return _system() != "iOS" || _plugin(IOS_SINGLETON);
}

void ImagePicker::open()
{
    if (_open)
        return;
    const bool is_ios = _system() == "iOS";
    if (NativePlugin* plugin = _plugin(is_ios ? IOS_SINGLETON : FILE_DIALOG))
        _ask(*plugin);
    else
        _ask_player();
}

void ImagePicker::_ask(NativePlugin& plugin)
{
    // The flag keeps later requests from connecting again, which would handle each answer several
    // times.
    if (!std::exchange(_is_plugin_connected, true))
        plugin.answered.connect(this, [this](const std::string& answer, const std::vector<Json>& values) {
            // Name and values are captured as copies, since they are used after this handler has
            // returned.
            tree().defer(*this, [this, answer, values] { _handle_answer(answer, values); });
        });
    // Set before the call, as _handle_answer() ignores answers while no dialog is open.
    _open = true;
    if (_system() == "iOS")
        plugin.call("tpp_pick_image", {IOS_MAX_SIDE});
    else
        plugin.call("open_file", {title, FileDialog::pictures_folder().string(), FILTER});
}

static std::string _text_at(const std::vector<Json>& values, std::size_t place)
{
    return place < values.size() && values[place].is_string() ? values[place].get<std::string>() : "";
}

void ImagePicker::_handle_answer(const std::string& answer, const std::vector<Json>& values)
{
    // For "tpp_error", the first value is a part of the error and not a path.
    const std::string path = _text_at(values, 0);
    if (!_open)
        return;
    if (answer == "unavailable") { // the system has no such dialog after all
        _open = false;
        _ask_player();
    } else if (answer == "tpp_error") {
        log_warning("ImagePicker: erreur du plugin iOS ({} : {})", path, _text_at(values, 1));
        _fail("plugin_error");
    } else if (answer == "tpp_cancelled" || path.empty())
        _cancel();
    else
        _read(path, answer == "tpp_picked");
}

/// Opens the game's own dialog, which only exists on desktops.
void ImagePicker::_ask_player()
{
    if (_system() == "iOS" || _system() == "Android")
        return _fail("picker_unavailable");
    // The dialog is created on first use and then kept, so its signals are connected just once.
    if (!_fallback_dialog) {
        _fallback_dialog = &add<Layer>(NavStack::LAYER).add<FileDialog>();
        _fallback_dialog->chosen.connect(this, [this](const std::string& path) { _read(path, false); });
        _fallback_dialog->cancelled.connect(this, &ImagePicker::_cancel);
    }
    _open = true;
    _fallback_dialog->set_header(title);
    _fallback_dialog->open(FileDialog::pictures_folder());
}

void ImagePicker::_cancel()
{
    _open = false;
    cancelled.emit();
}

void ImagePicker::_fail(const std::string& code)
{
    _open = false;
    failed.emit(code);
}

// ---------------------------------------------------------------------------------------------------------------------

namespace {

struct PickedFile {
    std::string content, fault;
    int error = 0;
};

}

/// Never reads more than the limit, even if the file claims to be shorter.
static PickedFile _read_file(const std::string& path)
{
    constexpr std::size_t MOST = ProfilePictureCodec::MAX_INPUT_BYTES, CHUNK = 256 * 1024;
    std::error_code unknown;
    // A file whose size can't be determined isn't refused here; the loop below counts its bytes.
    if (const auto size = std::filesystem::file_size(path, unknown); !unknown && size > MOST)
        return {.fault = "file_too_large"};
    std::ifstream file(path, std::ios::binary);
    if (!file)
        return {.fault = "read_failed", .error = errno};
    PickedFile picked;
    std::string chunk(CHUNK, '\0');
    // read() fails on the last, partial chunk, but gcount() still tells how much arrived: 600 KiB
    // come as 256, 256 and 88. The loop goes at most one chunk beyond the limit, which is enough
    // to detect a file that is too large.
    while (picked.content.size() <= MOST && (file.read(chunk.data(), CHUNK) || file.gcount() > 0))
        picked.content.append(chunk, 0, std::size_t(file.gcount()));
    if (picked.content.size() > MOST)
        return {.fault = "file_too_large"};
    picked.fault = picked.content.empty() ? "read_failed" : "";
    return picked;
}

Task<> ImagePicker::_read(std::string path, bool is_temporary)
{
    PickedFile file = co_await service<Worker>().finish([path, is_temporary] {
        PickedFile read = _read_file(path);
        std::error_code ignored;
        // The temporary file is deleted even if reading it failed.
        if (is_temporary)
            std::filesystem::remove(path, ignored);
        return read;
    });
    // Empty and oversized files have a fault but the error 0, so they aren't logged.
    if (file.error != 0)
        log_warning("ImagePicker: lecture impossible ({}, erreur {})", path, file.error);
    if (!file.fault.empty())
        co_return _fail(file.fault);
    // Reset before the signal, so that a handler can open the picker again at once.
    _open = false;
    picked.emit(std::move(file.content), std::filesystem::path(path).filename().string());
}
