#pragma once
#include "server/base/back_end.h"
#include "server/host/second_place.h"
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

class DiskWait;
class FolderLock;
class Gate;
class SideThreads;

/// Opens every room of the back end; written by the build.
void open_modules(BackEnd& back_end);

/// Where a back end can be reached.
struct Address {
    std::string host = "127.0.0.1"; ///< "0.0.0.0" or "::" lets in the world
    int port = 0; ///< 0: any that is free
    std::filesystem::path certificate, private_key; ///< both given: TLS
    int threads = 2; ///< for the network alone
};

/// Lets a back end serve: one thread on which it decides everything, one that waits for the disk, some for the network
/// and some for what is heavy.
class Host final : public Aside {
public:
    using OpenModules = void (*)(BackEnd&);
    static constexpr char DECIDING_THREAD[] = "decides"; ///< what `top -H` calls it

    /// Nothing, and a sentence in `fault`, when the folder or the port cannot be had.
    ///
    /// `has_failed` is called, on another thread, when the disk refuses a change or the second place has none any more.
    /// From then on this answers nobody; it must be ended, and may be started anew from what is on disk.
    static std::unique_ptr<Host> start(
        ServerSettings settings, Address address, OpenModules open_modules, std::string& fault,
        std::function<void()> has_failed = [] { }, std::unique_ptr<SecondPlace> second = nullptr);
    /// Whoever is connected is cut off; what was answered stays.
    ~Host() override;

    int port() const;
    /// How long a request for this call may be. From any thread.
    int most_bytes(std::string_view call) const { return _back_end->calls.most_bytes(call); }
    /// Has the back end's own thread do something. From any thread.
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
    void _answer_what_is_kept();

    std::mutex _mutex;
    std::condition_variable _has_news;
    std::vector<std::function<void(BackEnd&)>> _news;
    bool _is_ending = false;

    std::unique_ptr<FolderLock> _lock;
    std::unique_ptr<BackEnd> _back_end;
    std::deque<std::pair<std::uint64_t, std::function<void()>>> _awaiting_disk;
    std::uint64_t _on_disk_up_to = 0;
    std::function<void()> _has_failed;
    std::unique_ptr<SecondPlace> _second; ///< if there is one
    std::unique_ptr<Gate> _gate;
    std::unique_ptr<DiskWait> _disk;
    std::unique_ptr<SideThreads> _side;
    std::thread _thread;
};
