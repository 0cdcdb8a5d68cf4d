#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <vector>

#include "marketdata/connection/AnswerWatch.h"
#include "marketdata/connection/Package.h"

// The questions of one session whose answers are long. A server sends what it was asked even when nobody wants it any
// more, so a line gets no more of them than it brings in good time: 16 at first, which is a page of charts, and fewer
// when it is slow. The others wait here. What was asked last goes first, of a page that asks for many in its order. Any
// thread.
class QuestionQueue {
public:
    explicit QuestionQueue(const AnswerWatch& line) : m_line(line) {}

    void add(DataPackage question);
    void addRepeated(DataPackage question);  // behind all that wait
    std::optional<DataPackage> next();       // that may go out now
    bool answer(int requestId);              // true: others wait
    void withdraw(int requestId);
    bool isOpen(int requestId) const;  // it waits, or its answer may be under way
    void clear();

private:
    struct Waiting {
        DataPackage question;
        int page = 0;  // 0: repeated
    };
    struct Sent {
        int requestId = 0;
        uint64_t quietTime = 0, busyTime = 0;  // of the line, at the sending
    };
    static constexpr size_t c_mostSent = 16;

    bool mayCome(const Sent& question) const;

    const AnswerWatch& m_line;
    mutable std::mutex m_mutex;
    std::vector<Waiting> m_waiting;  // by page, the newest last
    int m_page = 0;
    uint64_t m_addedAt = 0;
    std::vector<Sent> m_sent;
    size_t m_room = c_mostSent;
};
