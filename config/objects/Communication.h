#pragma once

#include <map>
#include <memory>
#include <vector>

#include "config/Communication.h"
#include "config/core/ConfigObject.h"

// Server.xml: the servers of each service, the user's choice among them, proxy and remembered accounts.
class CQxCommunication final : public CConfigObject<IQxCommunication> {
public:
    explicit CQxCommunication(CConfigBase* file);

    int GetSiteList(int serviceId, CArray<CommInfo*>* out) override;
    int GetUserSiteList(int serviceId, CArray<CommInfo*>* out) override;
    int GetAllSiteLists(CArray<CommInfo*>* out) override;
    int GetAllUserSiteLists(CArray<CommInfo*>* out) override;
    void SetUserSiteList(int serviceId, const CArray<CommInfo*>* sites) override;
    void SetAllUserSiteLists(const CArray<CommInfo*>* sites) override;
    int GetProxy(ProxyInfo* out) override;
    void SetProxy(const ProxyInfo* proxy) override;
    void RemoveProxy() override;
    int GetAutoChooseBest() override;
    int SetAutoChooseBest(int value) override;
    int GetHeartBeat(int serviceId) override;
    int GetConnectTimeOut() override;
    int GetSwitch(int serviceId) override;
    void GetAllSwitches(CMap<int, int, int, int>* out) override;
    CString GetDefaultSiteName(int serviceId) override;
    void GetAllDefaultSiteNames(CMap<int, int, CString, const CString&>* out) override;
    void SetDefaultSite(int serviceId, const CArray<CommInfo*>* systemSites,
                        const CArray<CommInfo*>* userSites) override;
    void SetDefaultSites(const CArray<CommInfo*>* systemSites, const CArray<CommInfo*>* userSites) override;
    int GetSaveAccount() override;
    int SetSaveAccount(int value) override;
    int GetHideAccount() override;
    int SetHideAccount(int value) override;
    void SetLevel2Account(const CString& name, const CString& pwd) override;
    int GetLevel2Account(CString& name, CString& pwd) override;
    void SetHKLevel2Account(const CString& name, const CString& pwd) override;
    int GetHKLevel2Account(CString& name, CString& pwd) override;
    int GetAccounts(CStringArray* out, const CString& cell) override;
    int AddAccounts(const CStringArray* triples, int count) override;
    int ClearAccounts() override;
    int GetFirstAccount(CString& name, CString& type, CString& cell) override;
    int GetRegisterAccount(CStringArray* out) override;
    int SetRegisterAccounts(const CStringArray* quadruples, int count) override;
    int GetLastLoginAccount(CString& out) override;
    int SetLastLoginAccount(const CString& name) override;
    int GetLastCodeLoginName(CString& out) override;
    int SetLastCodeLoginName(const CString& name) override;
    int GetAutoLogin() override;
    int SetAutoLogin(int value) override;
    int GetSavePwd() override;
    int SetSavePwd(int value) override;
    int GetSaveCodePwd() override;
    const ServerConfig* FindServerConfig(int serviceId) override;
    CArray<ServerConfig>* GetServerConfigs() override { return &m_serverConfigs; }
    int HasServerConfig(int serviceId) override { return FindServerConfig(serviceId) != nullptr; }
    void GetServerName(int serviceId, CString* out) override;
    int GetSupportDynamicKey() override;
    int GetDynamicKeyValidate() override;
    int GetInfoConnType() override;
    int AddRiskConfirm(const CString& value) override;
    int HasRiskConfirm(const CString& value) override;
    int GetGreenWaySwitch() override;
    int GetMainConnect() override;
    int GetNetworkAreaTypes(CArray<NetworkAreaItem*>* out) override;
    CString GetNetworkAreaCaption(int id) override;
    int SetNetworkArea(int value, int display) override;
    int GetNetworkArea(int* display) override;
    int GetSwitchNetworkArea() override;
    CString GetLegalizeString() override;
    CString GetLegalizeKey() override;
    int GetNetworkAreaDelayTime() override;
    const char* GetH5SdkAppKey() override;
    const char* GetH5SdkSecret() override;
    int GetAutoChooseAlways() override;

private:
    using SiteLists = std::map<int, std::vector<std::unique_ptr<CommInfo>>>;

    int AppendSites(SiteLists& lists, int serviceId, bool users, CArray<CommInfo*>* out);
    std::vector<int> CellServices(bool users);  // the ids of the trading cells
    void ReadServerConfigs();
    void SealProxyPassword();
    const CString& KeptText(CString& kept, const char* attribute);

    TiXmlElement* RegisterAccountChild(const char* name);
    int SetRegisterAccountValue(const char* child, const char* attribute, const CString& value);
    void SetAccountChild(const char* child, const CString& name, const CString& pwd);
    int GetAccountChild(const char* path, CString& name, CString& pwd);

    SiteLists m_systemSites;
    SiteLists m_userSites;
    CArray<ServerConfig> m_serverConfigs;
    std::vector<std::unique_ptr<NetworkAreaItem>> m_areas;
    CString m_h5AppKey;
    CString m_h5Secret;
};
