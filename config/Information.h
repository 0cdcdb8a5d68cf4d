/*
 * Hands out the settings of the information pages: service addresses, texts, switches and the
 * columns of the browse list. Most answers with more than one part come back through pointers that
 * the caller supplies. Three switches can be changed here, for degrading, updating and the day's
 * reminder, and Save keeps them.
 */
#pragma once

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// Type 0 with format 2 and displayType 1 is a centred title column that shows date and time.
struct BrowseColumn {
    int type = 0;  // 0 title, 1 author, 2 source, 3 stars
    CString name;
    int format = 0;  // 0 left, 1 right, 2 centre
    int width = 0;
    int displayType = 0;  // title column: 1 date and time, 2 date, 4 attachment mark
};

class IQxInformation {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual int GetSearchZXInfo() = 0;
    virtual void GetCommonService(CString* out) = 0;
    virtual int GetRequestIndexNum() = 0;
    virtual int GetAutoDegradeNoRequired() = 0;
    virtual int SetAutoDegradeNoRequired(int value) = 0;
    virtual int GetAutoUpdateNoRequired() = 0;
    virtual int SetAutoUpdateNoRequired(int value) = 0;
    virtual int GetDayRemind() = 0;
    virtual int SetDayRemind(int value) = 0;
    virtual int GetVSATPathType() = 0;
    virtual void GetInfoTipTitle(CString* out) = 0;
    virtual void GetReservedWebAddress(CString* out) = 0;
    virtual void GetUpgradeFixedText(CString* out) = 0;
    virtual int GetInfoHelp(int number, int* open, CString* info, int* color) = 0;
    // Six results of one type stand in a row, so the compiler does not notice two swapped
    // arguments.
    virtual int GetSetUrl(int number, CString* fileName, CString* title, CString* dataFile, CString* codeUrl,
                          CString* fileUrl, CString* attachUrl) = 0;
    virtual int GetBrowseColumns(CPtrArray* out) = 0;  // BrowseColumn*, owned by the settings
    virtual int GetInfoType() = 0;
    virtual void GetEQWeb(CString* out) = 0;
    virtual int IsDisplayRightInfoTree() = 0;
    virtual int GetIndexContentTitle(int* type, CString* param) = 0;
    virtual int GetReqTodayProperty() = 0;

protected:
    ~IQxInformation() = default;
};
