/*
 * Keeps the program's arguments as GBK keys and values in one map, which Read() replaces and Get()
 * searches.
 */
#include "app/CommandLine.h"

#include <map>
#include <string>

#include "platform/text/Convert.h"

static std::map<std::string, std::string> g_words;

void commandline::Read(int argc, char** argv) {
    g_words.clear();
    for (int i = 1; i < argc; i++) {
        const std::string word = text::Utf8ToGbk(argv[i]);
        // The first equals sign divides: a=b=c gives key a with value b=c. No second byte of a GBK
        // character has this code.
        const size_t equals = word.find('=');
        if (equals == std::string::npos)
            g_words[""] = word;
        else
            g_words[word.substr(0, equals)] = word.substr(equals + 1);
    }
}

CString commandline::Get(const char* key, const char* absent) {
    const auto found = g_words.find(key);
    return found == g_words.end() ? CString(absent) : CString(found->second);
}
