/*
 * Runs DTLS through OpenSSL without a socket: a custom BIO takes arrived packets from a queue and
 * passes encrypted ones to the send callback. A line waits until start(), shakes hands, is then
 * secure, and ends for good on an error or when the other side closes it. _process() drives this,
 * called by start(), by each later packet and by the resending timer. Any certificate passes the
 * handshake itself; what decides is the comparison with the announced fingerprint afterwards.
 */
#include "game/talk/voice_links/secure_line.h"
#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <openssl/err.h>
#include <openssl/rand.h>
#include <openssl/x509.h>

// The certificate ---------------------------------------------------------------------------------------------------

static std::string _fingerprint_of(const X509* certificate)
{
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest{};
    unsigned size = 0;
    if (!certificate || !X509_digest(certificate, EVP_sha256(), digest.data(), &size))
        return "";
    // The bytes 0A and FF become "0A:FF"; the 32 bytes of SHA-256 give 95 characters.
    std::string text;
    for (unsigned i = 0; i < size; i++)
        text += fmt::format("{}{:02X}", i > 0 ? ":" : "", digest[i]);
    return text;
}

namespace {

/// This device's certificate. It is self-signed: what counts is its fingerprint, which is sent through the match.
struct Identity {
    Identity()
    {
        constexpr long DAY = 24 * 3600;
        EVP_PKEY* key = EVP_EC_gen("P-256");
        X509* certificate = X509_new();
        std::uint32_t number = 0;
        RAND_bytes(reinterpret_cast<unsigned char*>(&number), sizeof(number));
        // The shift keeps the number from becoming negative where long has 32 bits.
        ASN1_INTEGER_set(X509_get_serialNumber(certificate), long(number >> 1));
        X509_set_version(certificate, X509_VERSION_3);
        X509_gmtime_adj(X509_getm_notBefore(certificate), -DAY);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 30 * DAY);
        X509_NAME* name = X509_get_subject_name(certificate);
        X509_NAME_add_entry_by_txt(
            name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("voice"), -1, -1, 0);
        X509_set_issuer_name(certificate, name);
        X509_set_pubkey(certificate, key);
        // Signing comes after all fields are set, since the signature covers them, and before the
        // fingerprint, which covers the signature.
        X509_sign(certificate, key, EVP_sha256());
        fingerprint = _fingerprint_of(certificate);

        SSL_CTX_set_min_proto_version(context, DTLS1_2_VERSION);
        SSL_CTX_use_certificate(context, certificate);
        SSL_CTX_use_PrivateKey(context, key);
        // Demands a certificate but accepts any, as a self-signed one has no issuer to check.
        // _has_announced_certificate() decides later.
        SSL_CTX_set_verify(
            context, SSL_VERIFY_PEER | SSL_VERIFY_FAIL_IF_NO_PEER_CERT, [](int, X509_STORE_CTX*) { return 1; });
        X509_free(certificate);
        EVP_PKEY_free(key);
    }
    ~Identity() { SSL_CTX_free(context); }

    SSL_CTX* const context = SSL_CTX_new(DTLS_method());
    std::string fingerprint;
};

}

static const Identity& _identity()
{
    static const Identity OWN;
    return OWN;
}

const std::string& SecureLine::own_fingerprint()
{
    return _identity().fingerprint;
}

// Packets in and out ------------------------------------------------------------------------------------------------

BIO_METHOD* SecureLine::_packets()
{
    static const std::unique_ptr<BIO_METHOD, void (*)(BIO_METHOD*)> METHOD(
        BIO_meth_new(BIO_get_new_index() | BIO_TYPE_SOURCE_SINK, "packets"), BIO_meth_free);
    BIO_meth_set_write(METHOD.get(), _write);
    BIO_meth_set_read(METHOD.get(), _read);
    BIO_meth_set_ctrl(METHOD.get(), _control);
    return METHOD.get();
}

int SecureLine::_write(BIO* bio, const char* data, int size)
{
    static_cast<SecureLine*>(BIO_get_data(bio))->_callbacks.send({data, std::size_t(size)});
    return size;
}

int SecureLine::_read(BIO* bio, char* data, int size)
{
    auto& arrived = static_cast<SecureLine*>(BIO_get_data(bio))->_arrived;
    BIO_clear_retry_flags(bio);
    // The retry flag makes SSL_get_error() return SSL_ERROR_WANT_READ, which _is_waiting() tells
    // apart from a real error.
    if (arrived.empty()) {
        BIO_set_retry_read(bio);
        return -1;
    }
    // One call takes exactly one packet, since DTLS relies on their boundaries. What does not fit
    // is dropped.
    const int count = int(arrived.front().copy(data, std::size_t(size)));
    arrived.pop_front();
    return count;
}

long SecureLine::_control(BIO*, int command, long, void*)
{
    switch (command) {
    // OpenSSL flushes after writing handshake messages and would take 0 for a failure.
    case BIO_CTRL_FLUSH:
        return 1;
    case BIO_CTRL_DGRAM_QUERY_MTU:
    case BIO_CTRL_DGRAM_GET_FALLBACK_MTU:
        return LONGEST_PACKET;
    default:
        return 0;
    }
}

// The line ----------------------------------------------------------------------------------------------------------

SecureLine::SecureLine(GMainContext* context, bool begins, std::string other_fingerprint, Callbacks callbacks)
    : _context(context),
      _other_fingerprint(std::move(other_fingerprint)),
      _callbacks(std::move(callbacks)),
      _ssl(SSL_new(_identity().context))
{
    BIO* bio = BIO_new(_packets());
    BIO_set_data(bio, this);
    BIO_set_init(bio, 1);
    SSL_set_bio(_ssl, bio, bio);
    // The first option keeps OpenSSL from asking the BIO for the packet size, so the limit set
    // below applies.
    SSL_set_options(_ssl, SSL_OP_NO_QUERY_MTU | SSL_OP_NO_RENEGOTIATION);
    DTLS_set_link_mtu(_ssl, LONGEST_PACKET);
    // The waits are 0.2 seconds, then 0.4, 0.8, 1.6, and from then on 2.
    DTLS_set_timer_cb(_ssl, [](SSL*, unsigned last) { // microseconds until a lost packet is sent again
        return last == 0 ? 200'000 : std::min(2 * last, 2'000'000u);
    });
    begins ? SSL_set_connect_state(_ssl) : SSL_set_accept_state(_ssl);
}

SecureLine::~SecureLine()
{
    // Calls the send callback, so whatever that uses must still exist.
    if (_state == SECURE)
        SSL_shutdown(_ssl); // also notifies the other device
    SSL_free(_ssl);
}

void SecureLine::start()
{
    if (_state != WAITING)
        return;
    constexpr int OFTEN = 50;
    _state = SHAKING_HANDS;
    _resending.start(_context, OFTEN, [this] {
        // Does nothing until the current wait for an answer is over, so it can be called this
        // often.
        DTLSv1_handle_timeout(_ssl);
        _process();
    });
    _process();
}

void SecureLine::take(std::string_view packet)
{
    constexpr std::size_t MOST_EARLY = 8;
    // The other device may find the path first. Up to eight packets are kept until start(), and a
    // ninth is dropped.
    if (_state == ENDED || (_state == WAITING && _arrived.size() >= MOST_EARLY))
        return;
    _arrived.emplace_back(packet);
    if (_state != WAITING)
        _process();
}

void SecureLine::send(std::string_view packet)
{
    if (_state == SECURE)
        SSL_write(_ssl, packet.data(), int(packet.size()));
}

/// Returns true if more packets are needed. Clears the thread's errors, which would pile up otherwise.
static bool _is_waiting(const SSL* ssl, int result)
{
    const int error = SSL_get_error(ssl, result);
    ERR_clear_error();
    return error == SSL_ERROR_WANT_READ || error == SSL_ERROR_WANT_WRITE;
}

void SecureLine::_process()
{
    if (_state == SHAKING_HANDS && !_shake_hands())
        return;
    std::array<char, 2048> data;
    while (_state == SECURE) {
        const int size = SSL_read(_ssl, data.data(), int(data.size()));
        if (size > 0)
            _callbacks.receive({data.data(), std::size_t(size)});
        else if (_is_waiting(_ssl, size))
            return;
        else
            _end();
    }
}

bool SecureLine::_shake_hands()
{
    const int result = SSL_do_handshake(_ssl);
    if (result != 1) {
        if (!_is_waiting(_ssl, result))
            _end();
        return false;
    }
    _resending.stop();
    if (!_has_announced_certificate()) {
        _end();
        return false;
    }
    // Set before the callback, which opens the channels: send() drops packets in any other state.
    _state = SECURE;
    _callbacks.changed(true);
    return true;
}

bool SecureLine::_has_announced_certificate() const
{
    // Compares text, so the announced fingerprint must have the form that _fingerprint_of()
    // writes, in capitals with colons.
    return _fingerprint_of(SSL_get0_peer_certificate(_ssl)) == _other_fingerprint;
}

void SecureLine::_end()
{
    _resending.stop();
    _arrived.clear();
    // From here on, take() and send() ignore packets, and the loop in _process() stops.
    _state = ENDED;
    _callbacks.changed(false);
}
