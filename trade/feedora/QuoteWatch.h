#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "common/CodeInfo.h"
#include "trade/feedora/Sinks.h"

// The codes that one sink wants from one source, and what it has been told of them.
class CQuoteWatch {
public:
    const std::vector<CodeInfo>& Keys() const { return m_keys; }

    // A snapshot request replaces the codes and stops the pushes; a push request starts them. True: the source must
    // be asked anew, and what is known is forgotten.
    bool Request(uint16_t type, const std::vector<CodeInfo>& keys);
    void Update(const CodeInfo& key, std::string record);
    void Tell(CSinks& sinks, int sink);  // the snapshot, later what has changed, if anything

private:
    struct Row {
        std::string newest;
        std::string told;
    };

    std::vector<CodeInfo> m_keys;
    std::unordered_map<CodeInfo, Row> m_rows;
    bool m_snapshotDue = false;
    bool m_pushing = false;
};
