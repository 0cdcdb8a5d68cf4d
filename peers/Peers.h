#pragma once

#include <memory>
#include <string>

#include "peers/market/Clock.h"
#include "peers/market/Securities.h"

namespace peers {

// Ports of the servers; 0 takes a free one.
struct Ports {
    int quote = 9101, secondQuote = 9102, block = 9103, extended = 9104, web = 9105, control = 9106;
    int message = 9107, analysis = 9108;
    int gateway = 9109, packets = 9110;

    static Ports Free() { return {0, 0, 0, 0, 0, 0, 0, 0, 0, 0}; }
};

struct Options {
    Ports ports;
    Moment start;
    std::string keptFile;  // for what users change; empty: nothing is kept
    std::string release;   // the folder of a release that is offered; empty: none
    int late = 0;          // milliseconds that every answer waits
    MarketSize size = MarketSize::Small;
};

// All servers that the client talks to, on one thread.
class Peers {
public:
    explicit Peers(const Options& options);  // throws when a port is taken
    ~Peers();
    const Ports& TakenPorts() const;

    void Run();  // until Stop, which any thread may call
    void Stop();
    // A line of the control port, told from another thread while Run runs.
    std::string Command(const std::string& line);

private:
    struct All;
    std::unique_ptr<All> m_all;
};

}  // namespace peers
