/*
 * Packs and unpacks the frames of the message and analysis servers. buildInfoPackage() joins head,
 * body and checksum; on the way in, add() collects chunks and next() cuts at most one package off
 * the front per call, so it is to be called until it returns NeedMore.
 */
#include "marketdata/information/InfoPackage.h"

#include "marketdata/Log.h"
#include "marketdata/connection/Package.h"
#include "marketdata/connection/WireReader.h"
#include "marketdata/connection/WireWriter.h"

constexpr uint16_t c_tag = 1001;
// 2 tag, 2 message, 8 request id, 4 body length, 1 compression flag, 4 unpacked length: 21 bytes.
constexpr size_t c_infoHeadSize = 21;
constexpr uint32_t c_longestBody = 16u << 20;

std::string buildInfoPackage(uint16_t message, uint64_t requestId, std::string_view body) {
    const auto length = static_cast<uint32_t>(body.size());
    WireWriter head;
    head.u16(c_tag).u16(message).u32(static_cast<uint32_t>(requestId >> 32)).u32(static_cast<uint32_t>(requestId));
    // Sent uncompressed: the flag is 0 and both lengths are the same.
    head.u32(length).u8(0).u32(length);
    std::string package;
    package.reserve(c_infoHeadSize + length + c_tailSize);  // growing would leave a copy of a login behind
    package.append(head.bytes()).append(body);
    package += WireWriter().u32(calcPackageCheckSum(package.data(), static_cast<unsigned>(package.size()))).bytes();
    return package;
}

void InfoReceiver::add(std::string_view bytes) {
    // Taken up here, so that m_held is touched by the reader thread alone while clear() may come
    // from another.
    if (m_clear.exchange(false)) {
        m_held.clear();
        m_broken = false;
    }
    if (!m_broken)
        m_held.append(bytes);
}

static bool hasRightSum(std::string_view package) {
    const size_t tailAt = package.size() - c_tailSize;
    const int sent = WireReader(package.data() + tailAt, c_tailSize).i32();
    const int sum = calcPackageCheckSumEx(package.data(), static_cast<int>(tailAt));
    if (tailAt == c_infoHeadSize || sent == sum)
        return true;
    theLog.Error("数据校验失败！nCheckNum[%d],nCheckNumTemp[%d]", sent, sum);
    return false;
}

InfoReceiver::Outcome InfoReceiver::next(InfoPackage& out) {
    if (m_held.size() < c_infoHeadSize)
        return NeedMore;
    // The head is read afresh on each call, since nothing is cut off while the package is
    // incomplete.
    WireReader reader(m_held.data(), m_held.size());
    Package package;
    PackageHead& head = package.head;
    head.tag = reader.u16();
    out.message = reader.u16();
    out.requestId = reader.u64();
    head.bodyLen = reader.u32();
    head.compressed = reader.u8();
    head.unzippedLen = reader.u32();
    package.body = reader.at();
    // Checked before waiting for the body, or a wrong length could make m_held grow by gigabytes.
    if (head.bodyLen > c_longestBody || (head.compressed && head.unzippedLen > c_longestBody)) {
        m_broken = true;
        m_held.clear();
        return Broken;
    }
    const size_t size = c_infoHeadSize + head.bodyLen + c_tailSize;
    if (m_held.size() < size)
        return NeedMore;

    std::string buffer;
    std::string_view body;
    const bool good = hasRightSum({m_held.data(), size}) && unzipBody(package, buffer, body);
    if (good)
        theLog.Debug("接收到完整包：BodyLen[%d],nRequestID[%lld],nMsgID[%d]", body.size(), out.requestId, out.message);
    // Copied before the erase, because the view may point into m_held.
    out.body = body;
    m_held.erase(0, size);
    return good ? Complete : BadPackage;
}
