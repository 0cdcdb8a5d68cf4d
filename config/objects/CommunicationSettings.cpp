#include <cstring>

#include "config/core/Entry.h"
#include "config/core/Secret.h"
#include "config/objects/Communication.h"
#include "config/objects/Services.h"
#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {
constexpr int c_shortestHeartBeat = 10000;
}

int CQxCommunication::GetAutoChooseBest() {
    return m_file->GetInt("//AutoChooseBest", "auto", c_settingAbsent);
}

int CQxCommunication::SetAutoChooseBest(int value) {
    return GetAutoChooseBest() == value || m_file->SetInt("//AutoChooseBest", "auto", value);
}

int CQxCommunication::GetAutoChooseAlways() {
    return m_file->GetInt("//AutoChooseBest", "always", c_settingAbsent);
}

int CQxCommunication::GetConnectTimeOut() {
    return m_file->GetInt("//Quote/ConnectTimeOut", "value", 0);
}

int CQxCommunication::GetHeartBeat(int serviceId) {
    const CString name = service::Name(serviceId);
    const int value = name.IsEmpty() ? 0 : m_file->GetInt("//" + name + "/HeartBeat", "value", c_shortestHeartBeat);
    return max(value, c_shortestHeartBeat);
}

int CQxCommunication::GetSwitch(int serviceId) {
    const CString name = service::Name(serviceId);
    return name.IsEmpty() ? 0 : m_file->GetInt("//Switch/" + name, "value", c_settingAbsent);
}

void CQxCommunication::GetAllSwitches(CMap<int, int, int, int>* out) {
    for (const TiXmlElement* item : ChildrenOf(m_file->FindNode("//Switch"))) {
        if (const int id = service::Id(item->Value()))
            out->SetAt(id, IntOf(item, "value"));
    }
}

int CQxCommunication::GetSaveAccount() {
    return m_file->GetInt("//Account/SaveAccount", "value", c_settingAbsent);
}

int CQxCommunication::SetSaveAccount(int value) {
    return GetSaveAccount() == value || m_file->SetInt("//Account/SaveAccount", "value", value);
}

int CQxCommunication::GetHideAccount() {
    return m_file->GetInt("//Account/HideAccount", "value", c_settingAbsent);
}

int CQxCommunication::SetHideAccount(int value) {
    return GetHideAccount() == value || m_file->SetInt("//Account/HideAccount", "value", value);
}

int CQxCommunication::GetSupportDynamicKey() {
    return m_file->GetInt("//SupportDynamicKey", "value", c_settingAbsent);
}

int CQxCommunication::GetDynamicKeyValidate() {
    return m_file->GetInt("//DynamicKeyValidate", "value", c_settingAbsent);
}

int CQxCommunication::GetInfoConnType() {
    return m_file->GetInt("//InfoConnType", "value", c_settingAbsent);
}

int CQxCommunication::GetGreenWaySwitch() {
    return m_file->GetInt("//GreenWay", "switch", c_settingAbsent);
}

int CQxCommunication::GetMainConnect() {
    return service::Id(m_file->GetString("//MainConnect", "value"));
}

int CQxCommunication::GetProxy(ProxyInfo* out) {
    if (!out)
        return 0;
    if (const TiXmlElement* green = m_file->FindNode("//GreenWay")) {
        text::Copy(out->greenWayIp, TextOf(green, "IP").Str());
        out->greenWayPort = IntOf(green, "port");
    }
    const TiXmlElement* proxy = m_file->FindNode("//Proxy");
    if (!proxy)
        return 0;
    out->useChannel = IntOf(proxy, "useChannel");
    out->enable = IntOf(proxy, "enable");
    const TiXmlElement* address = proxy->FirstChildElement();
    if (!address)
        return 0;
    out->proxyType = IntOf(address, "type");
    out->proxyPort = IntOf(address, "port");
    text::Copy(out->proxyIp, TextOf(address, "IP").Str());
    text::Copy(out->userName, TextOf(address, "username").Str());
    text::Copy(out->userPwd, OpenSecret(TextOf(address, "userpwd")).Str());
    return 1;
}

// The updater, another program, takes the proxy from this file.
void CQxCommunication::SetProxy(const ProxyInfo* proxy) {
    if (!proxy)
        return;
    ProxyInfo stored{};
    GetProxy(&stored);
    if (std::memcmp(&stored, proxy, sizeof stored) == 0)
        return;
    TiXmlElement* element = m_file->AddUserNode("//Proxy");
    m_file->SetNodeInt(element, "useChannel", proxy->useChannel);
    m_file->SetNodeInt(element, "enable", proxy->enable);
    TiXmlElement* address = m_file->FirstOrNewChild(element, "addr");
    m_file->SetNodeInt(address, "type", proxy->proxyType);
    m_file->SetNodeString(address, "IP", proxy->proxyIp);
    m_file->SetNodeInt(address, "port", proxy->proxyPort);
    m_file->SetNodeString(address, "username", proxy->userName);
    m_file->SetNodeString(address, "userpwd", SealSecret(proxy->userPwd));
}

// Older files, and those written by hand, hold it in the clear.
void CQxCommunication::SealProxyPassword() {
    TiXmlElement* proxy = m_file->FindNode("//Proxy", userLayer);
    TiXmlElement* address = proxy ? proxy->FirstChildElement() : nullptr;
    const CString stored = address ? TextOf(address, "userpwd") : CString();
    if (!stored.IsEmpty() && OpenSecret(stored) == stored)
        m_file->SetNodeString(address, "userpwd", SealSecret(stored));
}

void CQxCommunication::RemoveProxy() {
    m_file->RemoveUserNode("//Proxy");
}

int CQxCommunication::AddRiskConfirm(const CString& value) {
    TiXmlElement* confirmed = m_file->AddUserNode("//RickCheck");
    if (!HasRiskConfirm(value))
        m_file->SetNodeString(m_file->AddChild(confirmed, "item"), "value", value);
    return 1;
}

int CQxCommunication::HasRiskConfirm(const CString& value) {
    return m_file->FindNodeByAttr("//RickCheck/item", "value", value, userLayer) != nullptr;
}

int CQxCommunication::GetNetworkAreaTypes(CArray<NetworkAreaItem*>* out) {
    if (m_areas.empty()) {
        for (const TiXmlElement* element : ChildrenOf(m_file->FindNode("//NetworkAreaType"), "Item"))
            m_areas.push_back(std::make_unique<NetworkAreaItem>(
                NetworkAreaItem{IntOf(element, "id"), TextOf(element, "caption"), TextOf(element, "description")}));
    }
    for (const auto& area : m_areas)
        out->Add(area.get());
    return static_cast<int>(out->GetSize());
}

CString CQxCommunication::GetNetworkAreaCaption(int id) {
    CArray<NetworkAreaItem*> areas;
    GetNetworkAreaTypes(&areas);
    for (const NetworkAreaItem* area : areas) {
        if (id != 0 && area->id == id)
            return area->caption;
    }
    return ConfigText(10331, "quote");
}

int CQxCommunication::GetNetworkArea(int* display) {
    *display = m_file->GetInt("//NetworkArea", "display", 0);
    return m_file->GetInt("//NetworkArea", "value", 0);
}

int CQxCommunication::SetNetworkArea(int value, int display) {
    int shown = 0;
    if (GetNetworkArea(&shown) == value && shown == display)
        return 1;
    return m_file->SetInt("//NetworkArea", "value", value) && m_file->SetInt("//NetworkArea", "display", display);
}

int CQxCommunication::GetSwitchNetworkArea() {
    return m_file->GetInt("//SwitchNetworkArea", "value", 0);
}

int CQxCommunication::GetNetworkAreaDelayTime() {
    return m_file->GetInt("//NetworkArea", "delaytime", 0);
}

// "mac=%s" stays for the caller to fill.
CString CQxCommunication::GetLegalizeString() {
    TiXmlElement* element = m_file->FindNode("//LegalizeString");
    const int separator = HexOf(element, "separate");
    CString text;
    for (const TiXmlElement* item : ChildrenOf(element, "Item")) {
        text += TextOf(item, "value");
        if (separator)
            text += static_cast<char>(separator);
    }
    return text;
}

CString CQxCommunication::GetLegalizeKey() {
    return m_file->GetString("//LegalizeString", "key");
}

// The pointers handed out stay valid, so a text that was found is not read again.
const CString& CQxCommunication::KeptText(CString& kept, const char* attribute) {
    if (kept.IsEmpty())
        kept = m_file->GetString("//H5SDKConfig", attribute);
    return kept;
}

const char* CQxCommunication::GetH5SdkAppKey() {
    return KeptText(m_h5AppKey, "app_key");
}

const char* CQxCommunication::GetH5SdkSecret() {
    return KeptText(m_h5Secret, "secret");
}
