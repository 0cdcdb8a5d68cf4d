#pragma once

#include <vector>

#include "config/core/ConfigBase.h"
#include "platform/Types.h"

struct CFormulaColorItem {
    enum Id { Text, Number, Operator, Comment, Function, Indicator, String, LineNumber, CallTip, Background };

    int id = Text;
    CString name;
    COLORREF fore = 0;
    COLORREF back = 0xFFFFFF;
};

struct EditorSettings {
    bool displayLineNum = true;
    bool displayFunTip = true;
    std::vector<CFormulaColorItem> colors;  // which there are, and their order, is not the user's to change
};

// The settings of the formula editor.
class CFormulaCfg {
public:
    CFormulaCfg();

    EditorSettings Get() { return Read(anyLayer); }
    EditorSettings GetDefaults() { return Read(defaultLayer); }
    void Set(const EditorSettings& settings);  // writes what differs, at once

private:
    EditorSettings Read(int layer);
    TiXmlElement* FindUserColor(int id);

    CConfigBase m_document;
};
