/*
 * Decides which waiting question may go out next and how many may be unanswered at a time. add()
 * puts questions into m_waiting, next() moves one to m_sent, and answer() or withdraw() takes it
 * out there. The time that an answer took widens or narrows the room for the following ones. The
 * public methods take the mutex themselves, while the private helpers expect it to be held.
 */
#include "marketdata/connection/QuestionQueue.h"

#include <algorithm>

using common::Urgency;

constexpr uint64_t c_lostAfter = 4000;                    // of quiet time
constexpr uint64_t c_longWait = 1000, c_shortWait = 500;  // of busy time
constexpr uint64_t c_shortBackgroundWait = 200;           // a short answer says little about the long ones behind it
constexpr size_t c_leastRoom = 2;                         // or the line would rest between two answers
constexpr uint64_t c_betweenPages = 100;                  // a page asks for all that it shows at once
// By urgency. What is more urgent may never end: after this time one of the others goes in between.
constexpr uint64_t c_longestPause[] = {0, 5000, 10000};
constexpr int c_mostInRow = 3;  // or a download would be given up behind a table of the whole market

void QuestionQueue::add(DataPackage question, Urgency urgency, bool isRepeated) {
    const std::lock_guard lock(m_mutex);
    const uint64_t now = SteadyClock::Now();
    // The pause of an urgency counts from here when none of it was sent or waiting; otherwise a
    // long idle time would make its first question look held up at once.
    if (countSent(urgency) == 0 && findFirst(urgency) == m_waiting.end())
        m_servedAt[size_t(urgency)] = now;
    if (urgency != Urgency::Awaited)
        return m_waiting.push_back({std::move(question), urgency, isRepeated});
    // Each question moves m_addedAt on, so a page lasts as long as its questions follow one
    // another within 100. Questions at 0, 80 and 160 share a page, and one at 300 opens the next.
    if (m_page == 0 || now > m_addedAt + c_betweenPages)
        ++m_page;
    m_addedAt = now;
    m_waiting.push_back({std::move(question), urgency, isRepeated, m_page});
}

// An answer is given up once the line's quiet time has grown by 4000 since the sending, so a line
// that is busy with other answers loses nothing.
bool QuestionQueue::mayCome(const Sent& question) const {
    return m_line.quietTime() < question.quietTime + c_lostAfter;
}

size_t QuestionQueue::countSent(Urgency urgency) const {
    return std::ranges::count(m_sent, urgency, &Sent::urgency);
}

void QuestionQueue::forgetLost() {
    std::erase_if(m_sent, [this](const Sent& question) {
        if (mayCome(question))
            return false;
        // The pause starts anew with the loss, as it does with an answer; without this isHeldUp()
        // could be true at once, since the lost question no longer counts as sent.
        m_servedAt[size_t(question.urgency)] = SteadyClock::Now();
        return true;
    });
}

QuestionQueue::Place QuestionQueue::findFirst(Urgency urgency) {
    Place first = m_waiting.end();
    for (Place place = m_waiting.begin(); place != m_waiting.end(); ++place) {
        // The strict comparison keeps the earliest question within a page. Those that nobody
        // awaits all have page 0, so the first to come wins.
        if (place->urgency == urgency && (first == m_waiting.end() || place->page > first->page))
            first = place;
    }
    return first;
}

QuestionQueue::Place QuestionQueue::findBackground() {
    const auto find = [this](bool isRepeated) {
        return std::ranges::find_if(m_waiting, [&](const Waiting& waiting) {
            return waiting.urgency == Urgency::Background && waiting.isRepeated == isRepeated;
        });
    };
    const Place repeated = find(true), other = find(false);
    // When only one sort waits, that sort is taken whatever the row; when neither does, both
    // places are the end.
    return other == m_waiting.end() || (repeated != m_waiting.end() && m_repeatedInRow < c_mostInRow) ? repeated
                                                                                                      : other;
}

// One question of this urgency under way is enough to end the hold-up, so only one at a time gets
// ahead by it.
bool QuestionQueue::isHeldUp(Urgency urgency) const {
    return countSent(urgency) == 0 &&
           SteadyClock::Now() >= m_servedAt[size_t(urgency)] + c_longestPause[size_t(urgency)];
}

// A full line sends nothing, not even what is held up. Then come the held up ones, which pass over
// the more urgent, then the awaited, the shown and last the background.
QuestionQueue::Place QuestionQueue::findNext() {
    if (m_sent.size() >= m_room)
        return m_waiting.end();
    if (const Place first = findFirst(Urgency::Shown); first != m_waiting.end() && isHeldUp(Urgency::Shown))
        return first;
    if (const Place first = findBackground(); first != m_waiting.end() && isHeldUp(Urgency::Background))
        return first;
    for (const Urgency urgency : {Urgency::Awaited, Urgency::Shown}) {
        if (const Place first = findFirst(urgency); first != m_waiting.end())
            return first;
    }
    // With a room of 2, a background question goes out only when nothing else is under way. One
    // that is held up was taken above and is not bound by this.
    const bool hasRoom = m_sent.size() + 1 < m_room && countSent(Urgency::Background) < m_backgroundRoom;
    return hasRoom ? findBackground() : m_waiting.end();
}

std::optional<DataPackage> QuestionQueue::next() {
    const std::lock_guard lock(m_mutex);
    forgetLost();
    const Place next = findNext();
    if (next == m_waiting.end())
        return std::nullopt;
    if (next->urgency == Urgency::Background)
        m_repeatedInRow = next->isRepeated ? m_repeatedInRow + 1 : 0;
    DataPackage question = std::move(next->question);
    m_sent.push_back({question.requestId, next->urgency, m_line.quietTime(), m_line.busyTime()});
    // The erasure comes last, as it invalidates the place that the lines above still read.
    m_waiting.erase(next);
    return question;
}

bool QuestionQueue::answer(int requestId) {
    const std::lock_guard lock(m_mutex);
    const auto sent = std::ranges::find(m_sent, requestId, &Sent::requestId);
    if (sent == m_sent.end())
        return false;
    const uint64_t wait = m_line.busyTime() - sent->busyTime;
    // A wait above 1000 halves the room, for example 16 to 8. One below shortWait adds a place,
    // but only if the room was fully used, as a half empty line proves nothing about a larger one.
    // Anything between leaves it alone.
    const auto follow = [wait](size_t& room, size_t least, size_t taken, uint64_t shortWait) {
        if (wait > c_longWait)
            room = std::max(room / 2, least);
        else if (wait < shortWait && taken >= room)
            room = std::min(room + 1, c_mostSent);
    };
    // The answered question must still be in m_sent here, or a full line would count one too few
    // and the room would never grow.
    follow(m_room, c_leastRoom, m_sent.size(), c_shortWait);
    if (sent->urgency == Urgency::Background)
        follow(m_backgroundRoom, 1, countSent(Urgency::Background), c_shortBackgroundWait);
    m_servedAt[size_t(sent->urgency)] = SteadyClock::Now();
    m_sent.erase(sent);
    return !m_waiting.empty();
}

void QuestionQueue::withdraw(int requestId) {
    const std::lock_guard lock(m_mutex);
    // A question that still waits is dropped without a trace, as it never took any room; only one
    // already sent needs the steps below.
    std::erase_if(m_waiting, [&](const Waiting& waiting) { return waiting.question.requestId == requestId; });
    const auto sent = std::ranges::find(m_sent, requestId, &Sent::requestId);
    if (sent == m_sent.end())
        return;
    if (sent->urgency == Urgency::Background)
        m_repeatedInRow = c_mostInRow;  // its turn is the next one's
    m_sent.erase(sent);
}

// A lost question is judged here by mayCome(), as the entry itself stays in m_sent until next()
// clears it out.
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
    // Background questions begin with one at a time again, while m_room keeps what was learnt
    // about the line.
    m_backgroundRoom = 1;
}
