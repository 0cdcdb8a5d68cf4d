/*
 * Checks in which order questions go to the server and how many may be open at a time.
 * QuestionQueue takes them with add, hands them out with next until no more may be open, and frees
 * a place with answer. AnswerWatch learns through heard what the line brings, and a slow line
 * lowers the number of open questions. Some tests use a whole session, the others play the line
 * themselves.
 */
#include "marketdata/connection/QuestionQueue.h"
#include "marketdata/tests/QuoteServerFixture.h"

namespace {

// What was given up before its turn is never asked, and the page that was opened last comes before all others, in its
// own order.
TEST_F(QuoteServerTest, AsksForOnePageOfChartsAtATimeTheNewestFirst) {
    constexpr int c_page = 16;
    connect();
    const auto openPage = [this](int id, int charts) {
        // Sets the pages apart in time, so that the later one counts as newer.
        SteadyClock::Advance(1000);
        for (const int end = id + charts; id < end; ++id)
            ASSERT_TRUE(session->requestDealTickData(id, ofToday()).ok);
    };
    openPage(0, c_page + 2);
    openPage(c_page + 2, 3);
    session->cancelDealTickDataRequest(c_page + 2);
    // Question 0 has the number first, and the others follow in the order of asking, the cancelled
    // one included, so first + next names a question.
    const int first = frameRequest(server.wait(1010));
    for (int i = 1; i < c_page; ++i)
        server.wait(1010);
    // Sixteen are open, so each answer lets one more go: 19 and 20 of the new page without the
    // cancelled 18, then 16 and 17, left from the old page.
    for (int answered = first; const int next : {c_page + 3, c_page + 4, c_page, c_page + 1}) {
        server.send(frame("deal_tick_reply", answered++));
        EXPECT_EQ(frameRequest(server.wait(1010)), first + next);
    }
    EXPECT_EQ(server.count(1010), c_page + 4);
}

TEST_F(QuoteServerTest, WhatTheLineHasLostHoldsUpNoOtherQuestion) {
    constexpr int c_page = 16;
    connect();
    for (int id = 0; id < c_page + 1; ++id)
        ASSERT_TRUE(session->requestDealTickData(id, ofToday()).ok);
    for (int i = 0; i < c_page; ++i)
        server.wait(1010);
    SteadyClock::Advance(5000);  // nothing came: none of them is on its way any more
    ASSERT_TRUE(session->requestDealTickData(100, ofToday()).ok);
    EXPECT_FALSE(server.wait(1010).empty());
    EXPECT_FALSE(server.wait(1010).empty()) << "the one that has waited longest";
}

struct LineCase {
    const char* line;
    int milliseconds, bytes;  // of each answer
    int open;                 // questions, later
};
class QuestionQueueOnALine : public testing::TestWithParam<LineCase> {};

TEST_P(QuestionQueueOnALine, AsksForWhatTheLineBringsInASecond) {
    AnswerWatch line;
    QuestionQueue questions(line);
    const auto sendAll = [&](int first) {
        for (int id = first; id < first + 100; ++id)
            questions.add({"", id});
        std::vector<int> sent;
        while (const auto question = questions.next())
            sent.push_back(question->requestId);
        return sent;
    };
    line.heard();
    const std::vector<int> page = sendAll(0);
    ASSERT_EQ(page.size(), 16u);
    for (const int id : page) {
        SteadyClock::Advance(GetParam().milliseconds);
        line.heard(GetParam().bytes);
        questions.answer(id);
    }
    EXPECT_EQ(sendAll(100).size(), GetParam().open);
}
// The fast line brings 20000 bytes in 10 ms and keeps 16 questions open. Far away, small answers
// of 500 bytes come every 200 ms, and this delay must not pass for a slow line. The slow one
// brings 13500 bytes in 300 ms, 45000 a second, and goes down to 2.
INSTANTIATE_TEST_SUITE_P(, QuestionQueueOnALine,
                         testing::Values(LineCase{"fast", 10, 20000, 16}, LineCase{"far away", 200, 500, 16},
                                         LineCase{"slow", 300, 13500, 2}),
                         [](const auto& info) { return std::to_string(info.index); });

class QuestionQueueOfAll : public testing::Test {
protected:
    // A, S and B by their urgency; T is a part of a table in the background.
    void Ask(const std::string& kinds) {
        for (const char kind : kinds) {
            m_kinds.push_back(kind);
            // The id is the index in m_kinds, by which Send finds the letter again.
            questions.add({"", int(m_kinds.size()) - 1},
                          kind == 'T' ? common::Urgency::Background : common::Urgency(std::string("ASB").find(kind)),
                          kind == 'T');
        }
    }
    std::string Send() {
        std::string sent;
        while (const auto question = questions.next()) {
            m_open.push_back(question->requestId);
            sent += m_kinds[question->requestId];
        }
        return sent;
    }
    void Answer(int milliseconds) {  // the oldest question, over a line that brings all that it can
        // 400 bytes every 10 ms are 40000 a second, so the time also sets the size: 1500 ms make
        // an answer of 60000 bytes.
        for (int passed = 0; passed < milliseconds; passed += 10) {
            SteadyClock::Advance(10);
            line.heard(400);
        }
        questions.answer(m_open.front());
        m_open.erase(m_open.begin());
    }

    AnswerWatch line;
    QuestionQueue questions{line};

private:
    std::string m_kinds;
    std::vector<int> m_open;
};

TEST_F(QuestionQueueOfAll, TheMostUrgentGoFirstAndABackgroundLeavesThemAPlace) {
    Ask("BBBBB");
    EXPECT_EQ(Send(), "B") << "the first answer tells how fast the line is";
    Ask("SA");
    EXPECT_EQ(Send(), "AS");
    for (int i = 0; i < 3; ++i)
        Answer(10);
    EXPECT_EQ(Send(), "BB");
    for (int i = 0; i < 2; ++i)
        Answer(1500);
    Ask("BBBBB");
    EXPECT_EQ(Send(), "B");
}

TEST_F(QuestionQueueOfAll, ADownloadGoesBetweenThePartsOfALongTable) {
    Ask("TTTTTTBB");
    std::string sent = Send();
    while (sent.size() < 8) {
        Answer(300);
        sent += Send();
    }
    // One B goes after every three parts, although all six parts were asked for first.
    EXPECT_EQ(sent, "TTTBTTTB");
}

TEST_F(QuestionQueueOfAll, NobodyWaitsForEverBehindWhatIsMoreUrgent) {
    Ask("AAAA");
    Send();
    for (int i = 0; i < 4; ++i)
        Answer(1500);
    Ask("BBSS");
    std::string sent;
    for (int second = 0; second < 40; ++second) {
        // Two are added in each round and one question is answered, so 80 in 40 rounds never run
        // out. Both S and both B must get through all the same.
        Ask("AA");  // more than the line brings
        sent += Send();
        Answer(1000);
    }
    EXPECT_EQ(std::ranges::count(sent, 'S'), 2);
    EXPECT_EQ(std::ranges::count(sent, 'B'), 2);
}

TEST_F(QuoteServerTest, AsksNothingAgainWhileTheLineIsBusy) {
    connect();
    const auto ask = [this] { ASSERT_TRUE(session->requestDealTickData(1, ofToday()).ok); };
    ask();
    ASSERT_FALSE(server.wait(1010).empty());
    // Belongs to no question. Its 3000 bytes every 100 ms, for ten seconds, show that the line is
    // busy, so the open question is not lost and the second ask sends nothing. Only the silence of
    // 5000 ms lets the third one go out.
    const std::string other = makeFrame(120, -1, std::string(3000, 'x'));
    for (int i = 0; i < 100; ++i) {
        SteadyClock::Advance(100);
        session->onData(other.data(), static_cast<int>(other.size()));
    }
    ask();
    SteadyClock::Advance(5000);
    ask();
    ASSERT_FALSE(server.wait(1010).empty());
    EXPECT_EQ(server.count(1010), 2);
}

}  // namespace
