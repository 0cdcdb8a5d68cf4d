#include "marketdata/connection/Package.h"

#include <zlib.h>

#include "marketdata/Log.h"
#include "marketdata/connection/WireReader.h"
#include "marketdata/connection/WireWriter.h"

int encodePackageHead(const PackageHead& head, char* out, int size) {
    if (size < c_headSize)
        return -1;
    WireWriter writer;
    writer.u16(head.tag).u16(head.msgId).u32(head.requestId).u32(head.bodyLen);
    writer.u8(head.compressed).u32(head.unzippedLen);
    memcpy(out, writer.bytes().data(), c_headSize);
    return c_headSize;
}

bool decodePackageHead(PackageHead& head, const char* in, int size) {
    if (size < c_headSize)
        return false;
    WireReader reader(in, size);
    head.tag = reader.u16();
    head.msgId = reader.u16();
    head.requestId = reader.u32();
    head.bodyLen = reader.u32();
    head.compressed = reader.u8();
    head.unzippedLen = reader.u32();
    return true;
}

int calcPackageCheckSum(const char* data, unsigned length) {
    unsigned sum = 0;
    for (unsigned i = 0; i < length; ++i)
        sum += static_cast<unsigned char>(data[i]);
    return static_cast<int>(sum & 0xFF);
}

int calcPackageCheckSumEx(const char* data, int length) {
    int sum = 0;
    for (int i = 0; i < length; ++i)
        sum += static_cast<signed char>(data[i]);
    return sum % 256;
}

// The body is written into the package itself: a login leaves no copy of its secrets behind.
static DataPackage begin(PackageHead head, size_t bodySize) {
    head.bodyLen = static_cast<uint32_t>(bodySize);
    DataPackage package;
    package.requestId = static_cast<int>(head.requestId);
    package.data.reserve(c_headSize + bodySize + c_tailSize);
    package.data.resize(c_headSize);
    encodePackageHead(head, package.data.data(), c_headSize);
    return package;
}

static void end(DataPackage& package) {
    const int sum = calcPackageCheckSum(package.data.data(), static_cast<unsigned>(package.data.size()));
    package.data += WireWriter().u32(sum).bytes();
}

DataPackage buildPackage(uint16_t msgId, int requestId, std::string_view body) {
    PackageHead head;
    head.msgId = msgId;
    head.requestId = requestId;
    DataPackage package = begin(head, body.size());
    package.data += body;
    end(package);
    return package;
}

DataPackage buildPackage(uint16_t msgId, int requestId, const google::protobuf::MessageLite& message) {
    const size_t size = message.ByteSizeLong();
    PackageHead head;
    head.msgId = msgId;
    head.requestId = requestId;
    head.unzippedLen = static_cast<uint32_t>(size);
    DataPackage package = begin(head, size);
    message.AppendToString(&package.data);
    end(package);
    return package;
}

bool unzipBody(const Package& package, std::string& buffer, std::string_view& body) {
    const PackageHead& head = package.head;
    if (!head.compressed) {
        body = {package.body, head.bodyLen};
        return true;
    }
    // zlib shrinks at most 1032 times: a larger promise is a lie and must not cost memory.
    int result = Z_DATA_ERROR;
    uLongf length = 0;
    if (head.unzippedLen <= c_maxBodyLength && head.unzippedLen / 1032 <= head.bodyLen) {
        buffer.resize(head.unzippedLen);
        length = head.unzippedLen;
        result = uncompress(reinterpret_cast<Bytef*>(buffer.data()), &length,
                            reinterpret_cast<const Bytef*>(package.body), head.bodyLen);
    }
    if (result != Z_OK || length != head.unzippedLen) {
        theLog.Error("数据解压有误！nRet[%d],nUnzipLen[%d],nZipLen[%d]", result, length, uint32_t(head.unzippedLen));
        return false;
    }
    body = buffer;
    return true;
}
