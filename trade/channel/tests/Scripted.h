#pragma once

#include <cstring>
#include <deque>
#include <string>
#include <vector>

#include "outside/wirelux/Wirelux.h"
#include "trade/channel/Services.h"

// Takes the place of the lines: notes what is sent, and answers what it was told to.
class ScriptedChannels final : public IChannels {
public:
    ScriptedChannels() : m_real(Services().channels) { Services().channels = this; }
    ~ScriptedChannels() { Services().channels = m_real; }

    int SendAndWait(int, const char* bytes, int length, int, char** answer, int* answerLength) override {
        sent.emplace_back(bytes, length);
        if (answers.empty())
            return c_unanswered;
        *answerLength = int(answers.front().size());
        *answer = static_cast<char*>(std::memcpy(new char[*answerLength], answers.front().data(), *answerLength));
        answers.pop_front();
        return c_answered;
    }
    void FreeAnswer(int, char* answer) override { delete[] answer; }
    CString GetLastErrorText(int) override { return "no answer"; }
    uint32_t NextSerial(int) override { return 77; }
    bool Authenticate(int, const char*, const char*) override { return false; }
    uint32_t Send(int, const char*, int, IChannelReceiver*) override { return 0; }
    void Forget(int, uint32_t) override {}

    std::vector<std::string> sent;
    std::deque<std::string> answers;

private:
    IChannels* const m_real;
};

// Rows as on the wire, from a text with blanks in place of the separator.
inline std::string WireRows(std::string text) {
    for (char& c : text)
        c = c == ' ' ? '\x01' : c;
    return text + '\x01';
}
