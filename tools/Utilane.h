#pragma once

#include <vector>

#include "marketdata/CodeProperty.h"
#include "platform/Types.h"
#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

class CDC;
class CWnd;
namespace common {
struct MessageItem;
}

// Whoever can be printed draws a page here.
class IPrintFrameNotify {
public:
    virtual void OnPrintDraw(CDC* dc) = 0;
    virtual CSize GetPrintSize() = 0;     // of what OnPrintDraw draws, in pixels
    virtual CString GetPrintTitle() = 0;  // empty: the program's name

protected:
    ~IPrintFrameNotify() = default;
};

// Writes a table, or the picture of a part of a window, into a file that the user chooses.
class IDataToFileMng {
public:
    enum Kinds { KIND_TEXT = 1, KIND_TABLES = 2, KIND_PICTURE = 4 };

    virtual void SetOwnerWnd(const HWND* owner) = 0;
    virtual void SetRect(const RECT* captured) = 0;
    virtual void SetHeaderRows(const CStringArray* rows) = 0;
    virtual void SetTitles(const CStringArray* titles) = 0;  // their number limits the texts taken from each row
    virtual void AddRow(const CStringArray* row) = 0;
    virtual void AddTitledRow(const CString& title, const CStringArray* row) = 0;
    virtual void SetNote(const CString&) {}           // what the user should know before the file is written
    virtual int Export(int kinds, CString name) = 0;  // tells the user when it fails

protected:
    ~IDataToFileMng() = default;
};

// The tools plug-in's dialogs: service "Utilane.MainInterface". A null parent means the main window.
class IUtilane {
public:
    using CodeArray = CArray<common::CodeProperty, const common::CodeProperty&>;

    virtual int MsgBox(const char* text, const char* caption, UINT style) = 0;
    virtual void PushSystemMessage(common::MessageItem* message) = 0;
    virtual int ShowWebPopup(const CString& url, const CString& caption, const CRect& rect) = 0;
    virtual int ShowHtmlPage(const CString& url, const CString& caption, const CRect& rect) = 0;
    virtual void ShowRelatedInfo(const common::CodeProperty* code) = 0;
    virtual void ShowBlockAdscription(const common::CodeID* code) = 0;  // the blocks that the security belongs to
    virtual void ShowAssociatedSpecies(const common::CodeProperty* code, CWnd* parent) = 0;
    virtual void ShowStockWarning(const CodeArray& codes, int reserved) = 0;
    virtual int SelectStocks(CodeArray& out, CWnd* parent) = 0;          // answers how many were chosen
    virtual int ShowSelfBlockMng(const CodeArray& codes, int, int) = 0;  // 1: confirmed
    virtual void ShowSelfBlockMngWnd(CWnd* parent) = 0;
    virtual void BatchAddSelfBlock(const CodeArray& codes, CWnd* parent) = 0;
    virtual void ShowSelfStockInput(CWnd* parent) = 0;
    virtual int ShowTechUnionSaveAs(int chartKind, const std::vector<CString>& indicators, double mainShare) = 0;
    virtual IDataToFileMng* GetDataOutputMng() = 0;  // emptied by each call
    virtual void PrintPreview(IPrintFrameNotify* target) = 0;
    virtual void PrintDiagram(IPrintFrameNotify* target) = 0;
    virtual int ShowSystemSet(int page, int reserved) = 0;
    virtual int ShowShortWizardFilter(CUIntArray* out, CWnd* parent) = 0;  // 1: confirmed
    virtual int ShowDownloadData(const CodeArray& codes, int showCommand) = 0;
    virtual int IsDownloading() = 0;
    virtual void ShowIndependentTrade(CWnd* parent) = 0;
    virtual void ShowUserDefinedInfoMgr() = 0;
    virtual void ShowWarningSystem(int mode) = 0;  // 5 shows the window, 0 is WatchWarnings
    virtual void ShowWelcome() = 0;
    virtual int IsClipboardMonitorOn() = 0;
    virtual void ShowIntelligentService(int reserved) = 0;

    // Shows nothing: reads the stored warnings anew and watches them. 剪贴板监控 goes on if the user has left it on.
    void WatchWarnings() { ShowWarningSystem(0); }

protected:
    ~IUtilane() = default;
};
