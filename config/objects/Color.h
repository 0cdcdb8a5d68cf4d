#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "config/Color.h"
#include "config/core/ConfigObject.h"

// The threads that calculate a chart's lines ask for their colours while the window's thread draws and changes them.
class CQxColor final : public CConfigObject<IQxColor> {
public:
    explicit CQxColor(CConfigBase* file);

    ColorProperty* GetColorItem(int id, const CString& scheme) override;
    COLORREF GetColor(int line) override;
    int SetColor(int id, const COLORREF* color) override;
    void SetSchemeColor(const CString& scheme, int id, COLORREF color) override;
    void CopyScheme(const CString& name, const CString& source) override;
    void SetCurrentScheme(const CString& name) override;
    void GetCurrentSchemeName(CString* out) override { *out = m_current ? m_current->name : m_currentName; }
    int GetSchemeNames(CStringArray* out) override;
    int GetBuiltInSchemeCount() override { return m_builtInCount; }
    void DeleteScheme(const CString& name) override;
    bool ResetScheme(const CString& name, const CUIntArray& ids) override;
    void Reload() override;
    CString ToHtmlColor(COLORREF color) override;

private:
    struct QxColorScheme {
        CString name;
        std::map<int, std::unique_ptr<ColorProperty>> items;  // those asked for; callers keep the pointers
    };

    void Load();
    int AddSchemes(TiXmlElement* first);
    QxColorScheme* FindScheme(const CString& name);
    TiXmlElement* SchemeElement(const CString& name, int layer);
    TiXmlElement* OwnElement(const CString& name);  // the user's, made when he has none
    TiXmlElement* ItemElement(const CString& scheme, int id);
    std::optional<ColorProperty> ReadItem(const CString& scheme, int id);
    ColorProperty* Item(QxColorScheme* scheme, int id);
    int ChangeColor(QxColorScheme* scheme, int id, COLORREF color);
    int WriteItem(const QxColorScheme& scheme, const ColorProperty& item);

    std::recursive_mutex m_lock;  // of the schemes; only the window's thread changes their names
    std::vector<std::unique_ptr<QxColorScheme>> m_schemes;
    QxColorScheme* m_current = nullptr;
    CString m_currentName;
    int m_builtInCount = 0;
};
