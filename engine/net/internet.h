#pragma once
#include "engine/net/network.h"

/// The real network, which runs on a thread of its own. Replies arrive through the Mailbox, which must have been
/// started before. The certificate of an HTTPS server must be valid.
class Internet : public Network {
public:
    Internet();
    ~Internet() override;

    Task<HttpReply> fetch(HttpRequest request) override;
    std::unique_ptr<WebSocket> open_socket(HttpRequest request) override;

private:
    class Thread;
    Thread& _started_thread();

    std::shared_ptr<Thread> _thread; ///< started by the first request
};
