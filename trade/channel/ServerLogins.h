#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// How the account of each kind of server logs in, and the packets that it sends.

struct ServerLoginKind {
    enum Greeting { Packet, PlainPacket, PushMessage, Level2, Synchronisation, None };
    enum InfoFiles { NoFiles, Paths, PathsAndTree };

    int type;
    Greeting greeting;
    const char* logPrefix;
    uint16_t message = 0;
    uint16_t flags = 0;
    int32_t family = 0;
    InfoFiles files = NoFiles;
};

const ServerLoginKind* FindServerLoginKind(int accountType);  // null: it has no such login

constexpr int c_serverLoginMilliseconds = 15000;

struct ServerLoginPacket {
    uint16_t message = 0;
    uint8_t serial = 0;
    uint8_t bodyMark = 0;
    int32_t family = 0;
    int32_t reserved[2] = {};
    uint16_t descriptor = 0;  // the plain body in eights of bytes, any other as minus its length
    uint16_t flags = 0;

    std::string WithBody(std::string_view body) const;
};
static_assert(sizeof(ServerLoginPacket) == 20);

// The enciphered form where the settings ask for it, else the plain one. Empty when it cannot be enciphered.
std::string BuildServerLoginPacket(const ServerLoginKind& kind, int serverKind, int channel);
std::string BuildPushLoginMessage();
std::string BuildServerTextRequest(int family);

bool IsLoginAccepted(std::string_view answer);
std::string_view LoginAnswerBody(std::string_view answer);  // empty when it is not as long as it says

// The INI text that some servers bring goes to infopath.ini; the sections that are not known also to InfoTree.ini.
void StoreInformationPaths(std::string_view ini, bool withTree);
