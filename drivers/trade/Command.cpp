/*
 * Keeps the table of typed commands and runs lines against it. Commands objects fill the table as
 * they are constructed; RunCommand then splits a line, finds the command, checks the number of
 * words against its usage text and calls its function. Whatever goes wrong leaves as an exception
 * for the caller to show.
 */
#include "drivers/trade/Command.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <stdexcept>

namespace {

std::map<CString, Command>& AllCommands() {
    // Built on first use, so Commands objects in other files can register whatever the order in
    // which globals are initialised.
    static std::map<CString, Command> commands;
    return commands;
}

// "ACCOUNT [SITE]" needs one word and allows two. A closing "..." is not counted as needed and
// lifts the upper limit.
bool Fits(const Command& command, const Words& words) {
    const Words names = SplitWords(command.arguments);
    const bool isOpen = !names.empty() && names.back() == "...";
    const size_t needed =
        std::ranges::count_if(names, [](const CString& name) { return name[0] != '[' && name != "..."; });
    return words.size() >= needed && (isOpen || words.size() <= names.size());
}

template <class Number>
Number Positive(const CString& word) {
    Number number = 0;
    const char* end = word.GetString() + word.GetLength();
    const auto read = std::from_chars(word.GetString(), end, number);
    // The whole word must be read, so "12x" fails, as do 0, -5 and anything above INT32_MAX. The
    // negated comparison also catches a NaN.
    if (read.ec != std::errc() || read.ptr != end || !(number > 0 && number <= INT32_MAX))
        throw std::runtime_error("no number: " + word.Str());
    return number;
}

}  // namespace

Commands::Commands(std::initializer_list<Command> commands) {
    // emplace keeps the entry already there, so the first command registered under a name stays.
    for (const Command& command : commands)
        AllCommands().emplace(command.name, command);
}

void RunCommand(Session& session, const CString& line) {
    Words words = SplitWords(line);
    if (words.empty() || words[0][0] == '#')
        return;
    // A two-word name goes before a one-word name: "basket add X 100" runs "basket add" with X and
    // 100.
    const int nameWords = words.size() > 1 && AllCommands().contains(words[0] + " " + words[1]) ? 2 : 1;
    const auto found = AllCommands().find(nameWords == 2 ? words[0] + " " + words[1] : words[0]);
    if (found == AllCommands().end())  // not repeated: it may be a password typed too early
        throw std::runtime_error("unknown command; try help");
    const Command& command = found->second;
    words.erase(words.begin(), words.begin() + nameWords);
    if (!Fits(command, words))
        throw std::runtime_error(std::string("usage: ") + command.name + " " + command.arguments);
    command.run(session, words);
}

std::string CommandsHelp() {
    CString help;
    for (const auto& [name, command] : AllCommands())
        help.AppendFormat("  %-36s %s\n", name + " " + command.arguments, command.help);
    return help.Str();
}

Words SplitWords(const CString& line) {
    Words words;
    int place = 0;
    // Tokenize skips runs of separators, so an empty word can only mean the end of the line.
    for (CString word = line.Tokenize(" \t\r", place); !word.IsEmpty(); word = line.Tokenize(" \t\r", place))
        words.push_back(word);
    return words;
}

int64_t WholeNumber(const CString& word) {
    return Positive<int64_t>(word);
}

double Price(const CString& word) {
    return Positive<double>(word);
}
