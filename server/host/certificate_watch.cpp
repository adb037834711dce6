/*
 * Reads the certificate's end once, at construction, and compares that stored moment with the
 * clock whenever the alarm rings, so a renewed file counts only after a restart.
 */
#include "server/host/certificate_watch.h"
#include "engine/base/log.h"
#include <openssl/pem.h>

static constexpr std::int64_t DAY = 24 * 3600;

static std::int64_t _end_of(const std::filesystem::path& certificate)
{
    const std::unique_ptr<BIO, int (*)(BIO*)> file(BIO_new_file(certificate.c_str(), "r"), BIO_free);
    // Reads just the first certificate in the file; in a chain file that is the server's own.
    const std::unique_ptr<X509, void (*)(X509*)> first(
        file ? PEM_read_bio_X509(file.get(), nullptr, nullptr, nullptr) : nullptr, X509_free);
    std::tm end{};
    // The fields are in UTC, hence timegm. An unreadable file gives 0, which later counts as
    // expired in 1970.
    return first && ASN1_TIME_to_tm(X509_get0_notAfter(first.get()), &end) == 1 ? timegm(&end) : 0;
}

CertificateWatch::CertificateWatch(BackEnd& back_end, const std::filesystem::path& certificate)
    : _back_end(back_end),
      _ends_at(_end_of(certificate))
{
    _next_check.set(1);
}

void CertificateWatch::add_to(Json& health)
{
    // Seconds become milliseconds; the first ten characters are the date.
    health["certificate_ends"] = iso_time(_ends_at * 1000).substr(0, 10);
}

void CertificateWatch::_warn_before_end()
{
    constexpr std::int64_t DAYS_AHEAD = 14;
    _next_check.set(double(DAY));
    const std::int64_t now = _back_end.clock.unix_seconds();
    if (_ends_at < now + DAYS_AHEAD * DAY)
        log_warning("CertificateWatch: the certificate {} on {}; renew it, then restart the server.",
            _ends_at < now ? "expired" : "expires", iso_time(_ends_at * 1000).substr(0, 10));
}
