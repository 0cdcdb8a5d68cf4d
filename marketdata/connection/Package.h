#pragma once

#include <google/protobuf/message_lite.h>

#include <cstdint>
#include <string>
#include <string_view>

// What travels between the quote servers and the client: a header of 17 bytes, the body, a checksum of 4 bytes.

#pragma pack(push, 1)
struct PackageHead {
    uint16_t tag = 1001;
    uint16_t msgId = 0;
    uint32_t requestId = 0;  // a reply carries that of its request
    uint32_t bodyLen = 0;
    uint8_t compressed = 0;  // not 0: the body is a zlib stream
    uint32_t unzippedLen = 0;
};
#pragma pack(pop)
static_assert(sizeof(PackageHead) == 17);

constexpr int c_headSize = sizeof(PackageHead);
constexpr int c_tailSize = 4;

// The property table of all securities has some 15 MB. A header that promises more is damaged.
constexpr uint32_t c_maxBodyLength = 64u << 20;

// One received package. The body stands in the receiver's buffer until that is fed again.
struct Package {
    PackageHead head;
    const char* body = nullptr;
    uint32_t checkNum = 0;
};

// A built package that can be sent more than once.
struct DataPackage {
    std::string data;
    int requestId = 0;
};

int encodePackageHead(const PackageHead& head, char* out, int size);  // bytes written, -1 when they do not fit
bool decodePackageHead(PackageHead& head, const char* in, int size);

int calcPackageCheckSum(const char* data, unsigned length);  // 0 to 255
int calcPackageCheckSumEx(const char* data, int length);     // -255 to 255, of the message servers' packages

DataPackage buildPackage(uint16_t msgId, int requestId, std::string_view body = {});
DataPackage buildPackage(uint16_t msgId, int requestId, const google::protobuf::MessageLite& message);

// The plain body of a package: in `buffer` when it came compressed. False, and logged, when it cannot be unpacked.
bool unzipBody(const Package& package, std::string& buffer, std::string_view& body);
