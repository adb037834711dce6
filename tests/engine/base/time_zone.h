#pragma once
#include <cstdlib>
#include <ctime>
#include <string>

/// Puts the device in another time zone for as long as this object exists.
class TimeZone {
public:
    static constexpr char PARIS[] = "CET-1CEST,M3.5.0,M10.5.0/3";

    explicit TimeZone(const char* zone) : _former(std::getenv("TZ") ? std::getenv("TZ") : "")
    {
        setenv("TZ", zone, 1);
        tzset();
    }
    ~TimeZone()
    {
        _former.empty() ? unsetenv("TZ") : setenv("TZ", _former.c_str(), 1);
        tzset();
    }
    TimeZone(const TimeZone&) = delete;

private:
    const std::string _former;
};
