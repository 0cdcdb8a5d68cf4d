#pragma once

#include <sys/types.h>

#include <string>

// The servers played on this machine, started for this program alone and ended with it.
class Peers {
public:
    explicit Peers(const std::string& installation);  // where they write their ports
    ~Peers();

private:
    Peers(const Peers&) = delete;

    pid_t m_process = -1;
    int m_output = -1;
};
