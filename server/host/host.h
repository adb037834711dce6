#pragma once
#include "server/base/back_end.h"
#include "server/host/second_place.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

class DiskWait;
class FolderLock;
class HttpServer;
class SideThreads;

/// Opens all modules of the back end. The build writes this function.
void open_modules(BackEnd& back_end);

/// Where clients reach a back end.
struct Address {
    std::string host = "127.0.0.1"; ///< "0.0.0.0" or "::" accepts clients from other machines
    int port = 0; ///< 0: any free port
    std::filesystem::path certificate, private_key; ///< both are needed for TLS
    int threads = 2; ///< for the network only
};

/// Runs a back end as a server: one thread decides everything, one waits for the disk, some serve the network and some
/// do heavy work.
class Host final : public Background {
public:
    using OpenModules = void (*)(BackEnd&);
    static constexpr char DECIDING_THREAD[] = "decides"; ///< the thread's name in `top -H`

    /// Returns null if the folder or the port can't be used, with the reason as a sentence in `fault`.
    ///
    /// `has_failed` is called on another thread if the disk refuses a change, or if another server has taken over. From
    /// then on this host answers nobody; it must be destroyed, and may be started again with what is on disk.
    static std::unique_ptr<Host> start(
        ServerSettings settings, Address address, OpenModules open_modules, std::string& fault,
        std::function<void()> has_failed = [] { }, std::unique_ptr<SecondPlace> second = nullptr);
    /// Disconnects all clients. Changes that were confirmed to them are kept.
    ~Host() override;

    int port() const;
    /// The maximum size of a request for this call. Can be called from any thread.
    int most_bytes(std::string_view call) const { return _back_end->calls.most_bytes(call); }
    /// Runs `work` on the back end's thread. Can be called from any thread.
    void post(std::function<void(BackEnd&)> work);

private:
    Host();
    std::string _open(ServerSettings settings, const Address& address, OpenModules open_modules);
    void _serve();
    bool _send_all();
    void _end();

    void run(Kind kind, std::function<void()> work, std::function<void()> then) override;
    void when_on_disk(std::function<void()> then) override;
    std::uint64_t _kept_up_to() const;
    void _confirm_kept_changes();

    std::mutex _mutex;
    std::condition_variable _wake_up;
    std::vector<std::function<void(BackEnd&)>> _posted;
    bool _is_ending = false;

    std::unique_ptr<FolderLock> _lock;
    std::unique_ptr<BackEnd> _back_end;
    std::deque<std::pair<std::uint64_t, std::function<void()>>> _awaiting_disk;
    std::uint64_t _on_disk_up_to = 0;
    std::function<void()> _has_failed;
    std::unique_ptr<SecondPlace> _second; ///< null if there is none
    std::unique_ptr<HttpServer> _http_server;
    std::unique_ptr<DiskWait> _disk;
    std::unique_ptr<SideThreads> _side;
    std::thread _thread;
};
