#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "formula/Calcora.h"
#include "formula/model/MapFormulaData.h"
#include "formula/model/VariableTable.h"

enum FormulaStyle : WORD {
    STYLE_PASSWORD = 0x1,
    STYLE_MAIN_CHART = 0x2,
    STYLE_SUB_CHART = 0x4,
    STYLE_SYSTEM = 0x8,  // built in: of its edits only the parameter values are kept
};

// One parameter of a formula. The library keeps two decimals of each number.
struct CIndexParam {
    CString name;
    double min = 0;
    double max = 0;
    double defaultValue = 0;
    double value = 0;
    double step = 0;

    bool operator==(const CIndexParam&) const = default;
};

using CIndexParams = CMapFormulaData<CIndexParam>;

// One formula of the library, or a calculator's copy of it. The library's are read under the store's lock.
class CIndexFormula : public std::enable_shared_from_this<CIndexFormula> {
public:
    CIndexFormula() = default;
    CIndexFormula(const CIndexFormula&) = delete;
    CIndexFormula& operator=(const CIndexFormula&) = delete;

    int GetIndexType() const { return m.indexType; }
    void SetIndexType(int type) { m.indexType = type; }
    const CString& GetName() const { return m.name; }
    void SetName(const CString& name) { m.name = name; }
    const CString& GetDescription() const { return m.description; }
    void SetDescription(const CString& text) { m.description = text; }
    const CString& GetPassword() const { return m.password; }
    void SetPassword(const CString& text) { m.password = text; }
    int GetFormulaType() const { return m.formulaType; }  // its group within the index type, -1 in none
    void SetFormulaType(int group) { m.formulaType = group; }
    WORD GetStyle() const { return m.style; }
    void ModifyStyle(WORD add, WORD remove) { m.style = (m.style | add) & ~remove; }
    bool HasPassword() const { return m.style & STYLE_PASSWORD; }
    bool IsSystem() const { return m.style & STYLE_SYSTEM; }
    // Built in without a source: the quote servers calculate it and send its lines with the bars.
    bool IsOfServers() const { return IsSystem() && m.content.IsEmpty(); }
    const CString& GetDisplayCoordinate() const { return m.displayCoordinate; }  // "自动" or "20.00,80.00"
    void SetDisplayCoordinate(const CString& text) { m.displayCoordinate = text; }
    const CString& GetSpecialY() const { return m.specialY; }
    void SetSpecialY(const CString& text) { m.specialY = text; }
    const CString& GetParamTip() const { return m.paramTip; }  // "天数:Param#1天;"
    void SetParamTip(const CString& text) { m.paramTip = text; }
    const CString& GetUsage() const { return m.usage; }
    void SetUsage(const CString& text) { m.usage = text; }
    const CString& GetContent() const { return m.content; }  // the source
    void SetContent(const CString& text) { m.content = text; }

    CIndexParams& GetParams() { return m.params; }
    const CIndexParams& GetParams() const { return m.params; }
    void SetParams(CIndexParams params) { m.params = std::move(params); }
    const std::shared_ptr<const CVariableTable>& GetCompiled() const { return m.compiled; }
    void SetCompiled(std::shared_ptr<const CVariableTable> compiled) { m.compiled = std::move(compiled); }

    CString GetTitle() const;  // MACD(12,26,9)
    std::shared_ptr<CIndexFormula> Clone() const;
    void CopyFrom(const CIndexFormula& source);
    // Takes everything over from an edited copy and tells what changed (FormulaChange).
    DWORD UpdateFrom(const CIndexFormula& edited);
    // As far as there are both values and parameters; false when none was set.
    bool SetParamValues(const std::vector<double>& values);
    // Values, limits and steps of the parameters that have the same name here.
    void TakeParamValues(const CIndexParams& from);

private:
    struct Fields {
        int indexType = INDEX_TECHNICAL;
        CString name;
        CString description;
        CString password;
        int formulaType = -1;
        WORD style = 0;
        CString displayCoordinate = "自动";
        CString specialY;
        CString paramTip;
        CString usage;
        CString content;
        CIndexParams params;
        std::shared_ptr<const CVariableTable> compiled;
    };
    Fields GetFields() const;

    mutable std::recursive_mutex m_lock;  // an edit against calculators that copy
    Fields m;
};

bool SameParams(const CIndexParams& a, const CIndexParams& b);
