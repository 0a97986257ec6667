#include "comra/server.h"

#include <poll.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>

#include "fundora/log.h"

namespace comra {

constexpr size_t maxWaiting = 64u << 20;  // bytes of an unfinished line, or of answers that nobody reads

struct Server_c::Client_s {
    ~Client_s() { ::close(socket); }

    bool Receive() {  // false: gone
        char buffer[65536];
        for (;;) {
            const ssize_t size = ::recv(socket, buffer, sizeof buffer, MSG_DONTWAIT);
            if (size > 0) received.append(buffer, static_cast<size_t>(size));
            if (received.size() > maxWaiting || size == 0) return false;
            if (size < 0) return errno == EAGAIN || errno == EINTR;
        }
    }
    bool Send() {
        while (!toSend.empty()) {
            const ssize_t size = ::send(socket, toSend.data(), toSend.size(), MSG_DONTWAIT | MSG_NOSIGNAL);
            if (size < 0) return (errno == EAGAIN || errno == EINTR) && toSend.size() <= maxWaiting;
            toSend.erase(0, static_cast<size_t>(size));
        }
        return true;
    }
    bool TakeLine(std::string& line) {
        const size_t end = received.find('\n', searched);
        searched = end == std::string::npos ? received.size() : 0;
        if (end == std::string::npos) return false;
        line = received.substr(0, end);
        received.erase(0, end + 1);
        return true;
    }

    int number = 0, socket = -1;
    std::string received, toSend;
    size_t searched = 0;
};

std::unique_ptr<Server_c> Server_c::Open(const std::string& path, Answer_t answer, std::function<void(int client)> gone) {
    std::unique_ptr<Server_c> server(new Server_c);
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    if (path.size() >= sizeof address.sun_path) {
        logText(2, "Warning: the path " + path + " is too long for a socket\n");
        return nullptr;
    }
    std::memcpy(address.sun_path, path.c_str(), path.size());
    server->socket = ::socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    ::unlink(path.c_str());  // left by a process of the same number
    if (server->socket < 0 || ::bind(server->socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
        logText(2, "Warning: the socket " + path + " can't be opened: " + std::strerror(errno) + '\n');
        return nullptr;
    }
    server->path = path;
    server->answer = std::move(answer);
    server->gone = std::move(gone);
    ::chmod(path.c_str(), S_IRUSR | S_IWUSR);
    return ::listen(server->socket, 16) == 0 ? std::move(server) : nullptr;
}

Server_c::~Server_c() {
    *isOpen = false;
    if (socket >= 0) ::close(socket);
    if (!path.empty()) ::unlink(path.c_str());
}

void Server_c::Accept() {
    for (int accepted; (accepted = ::accept4(socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
        auto client = std::make_shared<Client_s>();
        client->socket = accepted;
        client->number = nextClient++;
        ucred peer{};
        socklen_t size = sizeof peer;
        if (::getsockopt(accepted, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == ::geteuid())
            clients.push_back(std::move(client));
    }
}

bool Server_c::HasHungUp(int client) const {
    const auto found = std::ranges::find(clients, client, &Client_s::number);
    if (found == clients.end()) return true;
    pollfd state{(*found)->socket, 0, 0};  // who has only ended its own side still listens
    return ::poll(&state, 1, 0) > 0 && state.revents & (POLLHUP | POLLERR);
}

void Server_c::Serve(std::chrono::steady_clock::time_point end) {
    Accept();
    const std::shared_ptr<bool> stillOpen = isOpen;
    for (const auto& client : std::vector(clients)) {
        bool isThere = client->Send() && client->Receive();
        std::string line;
        while (client->TakeLine(line)) {
            const std::string text = answer(client->number, line);
            if (!text.empty()) client->toSend += text + '\n';
            isThere = client->Send() && isThere;
            if (!*stillOpen) return;  // the program ends by this call
            if (std::chrono::steady_clock::now() >= end) break;
        }
        if (isThere) continue;
        gone(client->number);
        std::erase(clients, client);
    }
}

}  // namespace comra
