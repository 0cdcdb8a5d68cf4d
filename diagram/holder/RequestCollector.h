#pragma once

#include <string>
#include <vector>

#include "diagram/foundation/RegionNode.h"

// What a diagram reports while it is asked for its data. Nobody reads it back; it lives as long as the question.
class CRequestCollector final : public IRequestCollector {
public:
    int AddRequest(const void* request, int length) override {
        const char* bytes = static_cast<const char*>(request);
        m_requests.emplace_back(bytes && length > 0 ? std::string(bytes, length) : std::string());
        return 1;
    }
    void Release() override { delete this; }
    int Reserved2(void*, void*) override { return 0; }

private:
    std::vector<std::string> m_requests;
};
