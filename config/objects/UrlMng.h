#pragma once

#include <atomic>
#include <map>
#include <string>

#include "config/UrlMng.h"

class CUrlMng final : public IUrlMng {
public:
    CUrlMng();

    std::string GetApiUrl(std::string text) override { return Expand(std::move(text), m_api); }
    const char* GetApiUrlText(const std::string& name) override { return Text(m_api, name); }
    std::string GetWebUrl(std::string text) override { return Expand(std::move(text), m_web); }
    const char* GetWebUrlText(const std::string& name) override { return Text(m_web, name); }
    void SwitchToBackupBase() override;

private:
    // A text that was handed out stays where it is, also after a switch: other threads may still read it.
    struct Address {
        std::string primary;
        std::string backup;
    };
    using List = std::map<std::string, Address>;

    static List Load(class XmlHelper& file, const char* path);
    std::string Expand(std::string text, const List& list) const;
    const char* Text(const List& list, const std::string& name) const;

    List m_api;
    List m_web;
    std::atomic<bool> m_backup = false;
};
