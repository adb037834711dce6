#include "server/accounts/fetch.h"
#include <memory>
#include <openssl/http.h>
#include <openssl/ssl.h>

namespace {

/// The host for a request, and its TLS context if the address begins with "https".
struct SecurePlace {
    std::unique_ptr<SSL_CTX, void (*)(SSL_CTX*)> context{SSL_CTX_new(TLS_client_method()), SSL_CTX_free};
    std::string host;
};

}

/// Adds TLS to the connection, and requires a certificate for that host.
static BIO* _add_tls(BIO* connection, void* place, int begins, int is_secure)
{
    const auto& [context, host] = *static_cast<SecurePlace*>(place);
    if (!begins || !is_secure)
        return connection;
    SSL* session = nullptr;
    BIO* const secured = BIO_new_ssl(context.get(), 1);
    BIO_get_ssl(secured, &session);
    SSL_set_tlsext_host_name(session, host.c_str());
    SSL_set1_host(session, host.c_str());
    return BIO_push(secured, connection);
}

Json fetch_json(const std::string& address)
{
    constexpr int MOST_SECONDS = 10, MOST_BYTES = 16 * 1024;
    SecurePlace place;
    char* host = nullptr;
    if (OSSL_HTTP_parse_url(address.c_str(), nullptr, nullptr, &host, nullptr, nullptr, nullptr, nullptr, nullptr) != 1)
        return nullptr;
    place.host = host;
    OPENSSL_free(host);
    SSL_CTX_set_default_verify_paths(place.context.get());
    SSL_CTX_set_verify(place.context.get(), SSL_VERIFY_PEER, nullptr);
    const std::unique_ptr<BIO, void (*)(BIO*)> answer(
        OSSL_HTTP_get(address.c_str(), nullptr, nullptr, nullptr, nullptr, _add_tls, &place, 0, nullptr, nullptr, 0,
            MOST_BYTES, MOST_SECONDS),
        BIO_free_all);
    const std::time_t end = std::time(nullptr) + MOST_SECONDS;
    std::string text;
    std::optional<Json> document;
    char block[4096];
    while (answer && !document && text.size() < MOST_BYTES) { // some servers keep the connection open after their reply
        const int count = BIO_read(answer.get(), block, sizeof block);
        if (count > 0)
            document = parse_json(text.append(block, std::size_t(count)));
        else if (!BIO_should_retry(answer.get()) || BIO_wait(answer.get(), end, 0) != 1) // the reply may come in parts
            break;
    }
    return document.value_or(nullptr);
}
