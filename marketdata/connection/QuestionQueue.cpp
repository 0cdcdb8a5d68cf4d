#include "marketdata/connection/QuestionQueue.h"

#include <algorithm>

constexpr uint64_t c_lostAfter = 4000;                    // of quiet time
constexpr uint64_t c_longWait = 1000, c_shortWait = 500;  // of busy time
constexpr size_t c_leastRoom = 2;                         // or the line would rest between two answers
constexpr uint64_t c_betweenPages = 100;                  // a page asks for all that it shows at once

void QuestionQueue::add(DataPackage question) {
    const std::lock_guard lock(m_mutex);
    const uint64_t now = SteadyClock::Now();
    if (m_page == 0 || now > m_addedAt + c_betweenPages)
        ++m_page;
    m_addedAt = now;
    m_waiting.push_back({std::move(question), m_page});
}

void QuestionQueue::addRepeated(DataPackage question) {
    const std::lock_guard lock(m_mutex);
    m_waiting.insert(std::ranges::upper_bound(m_waiting, 0, {}, &Waiting::page), {std::move(question)});
}

bool QuestionQueue::mayCome(const Sent& question) const {
    return m_line.quietTime() < question.quietTime + c_lostAfter;
}

std::optional<DataPackage> QuestionQueue::next() {
    const std::lock_guard lock(m_mutex);
    std::erase_if(m_sent, [this](const Sent& question) { return !mayCome(question); });
    if (m_waiting.empty() || m_sent.size() >= m_room)
        return std::nullopt;
    const auto first = std::ranges::find(m_waiting, m_waiting.back().page, &Waiting::page);
    DataPackage question = std::move(first->question);
    m_waiting.erase(first);
    m_sent.push_back({question.requestId, m_line.quietTime(), m_line.busyTime()});
    return question;
}

bool QuestionQueue::answer(int requestId) {
    const std::lock_guard lock(m_mutex);
    const auto sent = std::ranges::find(m_sent, requestId, &Sent::requestId);
    if (sent == m_sent.end())
        return false;
    const uint64_t wait = m_line.busyTime() - sent->busyTime;
    if (wait > c_longWait)
        m_room = std::max(m_room / 2, c_leastRoom);
    else if (wait < c_shortWait && m_sent.size() >= m_room)
        m_room = std::min(m_room + 1, c_mostSent);
    m_sent.erase(sent);
    return !m_waiting.empty();
}

void QuestionQueue::withdraw(int requestId) {
    const std::lock_guard lock(m_mutex);
    std::erase_if(m_waiting, [&](const Waiting& waiting) { return waiting.question.requestId == requestId; });
    std::erase_if(m_sent, [&](const Sent& question) { return question.requestId == requestId; });
}

bool QuestionQueue::isOpen(int requestId) const {
    const std::lock_guard lock(m_mutex);
    return std::ranges::any_of(m_waiting,
                               [&](const Waiting& waiting) { return waiting.question.requestId == requestId; }) ||
           std::ranges::any_of(
               m_sent, [&](const Sent& question) { return question.requestId == requestId && mayCome(question); });
}

void QuestionQueue::clear() {
    const std::lock_guard lock(m_mutex);
    m_waiting.clear();
    m_sent.clear();
}
