#pragma once
#include "engine/net/streams.h"
#include "tools/bench/process.h"
#include <cmath>
#include <optional>

/// Runs the server that lies beside this program, with an empty folder and no limits. If LUDO_DATABASE is set, the
/// server also copies all data to that PostgreSQL.
class BenchServer {
public:
    /// `prepare` can fill the folder before the server starts.
    explicit BenchServer(const std::vector<std::string>& options = {},
        const std::function<void(const std::filesystem::path& folder)>& prepare = nullptr)
    {
        std::filesystem::create_directories(_folder);
        if (prepare)
            prepare(_folder);
        std::ofstream(_folder / "server.cfg") << "calls_a_second = 1e9\ncalls_at_once = 1e9\n"
                                                 "sign_ins_a_second = 1e9\nsign_ins_at_once = 1e9\n"
                                                 "frames_a_second = 1e9\nframes_at_once = 1e9\n"
                                                 "most_connections_of_one = 100000\n";
        const auto begin = Steady::now();
        const auto program_folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        std::vector<std::string> command{
            (program_folder / "ludo-server").string(), "--folder", _folder.string(), "--port", PORT};
        command.insert(command.end(), options.begin(), options.end());
        if (const char* database = std::getenv("LUDO_DATABASE"))
            command.insert(command.end(), {"--database", database});
        process.emplace(std::move(command));
        Fault fault = asio::error::connection_refused;
        for (int tries = 0; fault && tries < 5000; tries++) {
            Tcp::socket(_context).connect(place(), fault);
            usleep(1000);
        }
        if (!fault)
            start_ms = std::chrono::duration<double, std::milli>(Steady::now() - begin).count();
    }
    ~BenchServer()
    {
        process.reset();
        std::error_code error;
        std::filesystem::remove_all(_folder, error);
    }
    static Tcp::endpoint place() { return {asio::ip::address_v4::loopback(), std::uint16_t(std::stoi(PORT))}; }

    std::optional<Process> process;
    double start_ms = NAN; ///< how long the server took to accept connections, or NAN if it didn't

private:
    static inline const std::string PORT = "7399";
    const std::filesystem::path _folder =
        std::filesystem::temp_directory_path() / fmt::format("ludo-bench-server-{}", getpid());
    asio::io_context _context;
};
