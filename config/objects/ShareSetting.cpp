#include "config/objects/ShareSetting.h"

#include <cstring>

#include "config/core/MyXmlDocument.h"
#include "helpers/text/Elements.h"
#include "platform/system/Files.h"
#include "platform/text/Gbk.h"

namespace {

void TakeText(const TiXmlElement* element, const char* name, char* field, size_t size) {
    if (!element->Attribute(name))
        return;
    std::memset(field, 0, size);
    text::Copy(field, size, TextOf(element, name).Str());
}

void TakeInt(const TiXmlElement* element, const char* name, int32_t& field) {
    if (element->Attribute(name))
        field = IntOf(element, name);
}

}  // namespace

int CShareSetting::Load(const CString& path) {
    std::string content;
    if (!files::Read(path.Str(), content))
        return -1;
    CMyXmlDocument document;
    if (!document.LoadFromText(content))
        return -4;
    if (document.RootElement()->ValueStr() != "config")
        return -2;
    const TiXmlElement* server = document.RootElement()->FirstChildElement("server");
    if (!server)
        return -3;
    const TiXmlElement* proxy = server->FirstChildElement("proxy");
    if (!proxy)
        return 0;
    TakeText(proxy, "user_name", m_proxy.user_name, sizeof m_proxy.user_name);
    TakeText(proxy, "user_pswd", m_proxy.user_pswd, sizeof m_proxy.user_pswd);
    TakeText(proxy, "ip", m_proxy.ip, sizeof m_proxy.ip);
    TakeInt(proxy, "port", m_proxy.port);
    TakeInt(proxy, "type", m_proxy.type);
    TakeInt(proxy, "enable", m_proxy.enable);
    TakeInt(proxy, "use_channel", m_proxy.use_channel);
    if (m_proxy.type < 0 || m_proxy.type > 2)
        m_proxy.type = 0;
    m_proxy.enable = m_proxy.enable != 0;
    return 0;
}

int CShareSetting::GetProxy(ShareProxy* out) {
    *out = m_proxy;
    return 0;
}
