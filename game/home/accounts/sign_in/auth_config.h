#pragma once
#include "engine/files/record.h"

// The game's credentials at each provider, and the provider's addresses. An empty value disables what needs it.
// Addresses are in `resources/accounts/Providers`, ids and secrets in "providers.cfg" among the assets. Don't log them.

struct GoogleAuthConfig {
    std::string web_client_id; ///< for the plug-in
    std::string android_client_id;
    std::string desktop_client_id, desktop_client_secret; ///< for the browser
    std::string auth_endpoint, token_endpoint;

    bool has_android_credentials() const { return !web_client_id.empty(); }
    bool has_browser_credentials() const { return !desktop_client_id.empty() && !desktop_client_secret.empty(); }
    void read(Record& from);
    static GoogleAuthConfig load();
};

struct AppleAuthConfig {
    std::string bundle_id;
    std::string services_id, redirect_uri, client_secret_jwt; ///< for the browser
    std::string auth_endpoint, token_endpoint;

    bool has_web_credentials() const
    {
        return !services_id.empty() && !redirect_uri.empty() && !client_secret_jwt.empty();
    }
    void read(Record& from);
    static AppleAuthConfig load();
};

struct FacebookAuthConfig {
    static constexpr std::string_view SCOPE = "public_profile";

    std::string app_id, client_token;
    std::string graph_address; ///< without a slash at its end
    std::string verification_page; ///< where the player enters a code, unless a reply names another page

    bool has_credentials() const { return !app_id.empty() && !client_token.empty(); }
    void read(Record& from);
    static FacebookAuthConfig load();
};
