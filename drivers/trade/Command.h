#pragma once

#include <string>
#include <vector>

#include "platform/text/CString.h"

class Session;

using Words = std::vector<CString>;  // of a line, behind the command's name; GBK

// A command that fails throws std::runtime_error, with a GBK text.
struct Command {
    const char* name;       // one word, or two: "basket send"
    const char* arguments;  // "CODE PRICE [SITE]": how many there may be is read from this; "..." is any number more
    const char* help;
    void (*run)(Session& session, const Words& words);
};

// Each file of commands makes its own known: `const Commands commands{{"buy", ...}, ...};`
struct Commands {
    Commands(std::initializer_list<Command> commands);
};

void RunCommand(Session& session, const CString& line);
std::string CommandsHelp();

Words SplitWords(const CString& line);
// Both refuse all but a plain number above 0.
int64_t WholeNumber(const CString& word);
double Price(const CString& word);
