#pragma once
#include "engine/base/flow.h"
#include "engine/scene/node.h"
#include "engine/scene/timer.h"
#include "game/community/faces/picture_cache.h"
#include "game/connections/online/calls/records.h"
#include "game/interface/widgets/kit/profile_pictures.h"
#include <set>
#include <unordered_map>

/// The profile pictures of all players whom the game has met. Each uploaded picture has a reference (`ref`), by which a
/// new picture is recognised.
///
/// `texture_for` returns the picture that is available now. `picture_changed` is emitted when there is another one.
/// Which picture is the current one is learnt from all data that passes through the game. It is only looked up if it
/// isn't known or was learnt long ago; lookups for players who appear together are combined. The player's own picture
/// is that of their account.
class ProfilePictureManager : public Node, public ProfilePictures {
public:
    static constexpr std::size_t MEMORY_MAX_TEXTURES = 96;
    static constexpr int REF_TTL_MS = 600'000, RETRY_BACKOFF_MS = 30'000;
    static constexpr double FLUSH_DELAY_SEC = 0.05, SAVE_REFS_DELAY_SEC = 2;

    std::shared_ptr<Texture> texture_for(const std::string& user_id, Detail detail = THUMB) override;
    /// Starts loading a picture that will be shown soon.
    void request(const std::string& user_id, Detail detail = THUMB) { texture_for(user_id, detail); }
    /// Returns "" if none is known.
    std::string ref_for(const std::string& user_id) const;
    bool has_picture(const std::string& user_id) const { return !ref_for(user_id).empty(); }

    void learn_ref(const std::string& user_id, const std::string& raw_ref) override;
    template <class Records> void learn_entries(const Records& players)
    {
        for (const auto& player : players)
            learn_ref(player.id, player.avatar_url);
    }
    void learn_from_match_start();
    void learn_from_lobby_state();

    // The player's own
    bool has_my_picture() const;
    /// Returns "" if the player can change their picture, otherwise "account_required" or "not_authenticated".
    std::string edit_block_reason() const;
    bool is_busy() const { return _busy; }
    /// Both are WebP files, from `ProfilePictureCodec::build_upload` or the `AvatarCatalog`.
    Task<CallResult> upload_my_picture_async(std::string full, std::string thumb);
    Task<CallResult> remove_my_picture_async();
    Signal<> my_picture_changed;
    Signal<bool> busy_changed;

    struct Stats {
        int ref_lookups = 0, blob_downloads = 0, disk_hits = 0, memory_hits = 0;
    } stats;
    /// If false, pictures are only kept in memory.
    bool disk_cache_enabled = true;

private:
    struct KnownRef {
        std::string ref; ///< "" if the player has no picture
        std::int64_t at_ms = 0; ///< when it was last confirmed; 0 if it has to be confirmed again
    };
    struct Picture {
        std::string user_id;
        Detail detail = THUMB;
        auto operator<=>(const Picture&) const = default;
    };
    static std::string _name_of(const Picture& picture); ///< "player|thumb"
    struct Cached {
        std::string ref;
        std::shared_ptr<Texture> texture;
        std::int64_t used = 0;
    };

    void ready() override;
    std::int64_t _now() const;
    void _change_player();
    static void _work(std::function<void()> work);

    // Available pictures
    std::shared_ptr<Texture> _find(const Picture& picture, const std::string& ref);
    bool _is_on_disk(const Picture& picture, const std::string& ref) const;
    bool _has(const Picture& picture, const std::string& ref) const;
    Task<> _load(Picture picture, std::string ref);
    Task<> _store(Picture picture, std::string ref, std::string file);
    void _show(const Picture& picture, const std::string& ref, std::shared_ptr<Texture> texture);
    void _switch_to(const std::string& user_id, const std::string& ref);

    // Requests to the back end
    bool _is_backing_off(const std::string& key) const;
    void _back_off(const std::string& key);
    bool _is_due(const std::string& user_id) const;
    void _request(const Picture& picture);
    void _request_wanted(const std::string& user_id);
    void _flush_soon();
    Task<> _flush();
    Task<> _look_up_refs();
    Task<> _download();

    void _save_refs();
    void _refresh_all();
    void _learn_friends();

    // The player's own
    Task<CallResult> _change_my_picture(std::function<Task<ProfilePictureChange>()> change);
    void _announce_my_picture();
    void _sync_my_picture();

    std::unordered_map<std::string, KnownRef> _refs; ///< never the player's own
    std::map<Picture, Cached> _textures;
    std::int64_t _use_counter = 0;
    // For the next request
    std::set<std::string> _want_refs;
    std::set<Picture> _want_blobs;
    std::set<Picture> _in_flight; ///< being loaded from the disk or the back end
    std::set<Picture> _wanted_variants; ///< all that have ever been requested
    std::unordered_map<std::string, std::int64_t> _failed_until; ///< by player, or "player|thumb"
    Timer _next_flush, _next_save;
    bool _flushing = false, _busy = false;
    std::string _last_my_ref;
    Generation _player;
    PictureCache _disk;
};
