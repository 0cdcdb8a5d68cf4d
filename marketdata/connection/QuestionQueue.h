#pragma once

#include <array>
#include <cstdint>
#include <mutex>
#include <optional>
#include <vector>

#include "common/Urgency.h"
#include "marketdata/connection/AnswerWatch.h"
#include "marketdata/connection/Package.h"

// The questions of one session whose answers are long. A server sends what it was asked even when nobody wants it any
// more, and no answer overtakes another, so a line gets no more of them than it brings in good time: 16 at first, which
// is a page of charts, and fewer when it is slow. The others wait here, and the most urgent go first: of those that
// somebody waits for the page that was asked for last, in its own order, all others in the order of their coming. Those
// in the background begin with one at a time and never take the line's last place; among them the parts of a table that
// is asked for again and again go three to one other. Any thread.
class QuestionQueue {
public:
    explicit QuestionQueue(const AnswerWatch& line) : m_line(line) {}

    void add(DataPackage question, common::Urgency urgency = common::Urgency::Awaited, bool isRepeated = false);
    std::optional<DataPackage> next();  // that may go out now
    bool answer(int requestId);         // true: others wait
    void withdraw(int requestId);
    bool isOpen(int requestId) const;  // it waits, or its answer may be under way
    void clear();

private:
    struct Waiting {
        DataPackage question;
        common::Urgency urgency;
        bool isRepeated;
        int page = 0;  // 0: of none
    };
    struct Sent {
        int requestId = 0;
        common::Urgency urgency;
        uint64_t quietTime = 0, busyTime = 0;  // of the line, at the sending
    };
    using Place = std::vector<Waiting>::iterator;
    static constexpr size_t c_mostSent = 16;

    bool mayCome(const Sent& question) const;
    size_t countSent(common::Urgency urgency) const;
    void forgetLost();
    Place findFirst(common::Urgency urgency);
    Place findBackground();
    bool isHeldUp(common::Urgency urgency) const;
    Place findNext();

    const AnswerWatch& m_line;
    mutable std::mutex m_mutex;
    std::vector<Waiting> m_waiting;  // in the order of their coming
    int m_page = 0;
    uint64_t m_addedAt = 0;
    std::vector<Sent> m_sent;
    size_t m_room = c_mostSent, m_backgroundRoom = 1;
    int m_repeatedInRow = 0;               // of those in the background
    std::array<uint64_t, 3> m_servedAt{};  // by urgency: the last answer, or when the first began to wait
};
