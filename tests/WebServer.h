#pragma once

#include "TempFolder.h"

#include <fstream>

#include <netinet/in.h>
#include <signal.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

/// A socket that listens on a free port of the loopback interface.
struct Listener {
    Listener() : Socket(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t size = sizeof address;
        if (bind(Socket, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(Socket, 64) != 0 ||
            getsockname(Socket, reinterpret_cast<sockaddr*>(&address), &size) != 0)
            throw std::runtime_error("Can't listen on loopback.");
        Port = std::to_string(ntohs(address.sin_port));
    }
    Listener(const Listener&) = delete;
    ~Listener() { close(Socket); }

    int Socket;
    std::string Port;
};

/// Runs a program until this object is destroyed or the test ends.
class ChildProcess {
public:
    /// `environment` is "NAME=value".
    explicit ChildProcess(const std::vector<std::string>& command, const std::string& environment = "") {
        std::vector<char*> words;
        for (const char* word : {"setpriv", "--pdeathsig", "TERM"}) words.push_back(const_cast<char*>(word));
        for (const std::string& word : command) words.push_back(const_cast<char*>(word.c_str()));
        words.push_back(nullptr);
        char* variables[] = {const_cast<char*>(environment.c_str()), nullptr};
        if (posix_spawnp(&m_process, words[0], nullptr, nullptr, words.data(), variables) != 0)
            throw std::runtime_error("Can't start " + command[0]);
    }
    ChildProcess(const ChildProcess&) = delete;
    ~ChildProcess() { Stop(); }

    void Stop() {
        const pid_t process = std::exchange(m_process, 0);
        if (process == 0) return;
        do { // a program that is still starting may miss the signal
            kill(process, SIGTERM);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        } while (waitpid(process, nullptr, WNOHANG) == 0);
    }

private:
    pid_t m_process = 0;
};

/// Creates certificate.pem and key.pem for "localhost".
inline void MakeCertificate(const TempFolder& folder) {
    const std::string command =
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj /CN=localhost "
        "-addext subjectAltName=DNS:localhost -keyout " +
        folder / "key.pem" + " -out " + folder / "certificate.pem" + " 2>/dev/null";
    if (std::system(command.c_str()) != 0) throw std::runtime_error("Failed: " + command);
}

/// A real web server on the loopback interface, with its own folder, ports and certificate for "localhost".
class WebServer {
public:
    /// `locations` are blocks of the server's configuration. All other paths are files in Folder.
    explicit WebServer(const std::string& locations = "") {
        MakeCertificate(Folder);
        WriteConfiguration(locations);
        // The server inherits our sockets, so no other process can take the ports, and the first request needn't wait
        // for the server to start.
        const std::string sockets =
            "NGINX=" + std::to_string(m_httpListener.Socket) + ";" + std::to_string(m_httpsListener.Socket) + ";";
        m_process.emplace(std::vector<std::string>{"/usr/sbin/nginx", "-p", Folder.Path, "-e", Folder / "error.log",
                                                   "-c", Folder / "nginx.conf"},
                          sockets);
    }

    std::string Url(const std::string& path) const { return "http://localhost:" + m_httpListener.Port + path; }
    std::string SecureUrl(const std::string& path, const std::string& host = "localhost") const {
        return "https://" + host + ":" + m_httpsListener.Port + path;
    }
    std::string Certificate() const { return Folder / "certificate.pem"; }

    /// Closes all connections.
    void Stop() { m_process->Stop(); }

    TempFolder Folder;

private:
    void WriteConfiguration(const std::string& locations) const {
        std::ofstream text(Folder / "nginx.conf");
        text << "load_module /usr/lib/nginx/modules/ngx_http_echo_module.so;\n"
                "daemon off; user root; pid pid; events {}\n"
                "http { access_log off; client_max_body_size 0; default_type text/plain; root .;\n";
        for (const char* folder : {"client_body", "proxy", "fastcgi", "uwsgi", "scgi"})
            text << folder << "_temp_path " << folder << ";\n";
        text << "server { listen 127.0.0.1:" << m_httpListener.Port << "; listen 127.0.0.1:" << m_httpsListener.Port
             << " ssl; ssl_certificate certificate.pem; ssl_certificate_key key.pem;\n"
             << locations << "} }\n";
    }

    Listener m_httpListener, m_httpsListener;
    std::optional<ChildProcess> m_process;
};
