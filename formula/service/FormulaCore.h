/*
 * Joins the formula library, live quotes, settings and help behind one interface and owns them for
 * the program. Queries work on the store from the calling thread, while changes go through Notify
 * to the hidden window. Calculators share ownership of the store and the quotes, so they keep what
 * they use when the service lets go of its own.
 */
#pragma once

#include <memory>

#include "formula/Calcora.h"
#include "formula/engine/FormulaCalc.h"
#include "formula/engine/KeptBars.h"
#include "formula/library/FormulaCfg.h"
#include "formula/library/FunHelper.h"
#include "formula/library/SpecialNames.h"
#include "formula/service/WndMsgCore.h"

// The formula service: the library and all that hangs on it, for the whole run of the program.
class CFormulaCore : public ICalcoraMng {
public:
    CFormulaCore();
    ~CFormulaCore();
    CFormulaCore(const CFormulaCore&) = delete;
    CFormulaCore& operator=(const CFormulaCore&) = delete;

    void Initialize() override;
    ExpPropery SelectIndex(int filter, int mode, CWnd* parent) override;
    void OpenIndexDialog(const CString& name, int indexType, int mode, CWnd* parent) override;
    ExpPropery GetIndexProperty(const CString& name, int indexType) override;
    int GetAllIndexProperty(CArray<ExpPropery, const ExpPropery&>* out, int flags) override;
    CString GetIndexTitle(const CString& name, int indexType) override;
    IFormulaCalc* CreateFormulaCalc(IIndexNotify* listener) override;
    void ReleaseFormulaCalc(IFormulaCalc* calc) override;
    std::vector<std::string> FilterIndexNames(const std::set<std::string>& names, int count, bool mainChart) override;
    // Answers only while the announcement of that number is being sent; otherwise false, with
    // *change untouched.
    bool GetIndexChange(int number, CIndexChangeInfo* change) override;

    void ShowFormulaManager(CWnd* parent);
    // False after Release, which drops the help.
    bool GetFunctionTip(const CString& function, CString& tip) const {
        return m_help && m_help->GetFunctionTip(function, tip);
    }
    // Null after Release.
    const CFunHelper* GetHelp() const { return m_help.get(); }
    CFormulaCfg& GetSettings() { return m_settings; }
    CFormulaStore& GetStore() { return *m_store; }
    const std::vector<CIndexTypeData>& GetIndexTypes() const { return m_types; }

    // The main frame closes: no more notices and live data. Queries go on answering.
    void Release();

    // Without a window the result is 0, the same as for a refused notice.
    int Notify(int kind, void* param);

private:
    void AnnounceChange(const CIndexChangeInfo& change);
    std::shared_ptr<IQuoteDataProvider> KeptBars();

    // Not dropped by Release, as the queries need it.
    std::shared_ptr<CFormulaStore> m_store;
    std::vector<CIndexTypeData> m_types;
    CFormulaCfg m_settings;
    std::shared_ptr<const CSpecialNames> m_specialNames;
    std::shared_ptr<IQuoteDataProvider> m_quotes;
    // The calculators own it; this only finds it again while one of them lives.
    std::weak_ptr<CKeptBars> m_keptBars;
    std::unique_ptr<CFormulaIndexFile> m_file;
    std::unique_ptr<CFunHelper> m_help;
    std::unique_ptr<CWndMsgCore> m_window;
    // Set only within AnnounceChange; points to an object of its caller.
    const CIndexChangeInfo* m_announced = nullptr;
    int m_announcement = 0;
};

// The one service of the module, made on the first call.
CFormulaCore* GetFormulaCore();
CFormulaCore* FindFormulaCore();  // null before
void DeleteFormulaCore();
