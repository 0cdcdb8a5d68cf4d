/*
 * Gathers one request piece by piece: the descriptions of its fields go into one list and its
 * values, all as strings, into another. The two lists pair up by position, so a value that is left
 * out would shift the ones after it.
 */
#pragma once

#include <string>
#include <vector>

#include "trade/newsarbor/Newsarbor.h"

class IChannelManager;
class IChannels;

class CInformationCore final : public IInformationCore {
public:
    void Open();
    void Close();

    int IsConnected() override;
    bool IsTradeLoggedIn() override;
    void RegisterAccount(IAccount*) override {}  // the current account is asked for at each request
    CString GetCustomerNo() override;

    void ResetPacket() override;
    void SetFunctionNo(int functionNo) override { m_functionNo = functionNo; }
    void BeginPack() override {}
    // Only 'R' marks bytes, any other letter counts as text. Width and scale are dropped, since
    // the strings take any length.
    void AddField(const char* name, char type, int, int) override { m_fields.push_back({name, type == 'R'}); }
    void AddInt(int value) override { m_values.push_back(std::to_string(value)); }
    // Null becomes an empty text, so the value still takes its place in the list.
    void AddStr(const char* value) override { m_values.push_back(value ? value : ""); }
    void AddRaw(const char* bytes, int length) override { m_values.emplace_back(bytes, length); }
    void EndPack() override {}
    bool SendAndWait(int milliseconds, IInformationCallBack* callback) override;

private:
    struct Field {
        std::string name;
        bool isBinary;
    };

    void CloseLine();
    std::string ValueOf(const char* field) const;
    std::string Compose(IAccount& account) const;  // empty when it cannot be made

    IChannelManager* m_lines = nullptr;
    IChannels* m_channels = nullptr;
    int m_line = 0;
    int m_functionNo = 0;
    std::vector<Field> m_fields;
    std::vector<std::string> m_values;
};
