#pragma once

#include <map>
#include <string>
#include <vector>

// What a crashed program leaves: the dump, its log and one more file, for the address of the log server.
struct FaultReport {
    std::map<std::string, std::string> files;  // form part to path, existing files only
    std::string address;
    std::string version;
    bool ask = false;

    // strDumpPath=dump$log strExtraPath=extra strPostUrl= strVersion= strShowDlg=
    static FaultReport FromArguments(const std::vector<std::string>& arguments);

    std::string Question() const;  // names what is sent
    bool Send() const;             // the files stay
};
