/*
 * Supplies profile pictures as textures from memory, disk or back end. texture_for() returns what
 * it has and notes what is missing; a short timer then runs _flush(), which looks up references
 * and afterwards downloads files. Results pass through _load() or _store() to _show(), which keeps
 * the texture and announces it with `picture_changed`. A reference identifies one version of a
 * picture, and textures count only while theirs matches ref_for(). Coroutines that wait for files
 * or answers check `_player` afterwards, so that nothing from a previous player gets in.
 */
#include "game/community/faces/profile_picture_manager.h"
#include "engine/gpu/texture.h"
#include "engine/scene/tree.h"
#include "engine/scene/worker.h"
#include "game/connections/friends/social_manager.h"
#include "game/connections/online/session/network_manager.h"
#include "game/ludo/match/game_events.h"
#include "game/shared/identity/profile_picture_codec.h"

using Codec = ProfilePictureCodec;

static NetworkManager& _network()
{
    return service<NetworkManager>();
}

/// The names of the two sizes in the back end and in the disk cache; indexed by Detail.
static constexpr const char* VARIANT_KEYS[] = {"thumb", "full"};

// Key of a failed picture in _failed_until, such as "u1|full". Failed reference lookups use the
// bare user ID there, so the two delay each other in no way.
std::string ProfilePictureManager::_name_of(const Picture& picture)
{
    return picture.user_id + "|" + VARIANT_KEYS[picture.detail];
}

void ProfilePictureManager::ready()
{
    // Saved references are entered directly, because learn_ref() would mark them as just confirmed
    // and schedule another save.
    for (const auto& [user_id, ref] : disk_cache_enabled ? _disk.read_refs() : PictureCache::Refs())
        _refs[user_id].ref = ref;
    tree().defer(*this, [this] {
        if (disk_cache_enabled)
            _work(_disk.prune());
    });
    _next_flush.timeout.connect(this, [this] { _flush(); });
    _next_save.timeout.connect(this, &ProfilePictureManager::_save_refs);

    NetworkManager& network = _network();
    // Remembered from the start, so that _sync_my_picture() reports just later changes.
    _last_my_ref = network.get_account_avatar_url();
    network.account_refreshed.connect(this, &ProfilePictureManager::_sync_my_picture);
    network.player_changed.connect(this, &ProfilePictureManager::_change_player);
    network.socket_connected.connect(this, &ProfilePictureManager::_refresh_all);
    service<SocialManager>().friends_updated.connect(this, &ProfilePictureManager::_learn_friends);
    auto& events = service<GameEvents>();
    events.net_match_started.connect(this, &ProfilePictureManager::learn_from_match_start);
    events.net_lobby_state.connect(this, &ProfilePictureManager::learn_from_lobby_state);
    events.net_profile_updated.connect(
        this, [this](const std::string& user_id, int, const std::string& ref) { learn_ref(user_id, ref); });
}

std::int64_t ProfilePictureManager::_now() const
{
    return tree().clock().milliseconds();
}

/// Removes everything that belongs to the previous player, from memory and from the disk.
void ProfilePictureManager::_change_player()
{
    const std::string me = _network().get_user_id();
    // The owner recorded on the disk tells whether the player really changed, even since the last
    // start. For the same player, everything is kept.
    if (!_disk.owner().empty() && _disk.owner() != me) {
        // Coroutines still waiting will now stop without cleaning up after themselves, which is
        // why _in_flight must be emptied here as well.
        _player.end_all();
        _refs.clear();
        _textures.clear();
        _want_refs.clear();
        _want_blobs.clear();
        _in_flight.clear();
        _wanted_variants.clear();
        _failed_until.clear();
        _next_save.stop();
    }
    if (disk_cache_enabled)
        _disk.give_to(me);
    // Comes last, as it can request the new player's picture, which the clearing above would
    // discard.
    _sync_my_picture();
}

/// Runs disk access on another thread.
void ProfilePictureManager::_work(std::function<void()> work)
{
    service<Worker>().finish(std::move(work));
}

// ---------------------------------------------------------------------------------------------------------------------
// Available pictures

std::string ProfilePictureManager::ref_for(const std::string& user_id) const
{
    if (user_id.empty())
        return "";
    // The player's own reference comes from their account; _refs has no part in it.
    if (user_id == _network().get_user_id())
        return _network().get_account_avatar_url();
    const auto found = _refs.find(user_id);
    return found == _refs.end() ? "" : found->second.ref;
}

std::shared_ptr<Texture> ProfilePictureManager::texture_for(const std::string& user_id, Detail detail)
{
    if (user_id.empty())
        return nullptr;
    const Picture picture{user_id, detail};
    // Remembers which sizes are shown, so that _request_wanted() can fetch them again when the
    // reference changes.
    _wanted_variants.insert(picture);
    // A due lookup doesn't hold up the known picture, which is still returned below.
    if (_is_due(user_id)) {
        _want_refs.insert(user_id);
        _flush_soon();
    }
    const std::string ref = ref_for(user_id);
    if (ref.empty())
        return nullptr;
    if (auto texture = _find(picture, ref))
        return texture;
    // Has no effect while _load() is reading the picture from the disk, since it is then marked as
    // in flight.
    _request(picture);
    // Until the large picture arrives, the small one takes its place if it is available.
    return detail == FULL ? _find({user_id, THUMB}, ref) : nullptr;
}

/// If the picture is only on the disk, another thread loads it, and `picture_changed` is emitted afterwards.
std::shared_ptr<Texture> ProfilePictureManager::_find(const Picture& picture, const std::string& ref)
{
    const auto in_memory = [&]() -> std::shared_ptr<Texture> {
        const auto found = _textures.find(picture);
        if (found == _textures.end() || found->second.ref != ref)
            return nullptr;
        found->second.used = ++_use_counter;
        stats.memory_hits++;
        return found->second.texture;
    };
    if (auto texture = in_memory())
        return texture;
    // Null can mean that the picture is missing or that it is still on its way; _request() tells
    // the two apart.
    if (!_is_on_disk(picture, ref) || _in_flight.contains(picture))
        return nullptr;
    _load(picture, ref);
    // If _load() has finished without waiting, the texture is already there.
    return in_memory();
}

bool ProfilePictureManager::_is_on_disk(const Picture& picture, const std::string& ref) const
{
    return disk_cache_enabled && _disk.has(PictureCache::name_of(picture.user_id, VARIANT_KEYS[picture.detail], ref));
}

bool ProfilePictureManager::_has(const Picture& picture, const std::string& ref) const
{
    const auto found = _textures.find(picture);
    // Unlike _find(), this neither starts loading nor counts as use of the texture.
    return (found != _textures.end() && found->second.ref == ref) || _is_on_disk(picture, ref);
}

/// Returns null if the file is invalid. Can be called from any thread.
static std::shared_ptr<Texture> _texture_of(const std::string& file, ProfilePictures::Detail detail)
{
    const Image image =
        Codec::decode_stored(file, detail == ProfilePictures::FULL ? Codec::FULL_SIDE : Codec::THUMB_SIDE);
    return image.is_empty() ? nullptr : std::make_shared<Texture>(image, TextureOptions{.has_mipmaps = true});
}

Task<> ProfilePictureManager::_load(Picture picture, std::string ref)
{
    // Taken before the wait, to recognize afterwards whether the player has changed.
    const auto player = _player.now();
    const std::string name = PictureCache::name_of(picture.user_id, VARIANT_KEYS[picture.detail], ref);
    _in_flight.insert(picture);
    const auto texture = co_await service<Worker>().run(
        [read = _disk.read(name), detail = picture.detail] { return _texture_of(read(), detail); });
    if (!player.is_current())
        co_return;
    // Must precede _request() below, which ignores pictures in flight.
    _in_flight.erase(picture);
    if (texture) {
        stats.disk_hits++;
        _show(picture, ref, texture);
    } else {
        // The name leaves the cache's list at once, so the damaged file is no longer found and the
        // picture is downloaded instead.
        _work(_disk.remove(name));
        _request(picture);
    }
}

/// Stores a picture that came from the back end, or is being uploaded.
Task<> ProfilePictureManager::_store(Picture picture, std::string ref, std::string file)
{
    const auto player = _player.now();
    // The worker gets a copy of the file, because the original is written to the disk afterwards.
    const auto texture =
        co_await service<Worker>().run([file, detail = picture.detail] { return _texture_of(file, detail); });
    if (!player.is_current())
        co_return;
    _in_flight.erase(picture);
    if (!texture) {
        // An unreadable file would probably come back the same, so the next attempt has to wait.
        _back_off(_name_of(picture));
        co_return;
    }
    const std::string name = PictureCache::name_of(picture.user_id, VARIANT_KEYS[picture.detail], ref);
    // The name is empty if the reference is invalid; PictureCache::write() must not get such a
    // name.
    if (disk_cache_enabled && !name.empty())
        _work(_disk.write(name, std::move(file)));
    _show(picture, ref, texture);
}

/// Ignores a picture that was replaced while it was being loaded.
void ProfilePictureManager::_show(const Picture& picture, const std::string& ref, std::shared_ptr<Texture> texture)
{
    // The reference can change during the wait. The old texture is dropped and the current version
    // requested, if it is still missing.
    if (ref != ref_for(picture.user_id))
        return _request_wanted(picture.user_id);
    _textures[picture] = {ref, std::move(texture), ++_use_counter};
    // Evicts the texture whose last use is longest ago. The new one has just received the highest
    // counter, and as each call adds at most one, removing one is enough.
    if (_textures.size() > MEMORY_MAX_TEXTURES)
        _textures.erase(std::ranges::min_element(_textures, {}, [](const auto& entry) { return entry.second.used; }));
    // Callers that request the picture at this moment get it as the return value.
    tree().defer_once(*this, picture.user_id, [this, user_id = picture.user_id] { picture_changed.emit(user_id); });
}

// ---------------------------------------------------------------------------------------------------------------------
// Requests to the back end

bool ProfilePictureManager::_is_backing_off(const std::string& key) const
{
    const auto failed = _failed_until.find(key);
    // Expired entries stay in the map, but no longer have an effect.
    return failed != _failed_until.end() && _now() < failed->second;
}

void ProfilePictureManager::_back_off(const std::string& key)
{
    _failed_until[key] = _now() + RETRY_BACKOFF_MS;
}

bool ProfilePictureManager::_is_due(const std::string& user_id) const
{
    if (user_id == _network().get_user_id() || _is_backing_off(user_id))
        return false;
    const auto found = _refs.find(user_id);
    // Due are players without an entry, those whose time was reset to 0, and those last confirmed
    // more than REF_TTL_MS ago.
    return found == _refs.end() || found->second.at_ms <= 0 || _now() - found->second.at_ms > REF_TTL_MS;
}

void ProfilePictureManager::_request(const Picture& picture)
{
    if (_in_flight.contains(picture) || _is_backing_off(_name_of(picture)))
        return;
    _want_blobs.insert(picture);
    _flush_soon();
}

void ProfilePictureManager::_request_wanted(const std::string& user_id)
{
    const std::string ref = ref_for(user_id);
    // Requests just sizes that were asked for before and are neither in memory nor on the disk
    // with the current reference.
    for (const Detail detail : {THUMB, FULL})
        if (const Picture picture{user_id, detail};
            !ref.empty() && _wanted_variants.contains(picture) && !_has(picture, ref))
            _request(picture);
}

/// Waits a moment, so that all requests made until then are sent together.
void ProfilePictureManager::_flush_soon()
{
    // A running timer isn't restarted, as a steady stream of requests would otherwise postpone the
    // flush again and again.
    if (!_next_flush.is_running())
        _next_flush.start(FLUSH_DELAY_SEC, false, Pace::REAL);
}

Task<> ProfilePictureManager::_flush()
{
    // What is wanted stays in the sets, so a later flush can still pick it up.
    if (_flushing || !_network().is_authenticated())
        co_return;
    Raised flushing(_flushing);
    // References come first: they decide which pictures _download() asks for, and a new one can
    // add pictures to _want_blobs.
    co_await _look_up_refs();
    co_await _download();
    flushing.lower();
    // A timer that ran out during the waits found _flushing set and did nothing, so requests made
    // in the meantime need a new one.
    if (!_want_refs.empty() || !_want_blobs.empty())
        _flush_soon();
}

Task<> ProfilePictureManager::_look_up_refs()
{
    std::vector<std::string> ids;
    // The set is emptied before the wait, so that players added during it are kept for the next
    // flush.
    for (const std::string& user_id : std::exchange(_want_refs, {}))
        if (!_is_backing_off(user_id))
            ids.push_back(user_id);
    if (ids.empty())
        co_return;
    stats.ref_lookups++;
    const auto player = _player.now();
    const ProfilePictureRefs answer = co_await _network().fetch_profile_picture_refs_async(ids);
    if (!player.is_current())
        co_return;
    for (const std::string& user_id : ids) {
        const auto found = answer.refs.find(user_id);
        // A failed lookup teaches nothing, so the previous reference stays. Just a successful
        // answer without this player sets it to empty.
        if (found != answer.refs.end())
            learn_ref(user_id, found->second);
        else if (answer.ok)
            learn_ref(user_id, ""); // there is no such player
        // Must follow learn_ref(), which clears the player's waiting time.
        if (found == answer.refs.end())
            _back_off(user_id);
        _request_wanted(user_id);
    }
}

Task<> ProfilePictureManager::_download()
{
    std::map<Picture, std::string> requested;
    std::vector<BackendTransport::PictureRequest> requests;
    for (const Picture& picture : std::exchange(_want_blobs, {})) {
        const std::string ref = ref_for(picture.user_id);
        // The insertion is checked last, so that skipped pictures aren't marked as in flight.
        if (ref.empty() || _has(picture, ref) || !_in_flight.insert(picture).second)
            continue;
        requested[picture] = ref;
        requests.push_back({picture.user_id, VARIANT_KEYS[picture.detail]});
    }
    if (requests.empty())
        co_return;
    // Counts pictures, not calls: one call can fetch many.
    stats.blob_downloads += int(requests.size());
    const auto player = _player.now();
    ReadPictures answer = co_await _network().read_profile_pictures_async(requests);
    if (!player.is_current())
        co_return;
    for (ProfilePicture& received : answer.objects) {
        const Picture picture{received.user_id, received.variant == VARIANT_KEYS[FULL] ? FULL : THUMB};
        const auto request = requested.find(picture);
        // Such pictures are left in `requested`, if they were in it, and count as failed below.
        if (request == requested.end() || received.ref.empty())
            continue;
        // The back end can already have a newer version than the one requested. Once its reference
        // is learned, the file is stored like an expected one.
        if (Codec::is_newer_ref(received.ref, ref_for(picture.user_id)))
            learn_ref(picture.user_id, received.ref);
        // The received version differs, but the known reference hasn't changed, so the file
        // doesn't belong to it. If A was requested, A is stored, and so is a newer B after
        // learn_ref(); an older one ends here.
        if (request->second == ref_for(picture.user_id) && request->second != received.ref) {
            if (picture.user_id == _network().get_user_id()) // the player has chosen this one on another device
                _network().fetch_account_async();
            continue;
        }
        // What remains in `requested` after the loop is what brought no usable file.
        requested.erase(request);
        // Isn't awaited, so several pictures can be decoded at the same time. _store() removes the
        // mark in _in_flight when it is done.
        _store(picture, received.ref, std::move(received.bytes));
    }
    for (const auto& [picture, ref] : requested) {
        _in_flight.erase(picture);
        _back_off(_name_of(picture));
        // The back end answered, but without this version, so the reference is probably outdated
        // and is made due for another lookup. After a failed call, it keeps its time.
        if (const auto found = _refs.find(picture.user_id); answer.ok && found != _refs.end())
            found->second.at_ms = 0;
    }
}

// ---------------------------------------------------------------------------------------------------------------------
// Learning references

void ProfilePictureManager::learn_ref(const std::string& user_id, const std::string& raw_ref)
{
    // The player's own reference is left to _sync_my_picture().
    if (user_id.empty() || user_id == _network().get_user_id())
        return;
    const std::string ref = Codec::sanitize_ref(raw_ref);
    KnownRef& entry = _refs[user_id];
    // The time is renewed even if the reference is the same or outdated, which delays the next
    // lookup.
    entry.at_ms = _now();
    // Messages can arrive late or out of order; an older reference must not replace a newer one.
    if (Codec::is_newer_ref(entry.ref, ref))
        return; // outdated
    _want_refs.erase(user_id);
    _failed_until.erase(user_id);
    if (std::exchange(entry.ref, ref) == ref)
        return;
    // Further changes until the timer runs out are saved together with this one.
    if (!_next_save.is_running())
        _next_save.start(SAVE_REFS_DELAY_SEC, false, Pace::REAL);
    _switch_to(user_id, ref);
}

/// Switches to the player's new picture.
void ProfilePictureManager::_switch_to(const std::string& user_id, const std::string& ref)
{
    // Textures of other versions can no longer be returned and would just take up memory.
    std::erase_if(
        _textures, [&](const auto& entry) { return entry.first.user_id == user_id && entry.second.ref != ref; });
    // The waiting time belonged to the old version and must not delay the new one.
    for (const Detail detail : {THUMB, FULL})
        _failed_until.erase(_name_of({user_id, detail}));
    _request_wanted(user_id);
    picture_changed.emit(user_id);
}

void ProfilePictureManager::_save_refs()
{
    PictureCache::Refs refs;
    // Players without a picture aren't saved, so they are unknown again after a restart.
    for (const auto& [user_id, entry] : _refs)
        if (!entry.ref.empty())
            refs[user_id] = entry.ref;
    if (disk_cache_enabled)
        _work(_disk.save_refs(std::move(refs)));
}

/// Looks up all players shown so far, as their pictures may have changed while the connection was lost.
void ProfilePictureManager::_refresh_all()
{
    // Players who aren't shown at the moment also become due, but are looked up only when
    // texture_for() asks for them.
    for (auto& [user_id, entry] : _refs)
        entry.at_ms = 0;
    for (const Picture& picture : _wanted_variants)
        if (picture.user_id != _network().get_user_id())
            _want_refs.insert(picture.user_id);
    // Without this, _look_up_refs() would drop the players whose lookup failed shortly before.
    _failed_until.clear();
    _flush_soon();
}

void ProfilePictureManager::_learn_friends()
{
    // Goes through a copy, because learn_ref() can emit `picture_changed`, and a handler could
    // change the list meanwhile.
    for (const FriendRecord& other : std::vector(service<SocialManager>().get_relations()))
        if (other.state != FriendRecord::BLOCKED)
            learn_ref(other.id, other.avatar_url);
}

void ProfilePictureManager::learn_from_match_start()
{
    const Json start = _network().last_match_start();
    const Json& avatars = dictionary_in(start, "avatars");
    // The pictures are listed by seat, with the number as text: if "seatOfUser" has "u1" at 2, the
    // reference is in "avatars" under "2". Players whose seat isn't listed keep their known
    // reference.
    for (const auto& [user_id, seat] : dictionary_in(start, "seatOfUser").items())
        if (avatars.contains(seat.dump()))
            learn_ref(user_id, text_in(avatars, seat.dump()));
}

void ProfilePictureManager::learn_from_lobby_state()
{
    const Json avatars = dictionary_in(_network().last_lobby_state, "avatars");
    // Here the pictures are listed directly by user ID.
    for (const auto& [user_id, ref] : avatars.items())
        learn_ref(user_id, text_in(avatars, user_id));
}

// ---------------------------------------------------------------------------------------------------------------------
// The player's own

bool ProfilePictureManager::has_my_picture() const
{
    return has_picture(_network().get_user_id());
}

std::string ProfilePictureManager::edit_block_reason() const
{
    // A missing account is reported first, as it is the more basic reason.
    if (!_network().has_account())
        return "account_required";
    return _network().is_authenticated() ? "" : "not_authenticated";
}

Task<CallResult> ProfilePictureManager::upload_my_picture_async(std::string full, std::string thumb)
{
    const std::string me = _network().get_user_id();
    // The request works with copies, since the files themselves are put into the cache afterwards.
    const CallResult sent =
        co_await _change_my_picture([full, thumb] { return _network().set_profile_picture_async(full, thumb); });
    const std::string ref = _network().get_account_avatar_url();
    // The player can have changed during the upload; the pictures must not be stored for someone
    // else.
    if (!sent.ok || me != _network().get_user_id() || ref.empty())
        co_return sent;
    // Stored before the announcement, so that _sync_my_picture() finds them under the new
    // reference and needn't download what was just uploaded.
    co_await _store({me, FULL}, ref, std::move(full));
    co_await _store({me, THUMB}, ref, std::move(thumb));
    _announce_my_picture();
    co_return sent;
}

Task<CallResult> ProfilePictureManager::remove_my_picture_async()
{
    const CallResult removed = co_await _change_my_picture([] { return _network().remove_profile_picture_async(); });
    if (removed.ok)
        _announce_my_picture();
    co_return removed;
}

Task<CallResult> ProfilePictureManager::_change_my_picture(std::function<Task<ProfilePictureChange>()> change)
{
    // Uploading and removing share this flag, so one can't overtake the other.
    if (_busy)
        co_return CallResult{false, "busy"};
    if (!_network().is_authenticated())
        co_return CallResult{false, "not_authenticated"};
    Raised busy(_busy);
    busy_changed.emit(true);
    const ProfilePictureChange changed = co_await change();
    // Lowered before the signal, so that a handler can start the next change at once.
    busy.lower();
    busy_changed.emit(false);
    // A failure without an error code is reported as "network"; otherwise, the code is passed on
    // unchanged.
    co_return CallResult{changed.ok, changed.ok || !changed.error.empty() ? changed.error : "network"};
}

void ProfilePictureManager::_announce_my_picture()
{
    _sync_my_picture();
    _network().send_profile_refresh();
}

void ProfilePictureManager::_sync_my_picture()
{
    const std::string& ref = _network().get_account_avatar_url();
    // Several signals lead here, often without a new picture. Comparing with the last reference
    // keeps them from triggering updates.
    if (std::exchange(_last_my_ref, ref) == ref)
        return;
    // Without a user ID there are no textures to switch, but the signal below still tells that the
    // picture has changed.
    if (const std::string me = _network().get_user_id(); !me.empty())
        _switch_to(me, ref);
    my_picture_changed.emit();
}
