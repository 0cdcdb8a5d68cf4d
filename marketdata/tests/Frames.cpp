/*
 * Reads frames from hex files, and builds and takes apart frames without the client's own code.
 * Numbers are big-endian at fixed places. A header of 17 bytes comes first, then the body, then a
 * checksum of 4 bytes over all before it, which must be written last.
 */
#include "marketdata/tests/Frames.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

#include "BuildFolders.h"

std::string frame(const std::string& name) {
    std::ifstream file(VELMORA_SOURCE_DIR "/marketdata/tests/frames/" + name + ".hex");
    if (!file)
        throw std::runtime_error("no frame " + name);
    std::string bytes, line;
    while (std::getline(file, line)) {
        // Text after # is left out; without one, find gives npos and the whole line stays.
        std::istringstream numbers(line.substr(0, line.find('#')));
        for (std::string number; numbers >> number;)
            bytes += static_cast<char>(std::stoi(number, nullptr, 16));
    }
    return bytes;
}

static void writeNumber(std::string& bytes, size_t at, size_t size, unsigned value) {
    // Highest byte first: 1001 in two bytes is 3 and 233.
    for (size_t i = 0; i < size; ++i)
        bytes[at + i] = static_cast<char>(value >> 8 * (size - 1 - i));
}

static unsigned readNumber(const std::string& bytes, size_t at, size_t size) {
    unsigned value = 0;
    // The unsigned cast keeps bytes above 127 from filling the upper bits with ones.
    for (size_t i = 0; i < size; ++i)
        value = value << 8 | static_cast<unsigned char>(bytes[at + i]);
    return value;
}

static void setChecksum(std::string& bytes) {
    unsigned sum = 0;
    for (size_t i = 0; i + 4 < bytes.size(); ++i)
        sum += static_cast<unsigned char>(bytes[i]);
    writeNumber(bytes, bytes.size() - 4, 4, sum % 256);
}

std::string frame(const std::string& name, int requestId) {
    std::string bytes = frame(name);
    writeNumber(bytes, 4, 4, requestId);
    setChecksum(bytes);
    return bytes;
}

std::string frameBody(const std::string& bytes) {
    // 21 is the header of 17 plus the checksum of 4, so the frame must have at least that many
    // bytes.
    return bytes.substr(17, bytes.size() - 21);
}

int frameMessage(const std::string& bytes) {
    return static_cast<int>(readNumber(bytes, 2, 2));
}

int frameRequest(const std::string& bytes) {
    return static_cast<int>(readNumber(bytes, 4, 4));
}

std::string makeFrame(int message, int requestId, const std::string& body) {
    std::string bytes(17, '\0');
    writeNumber(bytes, 0, 2, 1001);
    writeNumber(bytes, 2, 2, message);
    writeNumber(bytes, 4, 4, requestId);
    // The length stands twice, at 8 and 13; byte 12 stays zero.
    writeNumber(bytes, 8, 4, static_cast<unsigned>(body.size()));
    writeNumber(bytes, 13, 4, static_cast<unsigned>(body.size()));
    bytes += body + std::string(4, '\0');
    setChecksum(bytes);
    return bytes;
}
