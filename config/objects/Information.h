/*
 * Offers the information settings, of which the plain numeric ones go through one private reader
 * of the value attribute. Getters with several outputs fill the caller's variables, and
 * GetInfoHelp and GetSetUrl answer 0 when there is no such entry.
 */
#pragma once

#include <memory>
#include <vector>

#include "config/Information.h"
#include "config/core/ConfigObject.h"

class CQxInfomation final : public CConfigObject<IQxInformation> {
public:
    using CConfigObject::CConfigObject;

    int GetSearchZXInfo() override;
    void GetCommonService(CString* out) override;
    int GetRequestIndexNum() override { return Value("//RequestIndexNum"); }
    int GetAutoDegradeNoRequired() override { return Value("//AutoDegradeNoRequired"); }
    int SetAutoDegradeNoRequired(int value) override;
    int GetAutoUpdateNoRequired() override { return Value("//AutoUpdateNoRequired"); }
    int SetAutoUpdateNoRequired(int value) override;
    int GetDayRemind() override { return Value("//DayRemind"); }
    int SetDayRemind(int value) override;
    int GetVSATPathType() override { return Value("//VSATPathType"); }
    void GetInfoTipTitle(CString* out) override;
    void GetReservedWebAddress(CString* out) override;
    void GetUpgradeFixedText(CString* out) override;
    int GetInfoHelp(int number, int* open, CString* info, int* color) override;
    int GetSetUrl(int number, CString* fileName, CString* title, CString* dataFile, CString* codeUrl, CString* fileUrl,
                  CString* attachUrl) override;
    int GetBrowseColumns(CPtrArray* out) override;
    int GetInfoType() override { return Value("//InfoType"); }
    void GetEQWeb(CString* out) override;
    int IsDisplayRightInfoTree() override { return Value("//DisplayRightInfoTree") == 1; }
    int GetIndexContentTitle(int* type, CString* param) override;
    /* Any value but 0 means yes, while IsDisplayRightInfoTree asks for exactly 1: a stored 2 is
       yes here and no there. */
    int GetReqTodayProperty() override { return Value("//ReqTodayProperty") != 0; }

private:
    int Value(const char* path);

    /* Owns the columns that GetBrowseColumns hands out. Each is allocated apart, so its address
       holds when the vector grows. */
    std::vector<std::unique_ptr<BrowseColumn>> m_columns;
};
