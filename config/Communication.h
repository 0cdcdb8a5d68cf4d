/*
 * Gives access to the network settings: the sites of each numbered service, the proxy, the network
 * area, switches and remembered accounts. Sites travel as arrays of pointers to CommInfo records,
 * the proxy as one flat record, and accounts as flat string arrays in which a fixed number of
 * strings makes up one account. Save and IsModified are calls of their own, apart from the
 * setters.
 */
#pragma once

#include <cstdint>

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// Services are known by number: 1 Quote, 2 Level2, 3 Info, 4 Center, 5 Futures, 6 HK, 7 WP, 8 Commodities, 9 CAE,
// 10 Option, 11 US, 14 T2, 15 CAE_HN, 16 CAE_HEB, 17 CAE_HXBJ, 18 HKLevel2, 19 AutoPushInfo, 20 STARMarket,
// 1000 + n trading cell n, 9001 PrependOrder, 9002 TUC.

#pragma pack(push, 1)
struct CommInfo {  // one site of a service
    // Packing matters here: with natural alignment a padding byte would come before the port and
    // the record would grow from 267 to 268 bytes.
    int32_t type;
    int8_t selected;
    char name[128];
    char ip[128];
    // Lies at the odd offset 4 + 1 + 128 + 128 = 261. Read and write it as a member; an ordinary
    // uint16_t pointer to it would be misaligned.
    uint16_t port;
    int32_t networkType;
};

// Holds just integers and character arrays, so it can be copied as one block. The password is part
// of that block, so take care where copies end up.
struct ProxyInfo {
    char userName[64];
    char userPwd[64];
    char proxyIp[128];
    int32_t proxyPort;
    int32_t proxyType;
    int32_t enable;
    int32_t useChannel;
    char greenWayIp[128];
    int32_t greenWayPort;
};
#pragma pack(pop)
// The second sum is 64 + 64 + 128 + 4 × 4 + 128 + 4 = 404. These checks stop the build when a
// changed field alters the layout.
static_assert(sizeof(CommInfo) == 267 && sizeof(ProxyInfo) == 404);

struct ServerConfig {  // one configured service
    int32_t id;
    char caption[20];
    int32_t value;      // 1 shows the service's site settings
    int32_t testSpeed;  // 1 shows its speed test
    int32_t legalizeType;
};
// Outside the packed region, yet without padding: 4 + 20 + 3 × 4 = 36, because the caption's
// length is a multiple of 4.
static_assert(sizeof(ServerConfig) == 36);

// Unlike the records above it owns strings, so copy it member by member, not as raw bytes.
struct NetworkAreaItem {
    int id = 0;
    CString caption;
    CString description;
};

// Servers, proxy and remembered accounts. Sites and areas handed out belong to the settings.
class IQxCommunication {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    // Because the call appends, asking for services 1 and 2 with the same array leaves both lists
    // in it, one after the other. Empty the array first if only one is wanted.
    virtual int GetSiteList(int serviceId, CArray<CommInfo*>* out) = 0;  // appends; -1: no such service
    virtual int GetUserSiteList(int serviceId, CArray<CommInfo*>* out) = 0;
    virtual int GetAllSiteLists(CArray<CommInfo*>* out) = 0;
    virtual int GetAllUserSiteLists(CArray<CommInfo*>* out) = 0;
    // The const protects the array, not the records it points to. Those may be the very ones
    // handed out by GetUserSiteList, so an implementation must copy them before it frees its old
    // list.
    virtual void SetUserSiteList(int serviceId, const CArray<CommInfo*>* sites) = 0;
    virtual void SetAllUserSiteLists(const CArray<CommInfo*>* sites) = 0;
    virtual int GetProxy(ProxyInfo* out) = 0;
    virtual void SetProxy(const ProxyInfo* proxy) = 0;
    virtual void RemoveProxy() = 0;
    virtual int GetAutoChooseBest() = 0;
    virtual int SetAutoChooseBest(int value) = 0;
    // The lower bound of 10000 means that the interval is at least ten seconds.
    virtual int GetHeartBeat(int serviceId) = 0;  // milliseconds, at least 10000
    virtual int GetConnectTimeOut() = 0;
    virtual int GetSwitch(int serviceId) = 0;
    virtual void GetAllSwitches(CMap<int, int, int, int>* out) = 0;
    virtual CString GetDefaultSiteName(int serviceId) = 0;
    virtual void GetAllDefaultSiteNames(CMap<int, int, CString, const CString&>* out) = 0;
    virtual void SetDefaultSite(int serviceId, const CArray<CommInfo*>* systemSites,
                                const CArray<CommInfo*>* userSites) = 0;
    virtual void SetDefaultSites(const CArray<CommInfo*>* systemSites, const CArray<CommInfo*>* userSites) = 0;
    virtual int GetSaveAccount() = 0;
    virtual int SetSaveAccount(int value) = 0;
    virtual int GetHideAccount() = 0;
    virtual int SetHideAccount(int value) = 0;
    virtual void SetLevel2Account(const CString& name, const CString& pwd) = 0;
    virtual int GetLevel2Account(CString& name, CString& pwd) = 0;
    virtual void SetHKLevel2Account(const CString& name, const CString& pwd) = 0;
    virtual int GetHKLevel2Account(CString& name, CString& pwd) = 0;
    // Account i takes the strings 3i, 3i + 1 and 3i + 2: the third account, i = 2, has its name at
    // 6, type at 7 and cell at 8.
    virtual int GetAccounts(CStringArray* out, const CString& cell) = 0;  // name, type, cell for each
    // Add strings in whole triples; one left out shifts the meaning of all that follow.
    virtual int AddAccounts(const CStringArray* triples, int count) = 0;  // name, type, cell
    virtual int ClearAccounts() = 0;
    virtual int GetFirstAccount(CString& name, CString& type, CString& cell) = 0;
    // Four strings for each account, not three: the pwd_md5 of the second is at 4 × 1 + 2 = 6.
    virtual int GetRegisterAccount(CStringArray* out) = 0;  // name, pwd, pwd_md5, nick_name
    virtual int SetRegisterAccounts(const CStringArray* quadruples, int count) = 0;
    virtual int GetLastLoginAccount(CString& out) = 0;
    virtual int SetLastLoginAccount(const CString& name) = 0;
    virtual int GetLastCodeLoginName(CString& out) = 0;
    virtual int SetLastCodeLoginName(const CString& name) = 0;
    virtual int GetAutoLogin() = 0;
    virtual int SetAutoLogin(int value) = 0;
    virtual int GetSavePwd() = 0;
    virtual int SetSavePwd(int value) = 0;
    virtual int GetSaveCodePwd() = 0;
    virtual const ServerConfig* FindServerConfig(int serviceId) = 0;
    // A CArray holds its records by value and may move them when it grows, so do not keep a
    // pointer to an element across an addition.
    virtual CArray<ServerConfig>* GetServerConfigs() = 0;
    virtual int HasServerConfig(int serviceId) = 0;
    virtual void GetServerName(int serviceId, CString* out) = 0;
    virtual int GetSupportDynamicKey() = 0;
    virtual int GetDynamicKeyValidate() = 0;
    virtual int GetInfoConnType() = 0;
    virtual int AddRiskConfirm(const CString& value) = 0;
    virtual int HasRiskConfirm(const CString& value) = 0;
    virtual int GetGreenWaySwitch() = 0;
    virtual int GetMainConnect() = 0;
    virtual int GetNetworkAreaTypes(CArray<NetworkAreaItem*>* out) = 0;
    virtual CString GetNetworkAreaCaption(int id) = 0;
    virtual int SetNetworkArea(int value, int display) = 0;
    virtual int GetNetworkArea(int* display) = 0;
    virtual int GetSwitchNetworkArea() = 0;
    virtual CString GetLegalizeString() = 0;
    virtual CString GetLegalizeKey() = 0;
    virtual int GetNetworkAreaDelayTime() = 0;
    virtual const char* GetH5SdkAppKey() = 0;
    virtual const char* GetH5SdkSecret() = 0;
    virtual int GetAutoChooseAlways() = 0;

protected:
    // Protected, so users of the interface cannot delete the settings through it.
    ~IQxCommunication() = default;
};
