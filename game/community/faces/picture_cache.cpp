/*
 * Manages the files of cached pictures, a file with references and the name of their owner. _names
 * mirrors the picture files, so has() needs no disk access; it changes as soon as work is created,
 * before that work runs. Work that changes files goes through _change(), which holds the mutex of
 * the Place it was created for and does nothing once this is closed. The mutex doesn't protect
 * _names, so the members themselves belong on one thread.
 */
#include "game/community/faces/picture_cache.h"
#include "engine/base/text.h"
#include "game/shared/identity/profile_picture_codec.h"

using Codec = ProfilePictureCodec;

static constexpr char CACHE_DIR[] = "profile_pictures", REFS_FILE[] = "refs.json", OWNER_FILE[] = "owner",
                      ENDING[] = ".webp";

static Folder _cache_folder()
{
    return Folder(user_folder().path_of(CACHE_DIR));
}

PictureCache::PictureCache() : _place(std::make_shared<Place>(_cache_folder()))
{
    const Folder& folder = _place->folder;
    if (folder.exists(OWNER_FILE))
        _owner = folder.read(OWNER_FILE).value_or("");
    for (Folder::Entry& file : folder.list("", ENDING))
        _names.insert(std::move(file.name));
}

void PictureCache::give_to(const std::string& owner)
{
    if (_owner == owner)
        return;
    // Files found without a recorded owner are kept and pass to the new one.
    if (!_owner.empty()) {
        // Waits for work that is running. Later work for the old Place then finds it closed;
        // otherwise it would write into the new owner's folder, which has the same path. The lock
        // ends with this block, before _place is replaced and the mutex possibly destroyed.
        const std::lock_guard lock(_place->mutex);
        _place->is_closed = true;
        user_folder().remove(CACHE_DIR);
        _names.clear();
    }
    _place = std::make_shared<Place>(_cache_folder());
    _owner = owner;
    if (!owner.empty())
        _place->folder.write(OWNER_FILE, owner);
}

std::function<void()> PictureCache::_change(std::function<void(const Folder&)> work) const
{
    // The work shares ownership of the Place, so it can outlive both the cache and the change of
    // owner.
    return [place = _place, work = std::move(work)] {
        const std::lock_guard lock(place->mutex);
        if (!place->is_closed)
            work(place->folder);
    };
}

// ---------------------------------------------------------------------------------------------------------------------
// References

PictureCache::Refs PictureCache::read_refs() const
{
    Refs refs;
    const auto saved = _place->folder.exists(REFS_FILE) ? _place->folder.read_json(REFS_FILE) : std::nullopt;
    // A missing or damaged file gives no references, and single invalid entries are left out.
    if (saved && saved->is_object())
        for (const auto& [user_id, value] : saved->items())
            if (const std::string ref = Codec::sanitize_ref(value); !ref.empty())
                refs[user_id] = ref;
    return refs;
}

std::function<void()> PictureCache::save_refs(Refs refs) const
{
    std::vector<std::pair<std::int64_t, std::string>> by_age;
    // The negative time puts the newest references first in ascending order.
    for (const auto& [user_id, ref] : refs)
        by_age.emplace_back(-Codec::parse_ref(ref).ms, user_id);
    if (by_age.size() > REFS_MAX_ENTRIES) {
        const auto oldest = by_age.begin() + REFS_MAX_ENTRIES;
        // Moves the 600 newest to the front without sorting them fully. Of 602 references, the two
        // oldest are erased.
        std::ranges::nth_element(by_age, oldest);
        for (const auto& [age, user_id] : std::ranges::subrange(oldest, by_age.end()))
            refs.erase(user_id);
    }
    return _change([refs = Json(std::move(refs))](const Folder& folder) { folder.write_json(REFS_FILE, refs); });
}

// ---------------------------------------------------------------------------------------------------------------------
// Pictures

std::string PictureCache::name_of(std::string_view user_id, std::string_view variant, std::string_view ref)
{
    const auto reference = Codec::parse_ref(ref);
    if (!reference.valid)
        return "";
    // These characters aren't allowed in file names on some systems: "a:b" becomes "a_b".
    std::string safe = trimmed(user_id);
    for (char& sign : safe)
        if (std::string_view(":/\\?*\"|%<>").find(sign) != std::string_view::npos)
            sign = '_';
    return safe + "_" + std::string(variant) + "_" + reference.hash + ENDING;
}

std::function<std::string()> PictureCache::read(const std::string& name) const
{
    return [place = _place, name] { return place->folder.read(name).value_or(""); };
}

std::function<void()> PictureCache::write(const std::string& name, std::string content)
{
    // From "u1_thumb_ab12.webp" this takes "u1_thumb_", the part shared by all versions of the
    // picture. `name` must not be empty, as the empty beginning would match all files and remove
    // them.
    const std::string beginning = name.substr(0, name.rfind('_') + 1);
    std::vector<std::string> others;
    // The names are sorted, so those with the same beginning follow each other. They are erased
    // later, because erasing here would invalidate the iterator.
    for (auto other = _names.lower_bound(beginning); other != _names.end() && other->starts_with(beginning); ++other)
        if (*other != name)
            others.push_back(*other);
    for (const std::string& other : others)
        _names.erase(other);
    _names.insert(name);
    return _change([name, others, content = std::move(content)](const Folder& folder) {
        folder.write(name, content);
        for (const std::string& other : others)
            folder.remove(other);
    });
}

std::function<void()> PictureCache::remove(const std::string& name)
{
    _names.erase(name);
    return _change([name](const Folder& folder) { folder.remove(name); });
}

std::function<void()> PictureCache::prune()
{
    // Removes more than necessary, so that the next few pictures don't exceed the limit again.
    constexpr std::size_t REMAINING = CACHE_MAX_FILES * 8 / 10;
    std::vector<Folder::Entry> files = _place->folder.list("", ENDING);
    if (files.size() <= CACHE_MAX_FILES)
        return [] { };
    std::ranges::sort(files, {}, &Folder::Entry::modified);
    // Sorted from the oldest, the list is cut down to the files to delete: of 450, the first 130
    // go and 320 remain.
    files.resize(files.size() - REMAINING);
    for (const Folder::Entry& file : files)
        _names.erase(file.name);
    return _change([files](const Folder& folder) {
        for (const Folder::Entry& file : files)
            folder.remove(file.name);
    });
}
