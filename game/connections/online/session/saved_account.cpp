/*
 * Keeps the account in a section of a config file and the device's identifier in a file of its
 * own, both in a private view of the user's folder.
 */
#include "game/connections/online/session/saved_account.h"
#include "engine/base/secrets.h"
#include "engine/files/config_file.h"
#include "game/connections/online/calls/reading.h"

static constexpr char FILE_NAME[] = "account.cfg", SECTION[] = "account";

static Folder _private_folder()
{
    return Folder(user_folder().path_of(""), Folder::PRIVATE);
}

SavedAccount SavedAccount::load()
{
    const ConfigFile file(FILE_NAME, _private_folder());
    const Json& section = file.section(SECTION);
    // Filled by position, so the order must match the fields of SavedAccount.
    SavedAccount saved{text_in(section, "refresh_token"), text_in(section, "email"), text_in(section, "display_name"),
        text_in(section, "provider"), country_in(section, "country"), text_in(section, "host")};
    // A token saved without a provider counts as that of an e-mail account, which
    // has_saved_email_account() relies on.
    if (saved.provider.empty() && !saved.refresh_token.empty())
        saved.provider = PROVIDER_EMAIL;
    return saved;
}

void SavedAccount::save() const
{
    ConfigFile file(FILE_NAME, _private_folder());
    // Clears entries that the loop below doesn't write.
    file.remove_section(SECTION);
    for (const auto& [name, value] : {std::pair("refresh_token", &refresh_token), {"email", &email},
             {"display_name", &display_name}, {"provider", &provider}, {"country", &country}, {"host", &host}})
        file.set(SECTION, name, *value);
    file.save();
}

std::string device_identifier()
{
    constexpr char HIDDEN_FILE[] = ".device";
    constexpr std::size_t SHORTEST = 16;
    std::string identifier = _private_folder().read(HIDDEN_FILE).value_or("");
    // A leftover of 10 characters, for example, is replaced, and the device then counts as a new
    // one.
    if (identifier.size() < SHORTEST) { // there is none yet, or the file is incomplete
        identifier = secrets::make();
        _private_folder().write(HIDDEN_FILE, identifier);
    }
    return identifier;
}
