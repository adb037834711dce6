#include "game/home/accounts/sign_in/auth_config.h"
#include "engine/files/assets.h"

template <class Config> static Config _load(const char* provider)
{
    Config config;
    for (const std::string path : {"resources/accounts/Providers", "providers"}) {
        if (!assets::exists(path + ".cfg"))
            continue;
        const Json sections = detail::load_sections(path);
        Record(path + " : " + provider, dictionary_in(sections, provider)).read_into(config);
    }
    return config;
}

void GoogleAuthConfig::read(Record& from)
{
    from.field("web_client_id", web_client_id);
    from.field("android_client_id", android_client_id);
    from.field("desktop_client_id", desktop_client_id);
    from.field("desktop_client_secret", desktop_client_secret);
    from.field("auth_endpoint", auth_endpoint);
    from.field("token_endpoint", token_endpoint);
}

GoogleAuthConfig GoogleAuthConfig::load()
{
    return _load<GoogleAuthConfig>("google");
}

void AppleAuthConfig::read(Record& from)
{
    from.field("bundle_id", bundle_id);
    from.field("services_id", services_id);
    from.field("redirect_uri", redirect_uri);
    from.field("client_secret_jwt", client_secret_jwt);
    from.field("auth_endpoint", auth_endpoint);
    from.field("token_endpoint", token_endpoint);
}

AppleAuthConfig AppleAuthConfig::load()
{
    return _load<AppleAuthConfig>("apple");
}

void FacebookAuthConfig::read(Record& from)
{
    from.field("app_id", app_id);
    from.field("client_token", client_token);
    from.field("graph_address", graph_address);
    from.field("verification_page", verification_page);
}

FacebookAuthConfig FacebookAuthConfig::load()
{
    return _load<FacebookAuthConfig>("facebook");
}
