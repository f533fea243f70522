#include "tests/net/relay_server.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "base/async/threads.h"

namespace ZoMobile {

RelayServer::RelayServer(bool tls) {
    if (tls) certificate_.emplace();
    listener_ = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener_, 8);
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
    thread_ = StartThread("Relay", [this] { Run(); });
}

RelayServer::~RelayServer() {
    shutdown(listener_, SHUT_RDWR);
    thread_.join();
    close(listener_);
}

std::vector<std::string> RelayServer::Preambles() {
    std::lock_guard lock(guard_);
    return preambles_;
}

void RelayServer::Run() {
    int client;
    while ((client = accept(listener_, nullptr, nullptr)) >= 0) {
        Serve(client);
        close(client);
    }
}

void RelayServer::Serve(int client) {
    SSL* tls = certificate_ ? SSL_new(certificate_->ServerContext()) : nullptr;
    if (tls) SSL_set_fd(tls, client);
    auto read = [&](void* into, int size) {
        return tls ? SSL_read(tls, into, size) : static_cast<int>(recv(client, into, std::size_t(size), 0));
    };
    char preamble[5];
    if ((!tls || SSL_accept(tls) == 1) && read(preamble, sizeof preamble) == sizeof preamble) {
        {
            std::lock_guard lock(guard_);
            preambles_.emplace_back(preamble, sizeof preamble);
        }
        // A plain relay makes nothing of the start of a TLS conversation.
        char heard[4096];
        for (int size; preamble[0] == 'Z' && (size = read(heard, sizeof heard)) > 0;)
            if (tls)
                SSL_write(tls, heard, size);
            else
                send(client, heard, std::size_t(size), 0);
    }
    SSL_free(tls);
}

}  // namespace ZoMobile
