#pragma once

#include "helpers/window/PlainDialog.h"

class CCenterClient;
class IInformationCore;

// Keeps the user's colours, code marks and groups at the center server, under his trading account.
class CUserDefinedInfoMgr : public CPlainDialog {
public:
    enum {
        IDD = 10007,
        c_statusId = 10040,
        c_uploadId = 10041,
        c_downloadId = 10042,
        c_marksId = 10072,
        c_colorsId = 10230,
        c_blocksId = 10232,
    };

    explicit CUserDefinedInfoMgr(CWnd* parent) : CPlainDialog(IDD, parent) {}

private:
    struct Direction;

    void Fill() override {}
    const char* Refusal(const Direction& direction, IInformationCore* core) const;  // null: it may begin
    void Transfer(const Direction& direction);
    bool TransferKind(int kind, const Direction& direction, CCenterClient& center);
    void SetControlsEnabled(bool enabled);

    afx_msg void UploadUserData();
    afx_msg void DownloadUserData();
    DECLARE_MESSAGE_MAP()
};
