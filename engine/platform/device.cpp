/*
 * Notes a requested restart, filters addresses before the device's own `open_checked_address` gets
 * them, and replaces the process by its own program.
 */
#include "engine/platform/device.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include <cerrno>
#include <cstring>
#include <unistd.h>

void Device::restart(std::vector<std::string> arguments)
{
    if (!_facts.is_phone)
        _restart_arguments = std::move(arguments);
    quit();
}

bool Device::open_address(const std::string& address)
{
    const std::string start = lower(std::string_view(address).substr(0, 8));
    const bool is_page = start.starts_with("http://") || start == "https://";
    // Refuses spaces and control characters. The bytes of UTF-8 letters pass, whether `char` is
    // signed or not.
    const bool is_clean = std::ranges::none_of(address, [](char c) { return (c >= 0 && c <= ' ') || c == 127; });
    if (is_page && is_clean)
        return open_checked_address(address);
    // The part after the "?" may contain secrets.
    log_warning("Device: adresse refusée « {} »", address.substr(0, std::min<std::size_t>(address.find('?'), 200)));
    return false;
}

void start_program_anew(const std::vector<std::string>& arguments)
{
    std::error_code error;
    std::string program = std::filesystem::read_symlink("/proc/self/exe", error);
    // `execv` takes pointers to writable text, which must stay valid until the call.
    std::vector<std::string> copies = arguments;
    std::vector<char*> all{program.data()};
    for (std::string& argument : copies)
        all.push_back(argument.data());
    all.push_back(nullptr);
    ::execv(program.c_str(), all.data());
    log_error("Device: le jeu ne redémarre pas : {}", std::strerror(errno));
}
