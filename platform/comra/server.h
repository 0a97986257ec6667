#pragma once

// Lines of text from other processes of the same user over a local socket. User-interface thread only.

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace comra {

class Server_c {
public:
    using Answer_t = std::function<std::string(int client, std::string_view line)>;  // an empty answer sends nothing

    // Null when the socket can't be opened. wake: by another thread, as soon as there is something to serve
    static std::unique_ptr<Server_c> Open(const std::string& path, Answer_t answer, std::function<void(int client)> gone,
                                          std::function<void()> wake);
    ~Server_c();
    Server_c(const Server_c&) = delete;
    Server_c& operator=(const Server_c&) = delete;

    bool HasHungUp(int client) const;                       // it hears no answer any more
    void Serve(std::chrono::steady_clock::time_point end);  // what has arrived, until then. The server may be closed by an answer

private:
    struct Client_s;
    class Watch_c;
    Server_c() = default;
    void Accept();

    std::string path;
    int socket = -1, nextClient = 1;
    Answer_t answer;
    std::function<void(int client)> gone;
    std::vector<std::shared_ptr<Client_s>> clients;
    std::unique_ptr<Watch_c> watch;
    std::shared_ptr<bool> isOpen = std::make_shared<bool>(true);
};

}  // namespace comra
