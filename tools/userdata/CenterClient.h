#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "trade/newsarbor/Newsarbor.h"

// The requests for one customer's files and blocks at the center server. Each blocks for up to ten seconds.
class CCenterClient final : private IInformationCallBack {
public:
    using Blocks = std::map<int, CString>;  // names by the server's ids
    using Codes = std::vector<common::CodeID>;

    CCenterClient(IInformationCore& core, CString customer) : m_core(core), m_customer(std::move(customer)) {}

    const CString& Customer() const { return m_customer; }

    bool SendFileUpload(const std::string& saveName, const std::string& extension, const std::string& bytes);
    // Answers where in the folder it lies: under its name plus one more extension.
    std::optional<CString> DownloadFile(const std::string& folder, const std::string& saveName,
                                        const std::string& extension);
    std::optional<Blocks> QueryServerBlocks();
    bool SendBlockList(const CString& list);  // "0-new name,7-known name,"
    bool SendBlockCodes(int id, const Codes& codes);
    std::optional<Codes> QueryBlockCodes(int id);

private:
    struct Field {
        const char* name;
        std::string value;
        bool isRaw = false;
    };
    using Reader = std::function<bool(IInformationReply& reply, const char* body, int size)>;

    bool Ask(int functionNo, const std::vector<Field>& fields, Reader reader = &IInformationReply::CheckResult);
    void OnInformationReply(IInformationReply* reply, int functionNo) override;

    IInformationCore& m_core;
    const CString m_customer;
    Reader m_reader;
    bool m_isAnswered = false;
};
