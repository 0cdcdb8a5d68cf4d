#pragma once

#include <string>

// A frame of tests/frames by its name: bytes written by hand, apart from the code of client and servers.
std::string frame(const std::string& name);

// The same frame under another request id, with its checksum set right.
std::string frame(const std::string& name, int requestId);

std::string frameBody(const std::string& bytes);
int frameMessage(const std::string& bytes);
int frameRequest(const std::string& bytes);

// A frame around a body, made without the client's framing code.
std::string makeFrame(int message, int requestId, const std::string& body);
