#pragma once

#include <string>

// Service addresses by name: API for data services, WEB for pages. An address may name another of its list in
// braces: "{Base}/news". Texts stay valid until the next SwitchToBackupBase.
class IUrlMng {
public:
    virtual std::string GetApiUrl(std::string text) = 0;  // the text with its references filled in
    virtual const char* GetApiUrlText(const std::string& name) = 0;
    virtual std::string GetWebUrl(std::string text) = 0;
    virtual const char* GetWebUrlText(const std::string& name) = 0;
    virtual void SwitchToBackupBase() = 0;

protected:
    ~IUrlMng() = default;
};
