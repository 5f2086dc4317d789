/*
 * Serves scripted HTTP answers to tests from threads of its own. One thread accepts connections
 * and gives each its own thread, which reads a single request, records it, looks up the answer and
 * sends it with the delay, speed or cut the script asks for. The test's thread sets answers and
 * reads requests meanwhile, so both are shared under one mutex. Closing wakes the waiting threads
 * and joins them all before the members go.
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <sstream>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

namespace test {

/// The server's answer to requests for one path.
struct HttpAnswer {
    std::string body;
    int status = 200;
    // A Content-Length given here, spelt just so, replaces the computed one, so an answer can
    // announce a wrong size.
    std::map<std::string, std::string> headers;
    float delay = 0;         ///< Seconds before anything is sent.
    int cutOffAfter = -1;    ///< Hangs up after so many bytes of the body.
    int bytesPerSecond = 0;  ///< 0: as fast as it goes.
};

/// A web server on the loopback address that gives scripted answers, for tests of downloads. It answers 404
/// for paths without an answer.
class HttpServer {
  public:
    struct Request {
        std::string method, path;                    ///< The path with its query.
        std::map<std::string, std::string> headers;  ///< Names in lower case.
    };

    HttpServer() {
        _socket = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        // The port was left at zero, so the system picks a free one and getsockname tells which.
        // Since the socket listens before the constructor returns, a client can connect at once.
        if (bind(_socket, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(_socket, 64) != 0 ||
            getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size) != 0)
            throw std::runtime_error("the test server can't listen");
        _port = ntohs(address.sin_port);
        _listener = std::thread([this] { Listen(); });
    }
    ~HttpServer() {
        {
            std::lock_guard lock(_mutex);
            // Set under the lock, so that a thread between its check of the flag and its sleep
            // can't miss the wake-up.
            _closing = true;
        }
        _closed.notify_all();
        // Makes the blocked accept fail, which ends Listen. The listener is joined before the
        // connections because until then it may still add to them; the socket is closed last, when
        // nobody uses its number any more.
        shutdown(_socket, SHUT_RDWR);
        _listener.join();
        for (std::thread& connection : _connections) connection.join();
        close(_socket);
    }
    HttpServer(const HttpServer&) = delete;
    HttpServer& operator=(const HttpServer&) = delete;

    std::string Url(const std::string& path = "/") const {
        return "http://127.0.0.1:" + std::to_string(_port) + path;
    }
    /// Holds for all later requests, whatever their query.
    void Answer(const std::string& path, HttpAnswer answer) {
        std::lock_guard lock(_mutex);
        _answers[path] = std::move(answer);
    }

    std::vector<Request> Requests() const {
        // The caller gets a copy, since connections may add requests at any moment. Those answered
        // with 404 are included.
        std::lock_guard lock(_mutex);
        return _requests;
    }

  private:
    void Listen() {
        for (int connection; (connection = accept(_socket, nullptr, nullptr)) >= 0;)
            _connections.emplace_back([this, connection] {
                // A client that stays silent must not keep the server from closing.
                timeval patience{.tv_sec = 5, .tv_usec = 0};
                setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
                setsockopt(connection, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
                Serve(connection);
                close(connection);
            });
    }

    void Serve(int connection) {
        std::string text;
        char buffer[4096];
        // The head may arrive in several pieces, so the whole text is searched each time for the
        // blank line that ends it. A client that hangs up or times out before that leaves no
        // recorded request.
        while (text.find("\r\n\r\n") == text.npos) {
            ssize_t got = recv(connection, buffer, sizeof buffer, 0);
            if (got <= 0) return;
            text.append(buffer, size_t(got));
        }
        const Request request = Parse(text);
        // Records the request before the delay, so a test can see it while its answer is still
        // held back.
        const HttpAnswer answer = Find(request);
        if (!Wait(answer.delay)) return;

        std::string head = "HTTP/1.1 " + std::to_string(answer.status) + " Scripted\r\nConnection: close\r\n";
        if (!answer.headers.contains("Content-Length"))
            head += "Content-Length: " + std::to_string(answer.body.size()) + "\r\n";
        for (const auto& [name, value] : answer.headers) head += name + ": " + value + "\r\n";
        // An answer to HEAD announces the length of the body but ends here, without it.
        if (!Send(connection, head + "\r\n") || request.method == "HEAD") return;

        std::string body = answer.body;
        // The announced length is still that of the full body: with 100 bytes and a cut after 30,
        // the client is promised 100 and sees the connection close after 30.
        if (answer.cutOffAfter >= 0) body.resize(std::min(body.size(), size_t(answer.cutOffAfter)));
        // Slow answers come in twenty pieces a second.
        size_t piece = answer.bytesPerSecond > 0 ? size_t(answer.bytesPerSecond / 20 + 1) : body.size();
        // At 1000 bytes a second a piece is 1000 / 20 + 1 = 51 bytes. The added one keeps the loop
        // moving at rates below 20, where the division gives zero. An empty body never enters the
        // loop.
        for (size_t sent = 0; sent < body.size(); sent += piece) {
            if (sent > 0 && !Wait(0.05)) return;
            if (!Send(connection, body.substr(sent, piece))) return;
        }
    }

    static bool Send(int connection, const std::string& text) {
        for (size_t sent = 0; sent < text.size();) {
            // A call may take only part of the text, so the rest is offered again. MSG_NOSIGNAL
            // turns a client that has hung up into an error here; otherwise SIGPIPE could end the
            // whole test program.
            ssize_t now = send(connection, text.data() + sent, text.size() - sent, MSG_NOSIGNAL);
            if (now <= 0) return false;
            sent += size_t(now);
        }
        return true;
    }

    static Request Parse(const std::string& text) {
        std::istringstream lines(text);
        Request request;
        lines >> request.method >> request.path;
        std::string line;
        // Drops the rest of the request line, so that the loop starts at the first header.
        std::getline(lines, line);
        // Only the line feed is stripped by getline, so the blank line that ends the head reads as
        // a lone carriage return.
        while (std::getline(lines, line) && line != "\r") {
            size_t colon = std::min(line.find(':'), line.size());
            std::string name = line.substr(0, colon);
            std::transform(name.begin(), name.end(), name.begin(),
                           [](unsigned char c) { return char(std::tolower(c)); });
            size_t start = line.find_first_not_of(" :", colon);
            // The last character is the carriage return and is left out: "Range: bytes=5-" is
            // stored as "range" with "bytes=5-". A line without a colon finds no start and is
            // skipped.
            if (start != line.npos) request.headers[name] = line.substr(start, line.size() - start - 1);
        }
        return request;
    }

    HttpAnswer Find(const Request& request) {
        std::lock_guard lock(_mutex);
        _requests.push_back(request);
        // The query is cut off for the lookup, so "/a.png?v=2" finds the answer for "/a.png",
        // while the recorded request keeps it. The answer is returned as a copy, so a later change
        // can't touch one being sent.
        auto found = _answers.find(request.path.substr(0, request.path.find('?')));
        return found == _answers.end() ? HttpAnswer{.body = "not found", .status = 404} : found->second;
    }

    /// False when the server is closing.
    bool Wait(double seconds) {
        std::unique_lock lock(_mutex);
        // The lock is released during the wait, so other connections go on. The condition is
        // checked first, so a closing server doesn't wait at all, and a wake-up without cause
        // doesn't shorten the delay.
        return !_closed.wait_for(lock, std::chrono::duration<double>(seconds), [this] { return _closing; });
    }

    int _socket = -1, _port = 0;
    // Guards the closing flag, the answers and the requests; mutable because reading the requests
    // locks it too.
    mutable std::mutex _mutex;
    std::condition_variable _closed;
    bool _closing = false;
    std::map<std::string, HttpAnswer> _answers;
    std::vector<Request> _requests;
    std::vector<std::thread> _connections;  // Touched by the listener alone until it has ended.
    std::thread _listener;
};

}  // namespace test
