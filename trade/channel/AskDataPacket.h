#pragma once

#include <cstdint>
#include <string>

#include "common/CodeInfo.h"

// A request for data on a list of securities, for the quote side of the data-source engine.
// The operations that answer a number give 0 when done and -1 when refused.
class CAskDataPacket {
public:
    static constexpr int c_snapshotKind = 1;
    static constexpr int c_pushKind = 2;

    virtual ~CAskDataPacket() = default;

    virtual void InitKind() = 0;
    bool SetTypeFromKind(int kind);  // of the packet that is there; later packets keep the stored kind

    int SetSingleCode(const char* code, uint16_t type);
    int SetCodeEntry(const CodeInfo& entry) { return SetCodeEntries(&entry, 1); }
    int SetCodeEntries(const CodeInfo* entries, int count);

    int BeginCodes(int count);
    int SetCodeAt(int index, const CodeInfo& entry);
    int SetCodeAtValues(int index, uint32_t first, uint32_t last);
    int EndCodes();

    const char* GetData() const { return m_packet.data(); }
    int GetLength() const { return int(m_packet.size()); }

protected:
    int m_kind = -1;

private:
    bool m_started = false;
    std::string m_packet;
};

class CRealTimeExtPacket : public CAskDataPacket {
public:
    void InitKind() override { m_kind = c_snapshotKind; }
};
