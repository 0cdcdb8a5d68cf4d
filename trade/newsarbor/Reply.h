/*
 * Keeps the bytes of one answer together with the file name of its request, both fixed at
 * construction. The interface's destructor is protected, so a callback that is given the reply
 * cannot delete it through that pointer.
 */
#pragma once

#include <string>

#include "trade/newsarbor/Newsarbor.h"

class CInformationReply final : public IInformationReply {
public:
    CInformationReply(std::string body, std::string fileName)
        : m_body(std::move(body)), m_fileName(std::move(fileName)) {}

    int FunctionNo() const;  // 0: no message

    char* GetBody(int& size) override;
    bool CheckResult(const char* body, int size) override;
    bool SaveAttachment(const char* body, int size, const char* folder, CString& path) override;
    bool GetBlockMap(const char* body, int size, CMap<int, int, CString, const CString&>& names) override;
    bool GetBlockCodes(const char* body, int size, CArray<common::CodeID>& codes) override;

private:
    // FunctionNo and GetBody read this one; the other methods use the body they are given.
    const std::string m_body;
    const std::string m_fileName;  // the request's: the server has no say in where its bytes are written
};
