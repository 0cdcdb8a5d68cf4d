#pragma once

#include <vector>

#include "tools/brokers/InstallerDialog.h"
#include "tools/brokers/Tiles.h"

// The user picks brokers from the catalogue, installs their programs, and keeps his own list of them.
class CIndependentTradeDlg : public CInstallerDialog {
public:
    enum {
        IDD = 10023,
        c_deleteId = 3011,
        c_tilesId = 10076,
        c_brokerId = 10078,
        c_progressId = 10079,
        c_receivedId = 10081,
        c_listId = 10082,
        c_launchId = 10083,
        c_bannerId = 10085,
        c_defaultId = 10537,
        c_searchId = 10546,
        c_downloadId = 10731,
    };

    static void Run(CWnd* parent);

private:
    explicit CIndependentTradeDlg(CWnd* parent) : CInstallerDialog(IDD, parent) {}

    BOOL OnInitDialog() override;
    void Fill() override;
    void LoadCatalogue();
    void LoadProgramList();
    void SaveProgramList();
    void AddToProgramList(TradeProgramItem& entry);
    bool AddIfInstalled(TradeProgramItem& entry);
    void ShowProgramList();
    void InsertListRow(const TradeProgramItem& entry);
    void ShowSelection();
    void ShowDownload();
    TradeProgramItem* SelectedProgram();
    CRect RectOf(int id);

    void OnDownloadProgress(int percent, double bytes) override;
    void OnDownloadDone(const CString& installer) override;
    void OnDownloadFailed() override { ShowDownload(); }

    void OnOK() override;
    afx_msg void OnPaint();
    afx_msg void OnSize(UINT type, int width, int height);
    afx_msg void OnLButtonDown(UINT, CPoint point) { OnTileClick(point); }
    afx_msg void OnDestroy();
    void OnTileClick(CPoint point) { Choose(m_tiles.EntryAt(point)); }
    void Choose(TradeProgramItem* entry);
    afx_msg void OnSearchChange();
    afx_msg void OnStartDownload();
    afx_msg void OnSetDefault();
    afx_msg void OnListDoubleClick(NMHDR*, LRESULT*) { OnSetDefault(); }
    afx_msg void OnDeleteProgram();
    afx_msg void OnStartProgram();
    DECLARE_MESSAGE_MAP()

    CBrokerTiles m_tiles;
    CListCtrl m_list;
    CxImage m_searchPicture;
    int m_type = TradeType_Stock;
    std::vector<TradeProgramItem*> m_programs;  // the rows of the list
    TradeProgramItem* m_default = nullptr;
    TradeProgramItem* m_selected = nullptr;
    size_t m_searchFrom = 0;  // the tile after the last one that Enter chose
    TradeProgramItem* m_toStart = nullptr;
};
