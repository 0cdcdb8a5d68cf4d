/*
 * Supplies the commands for waiting, steering played servers, help and quitting as rows of one
 * table, whose handlers report failure by throwing.
 */
#include <stdexcept>

#include "drivers/trade/Command.h"
#include "drivers/trade/Console.h"
#include "drivers/trade/Session.h"
#include "platform/text/Convert.h"

namespace {

void Wait(Session&, const Words& words) {
    // The condition never holds, so the time given is what ends the wait.
    console::WaitUntil([] { return false; }, static_cast<int>(WholeNumber(words[0])));
}

void Peers(Session& session, const Words& words) {
    CString line;
    for (const CString& word : words)
        line += word + " ";
    const CString answer = text::Utf8ToGbk(session.SteerServers(text::GbkToUtf8(line.Trim().Str())));
    // Thrown rather than printed, so that RunCommands notes the failure as for other commands.
    if (answer.Find("error") == 0)
        throw std::runtime_error(answer.Str());
    console::Print(answer);
}

const Commands commands{
    {"wait", "MS", "", Wait},
    {"peers", "COMMAND ...", "tells the played servers, as their control port would: peers broker orders", Peers},
    {"help", "", "", [](Session&, const Words&) { console::Print(CString(CommandsHelp()).TrimRight()); }},
    {"quit", "", "", [](Session&, const Words&) { console::End(); }},
};

}  // namespace
