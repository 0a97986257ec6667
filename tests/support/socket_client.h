/*
 * Talks to a Unix socket, one line for each message, as a client of either this process or another
 * one. Ask has to run the application's idle work itself, since both ends live in one thread,
 * while AskAnother simply waits for the reply. Result wraps a method in a JSON-RPC request and
 * cuts the result out of what Ask returns.
 */
#pragma once

// Another program at the socket of this one (platform/comra/comra.h), which answers it meanwhile.

#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <string>

#include "comra/comra.h"
#include "os/environment.h"

class SocketClient {
public:
    SocketClient() : SocketClient(os::KnownFolder(os::Folder_e::Runtime) + '/' + std::to_string(getpid()) + ".sock") {}
    explicit SocketClient(const std::string& path) : socket(::socket(AF_UNIX, SOCK_STREAM, 0)) {
        sockaddr_un address{};
        address.sun_family = AF_UNIX;
        std::strcpy(address.sun_path, path.c_str());
        // A failed connection is only noted here, so a test can also expect it.
        isConnected = ::connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
    }
    ~SocketClient() { ::close(socket); }

    std::string Ask(const std::string& message) {  // in pieces, as a stream may come
        for (const char c : message + '\n') {
            EXPECT_EQ(::send(socket, &c, 1, 0), 1);
            // Lets the application read while the message is still incomplete.
            if (c == ':') cmr_com_idle();
        }
        cmr_com_idle();
        char buffer[4096] = "";
        // The idle call above must have produced the reply already: nothing is waited for, and a
        // failed read gives an empty string.
        return {buffer, static_cast<size_t>(std::max<ssize_t>(::recv(socket, buffer, sizeof buffer, MSG_DONTWAIT), 0))};
    }
    std::string AskAnother(std::string message) {  // program than this one: it answers by itself
        message += '\n';
        // Seconds: a silent program ends the wait after a minute with what has come so far.
        const timeval patience{60, 0};
        ::setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        // Without MSG_NOSIGNAL a closed connection would kill the test by SIGPIPE instead of
        // failing this line.
        EXPECT_EQ(::send(socket, message.data(), message.size(), MSG_NOSIGNAL), static_cast<ssize_t>(message.size()));
        std::string reply;
        for (char c = 0; c != '\n' && ::recv(socket, &c, 1, 0) == 1;) reply += c;
        return reply;
    }
    std::string Result(const std::string& method, const std::string& parameters) {
        const std::string reply = Ask(R"({"jsonrpc":"2.0","id":1,"method":")" + method + R"(","params":)" + parameters + '}');
        const size_t from = reply.find("\"result\":");
        // Skips the 9 characters of "result": and drops the closing brace and newline, 11 in all,
        // so the result must be the last member. A reply without a result, such as an error, comes
        // back whole.
        return from == std::string::npos ? reply : reply.substr(from + 9, reply.size() - from - 11);
    }

    int socket;
    bool isConnected;
};
