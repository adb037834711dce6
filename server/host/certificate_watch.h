#pragma once
#include "server/base/back_end.h"
#include "server/base/health_sign.h"

/// Reports the last day of the server's certificate, and warns in the log each day when that is near.
class CertificateWatch final : public HealthSign {
public:
    CertificateWatch(BackEnd& back_end, const std::filesystem::path& certificate);

    void add_to(Json& health) override;

private:
    void _warn_before_end();

    BackEnd& _back_end;
    std::int64_t _ends_at = 0; ///< in Unix seconds
    Alarm _next_check{_back_end, [this] { _warn_before_end(); }};
};
