#pragma once
#include "engine/net/network.h"

/// The real network, on a thread of its own. What comes in is handed over by the Mailbox, which must have been started
/// before. Of a secure address, the certificate must be right.
class Internet : public Network {
public:
    Internet();
    ~Internet() override;

    Task<HttpReply> fetch(HttpRequest request) override;
    std::unique_ptr<WebSocket> open_socket(HttpRequest request) override;

private:
    class Thread;
    Thread& _reach();

    std::shared_ptr<Thread> _thread; ///< begins with the first wish
};
