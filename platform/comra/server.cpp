/*
 * Exchanges lines of text with several clients over a Unix socket. A thread in Watch_c only waits
 * for arrivals and calls wake; reading, answering and sending happen in Serve, on its caller's
 * thread, so the clients need no lock. Arrivals are reported once, so Serve takes in what is there
 * and calls wake itself when its time runs out.
 */
#include "comra/server.h"

#include <poll.h>
#include <sys/epoll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <thread>

#include "fundora/log.h"

namespace comra {

constexpr size_t maxWaiting = 64u << 20;  // bytes of an unfinished line, or of answers that nobody reads

struct Server_c::Client_s {
    ~Client_s() { ::close(socket); }

    // Reads until nothing is left, because the watch doesn't report the same bytes again. The
    // limit counts everything buffered, complete lines included.
    bool Receive() {  // false: gone
        char buffer[65536];
        for (;;) {
            const ssize_t size = ::recv(socket, buffer, sizeof buffer, MSG_DONTWAIT);
            if (size > 0) received.append(buffer, static_cast<size_t>(size));
            if (received.size() > maxWaiting || size == 0) return false;
            if (size < 0) return errno == EAGAIN || errno == EINTR;
        }
    }
    // Sends what the socket takes and keeps the rest for the next call. MSG_NOSIGNAL turns a
    // closed peer into an error instead of a SIGPIPE that could end the program.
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
        // Remembers how far there was no line break, so a long line that comes in pieces isn't
        // searched from its start each time. After "ab" it is 2; once "ab\ncd" is there, "ab" is
        // taken and it returns to 0 for "cd".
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

// Wakes once for all that arrives together, so what waits for its turn keeps nobody busy.
class Server_c::Watch_c {
public:
    explicit Watch_c(std::function<void()> wake) : wake(std::move(wake)) {
        Add(end);
        thread = std::thread([this] { Run(); });
    }
    // The event on end makes Run return. The thread must be joined before the descriptors close,
    // so wake must not wait for the thread that closes the server.
    ~Watch_c() {
        ::eventfd_write(end, 1);
        thread.join();
        ::close(end);
        ::close(sockets);
    }
    Watch_c(const Watch_c&) = delete;
    Watch_c& operator=(const Watch_c&) = delete;

    void Add(int socket) {  // until it is closed
        epoll_event event{};
        event.events = EPOLLIN | EPOLLET;
        event.data.fd = socket;
        ::epoll_ctl(sockets, EPOLL_CTL_ADD, socket, &event);
    }
    // Serve calls this on its own thread, so wake has to work from either thread.
    void Wake() { wake(); }

private:
    void Run() {
        for (epoll_event event{};;) {
            const int count = ::epoll_wait(sockets, &event, 1, -1);
            if (count < 0 && errno != EINTR) return;
            if (count <= 0) continue;
            if (event.data.fd == end) return;
            wake();
        }
    }

    const std::function<void()> wake;
    // Declared before the thread, and the thread starts in the constructor's body, so Run finds
    // both open.
    const int sockets = ::epoll_create1(EPOLL_CLOEXEC), end = ::eventfd(0, EFD_CLOEXEC);
    std::thread thread;
};

std::unique_ptr<Server_c> Server_c::Open(const std::string& path, Answer_t answer, std::function<void(int client)> gone,
                                         std::function<void()> wake) {
    std::unique_ptr<Server_c> server(new Server_c);
    sockaddr_un address{};
    address.sun_family = AF_UNIX;
    // An equal length is refused too, as the zero at the end needs its place.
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
    // Set only after bind succeeded, so a failed attempt doesn't make the destructor remove the
    // path.
    server->path = path;
    server->answer = std::move(answer);
    server->gone = std::move(gone);
    ::chmod(path.c_str(), S_IRUSR | S_IWUSR);
    // Nobody can connect before this, so the file's mode is already narrowed when the first client
    // comes.
    if (::listen(server->socket, 16) != 0) return nullptr;
    server->watch = std::make_unique<Watch_c>(std::move(wake));
    server->watch->Add(server->socket);
    return server;
}

Server_c::~Server_c() {
    *isOpen = false;
    // Joins the thread while the sockets it watches are still open.
    watch = nullptr;
    if (socket >= 0) ::close(socket);
    if (!path.empty()) ::unlink(path.c_str());
}

void Server_c::Accept() {
    // Takes all waiting connections, as they may have been reported by one event; the listening
    // socket doesn't block, so the loop ends when none is left.
    for (int accepted; (accepted = ::accept4(socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
        auto client = std::make_shared<Client_s>();
        client->socket = accepted;
        client->number = nextClient++;
        ucred peer{};
        socklen_t size = sizeof peer;
        // A process of another user is dropped here: client is its only owner, and its destructor
        // closes the socket.
        if (::getsockopt(accepted, SOL_SOCKET, SO_PEERCRED, &peer, &size) != 0 || peer.uid != ::geteuid()) continue;
        watch->Add(accepted);
        clients.push_back(std::move(client));
    }
}

bool Server_c::HasHungUp(int client) const {
    const auto found = std::ranges::find(clients, client, &Client_s::number);
    if (found == clients.end()) return true;
    // No events are asked for, since poll reports POLLHUP and POLLERR anyway.
    pollfd state{(*found)->socket, 0, 0};  // who has only ended its own side still listens
    return ::poll(&state, 1, 0) > 0 && state.revents & (POLLHUP | POLLERR);
}

void Server_c::Serve(std::chrono::steady_clock::time_point end) {
    Accept();
    // A copy, because an answer may destroy the server and with it the member.
    const std::shared_ptr<bool> stillOpen = isOpen;
    // A copy of the list as well, since clients are erased from the member during the loop.
    for (const auto& client : std::vector(clients)) {
        bool isThere = client->Send() && client->Receive();
        std::string line;
        while (client->TakeLine(line)) {
            const std::string text = answer(client->number, line);
            if (!text.empty()) client->toSend += text + '\n';
            isThere = client->Send() && isThere;
            if (!*stillOpen) return;  // the program ends by this call
            // Checked after an answer, so each client with a complete line gets at least one
            // answered, even when an earlier one used up the time.
            if (std::chrono::steady_clock::now() >= end) break;
        }
        if (isThere) continue;
        gone(client->number);
        std::erase(clients, client);
    }
    // Lines already read into a buffer cause no new event, so without this they would wait until
    // something else arrives.
    if (std::chrono::steady_clock::now() >= end) watch->Wake();  // more may wait
}

}  // namespace comra
