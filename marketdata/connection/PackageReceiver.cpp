#include "marketdata/connection/PackageReceiver.h"

#include <algorithm>
#include <cstring>

#include "marketdata/Log.h"
#include "marketdata/connection/WireReader.h"

constexpr size_t c_usualCapacity = 1 << 20;

PackageReceiver::Outcome PackageReceiver::recvPackage(const char* data, int length, Package& out, int& pos) {
    const bool isFirst = pos == 0;
    if ((isFirst && m_clear.exchange(false)) || m_complete)
        begin();
    if (m_broken || (!isFirst && m_clear)) {  // the rest of a chunk whose connection was closed meanwhile
        pos = length;
        return NeedMore;
    }
    if (m_received < c_headSize) {
        if (!fill(data, length, pos, c_headSize))
            return NeedMore;
        decodePackageHead(m_head, m_buffer.get(), c_headSize);
        if (m_head.bodyLen > c_maxBodyLength || (m_head.compressed && m_head.unzippedLen > c_maxBodyLength)) {
            m_broken = true;
            pos = length;
            return Broken;
        }
    }
    const size_t tailAt = c_headSize + m_head.bodyLen;
    if (!fill(data, length, pos, tailAt + c_tailSize))
        return NeedMore;

    m_complete = true;
    out.head = m_head;
    out.body = m_buffer.get() + c_headSize;
    out.checkNum = WireReader(m_buffer.get() + tailAt, c_tailSize).u32();
    if (m_head.bodyLen != 0) {
        const int sum = calcPackageCheckSum(m_buffer.get(), static_cast<unsigned>(tailAt));
        if (out.checkNum != static_cast<uint32_t>(sum)) {
            theLog.Error("数据校验失败！nCheckNum[%p],nCheckNumTemp[%d]",
                         reinterpret_cast<const void*>(uintptr_t(out.checkNum)), sum);
            return BadPackage;
        }
    }
    theLog.Debug("接收到完整包：BodyLen[%d],nRequestID[%d],nMsgID[%d]", uint32_t(m_head.bodyLen),
                 int32_t(m_head.requestId), uint16_t(m_head.msgId));
    return Complete;
}

bool PackageReceiver::fill(const char* data, int length, int& pos, size_t target) {
    const size_t count = std::min(target - m_received, static_cast<size_t>(length - pos));
    makeRoom(target);
    memcpy(m_buffer.get() + m_received, data + pos, count);
    m_received += count;
    pos += static_cast<int>(count);
    return m_received == target;
}

// A package of several megabytes gets its whole room at once, or every chunk would copy it anew.
void PackageReceiver::makeRoom(size_t size) {
    if (size <= m_capacity)
        return;
    const size_t capacity = std::max(size, c_usualCapacity);
    auto buffer = std::make_unique_for_overwrite<char[]>(capacity);
    if (m_received)
        memcpy(buffer.get(), m_buffer.get(), m_received);
    m_buffer = std::move(buffer);
    m_capacity = capacity;
}

void PackageReceiver::begin() {
    m_received = 0;
    m_head = {};
    m_complete = false;
    m_broken = false;
    if (m_capacity > c_usualCapacity) {
        m_buffer.reset();
        m_capacity = 0;
    }
}
