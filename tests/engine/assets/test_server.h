/*
 * Gives tests a small web server whose answers they write themselves, byte by byte if they like.
 * The constructor opens a socket on a free port, publishes the address in Url and starts a thread;
 * Run takes one connection after another there and calls the handler, so the handler must be ready
 * to run beside the test. The destructor ends that thread and waits for it, which means a handler
 * that is still waiting for something must be released before the server goes.
 */
#pragma once

#include <arpa/inet.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <functional>
#include <string>
#include <thread>

namespace morvik::engine {

// A web server on this machine. For every request the handler gets the path and a function that sends bytes; the
// connection closes when it returns. One connection at a time.
class TestServer {
public:
    using Send = std::function<void(const std::string&)>;
    using Handler = std::function<void(const std::string& path, const Send& send)>;
    // With HTTPS the request is not read: the handler gets an empty path, and only after the
    // handshake has succeeded.
    enum class Protocol { Http, HttpsWithOwnCertificate };

    explicit TestServer(Handler handler, Protocol protocol = Protocol::Http) : _handler(std::move(handler)) {
        // Comes first, because _context decides both the scheme in Url and the branch that Run
        // takes.
        if (protocol == Protocol::HttpsWithOwnCertificate) MakeCertificate();
        _socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        // The port stays zero, which lets the system pick a free one; getsockname below finds out
        // which.
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        bind(_socket, reinterpret_cast<sockaddr*>(&address), sizeof address);
        listen(_socket, 16);
        socklen_t length = sizeof address;
        getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &length);
        Url = (_context ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(ntohs(address.sin_port));
        // Started last, since Run uses the socket and the context from its first moment.
        _thread = std::thread([this] { Run(); });
    }
    // Shutting the socket down makes the waiting accept fail, which ends Run. Only after the join
    // may the socket be closed and the context freed, as the thread uses both until then.
    ~TestServer() {
        shutdown(_socket, SHUT_RDWR);
        _thread.join();
        close(_socket);
        SSL_CTX_free(_context);
    }

    std::string Url;

    // Without the word "close", a client could send its next request while the server hangs up.
    static std::string Answer(const std::string& body, const std::string& status = "200 OK") {
        return "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) +
               "\r\n\r\n" + body;
    }
    // Slips the Location header in behind the status, where Answer starts a new line anyway.
    static std::string Redirect(const std::string& url) { return Answer("", "302 Found\r\nLocation: " + url); }

private:
    void Run() {
        while (true) {
            const int connection = accept(_socket, nullptr, nullptr);
            if (connection < 0) return;
            if (_context) {
                SSL* ssl = SSL_new(_context);
                SSL_set_fd(ssl, connection);
                if (SSL_accept(ssl) == 1)
                    _handler("", [ssl](const std::string& bytes) {
                        SSL_write(ssl, bytes.data(), static_cast<int>(bytes.size()));
                    });
                SSL_free(ssl);
            } else {
                std::string request;
                char part[4096];
                while (request.find("\r\n\r\n") == request.npos) {
                    const ssize_t got = recv(connection, part, sizeof part, 0);
                    // The client hung up or failed before the blank line; the handler is then
                    // called with what has arrived.
                    if (got <= 0) break;
                    request.append(part, static_cast<size_t>(got));
                }
                // In "GET /moved HTTP/1.1" the path starts behind the first space and ends before
                // the second, giving "/moved". For an empty request npos + 1 wraps to zero and the
                // path is empty.
                const size_t path = request.find(' ') + 1;
                _handler(request.substr(path, request.find(' ', path) - path), [connection](const std::string& bytes) {
                    // Without this flag, writing to a client that has gone would raise SIGPIPE and
                    // end the test program.
                    send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL);
                });
            }
            close(connection);
        }
    }

    void MakeCertificate() {
        // SSL_write takes no flag against the signal, so it is ignored for the whole process, and
        // stays so afterwards.
        signal(SIGPIPE, SIG_IGN);  // a client that refuses it hangs up at any moment
        EVP_PKEY* key = EVP_RSA_gen(2048);
        X509* certificate = X509_new();
        X509_gmtime_adj(X509_getm_notBefore(certificate), 0);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_set_pubkey(certificate, key);
        // Signed with its own key, so no known authority vouches for it and a careful client must
        // refuse.
        X509_sign(certificate, key, EVP_sha256());
        _context = SSL_CTX_new(TLS_server_method());
        SSL_CTX_use_certificate(_context, certificate);
        SSL_CTX_use_PrivateKey(_context, key);
        // The context holds its own references to both, so these can be given back here.
        X509_free(certificate);
        EVP_PKEY_free(key);
    }

    Handler _handler;
    // Null for plain HTTP; SSL_CTX_free accepts that.
    SSL_CTX* _context = nullptr;
    int _socket;
    std::thread _thread;
};

}  // namespace morvik::engine
