#include "config/objects/Font.h"

#include <algorithm>

#include "helpers/text/Elements.h"
#include "platform/system/Ini.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_scaleFile[] = "system/lmrsetting/FontSetting.ini";
constexpr int c_scalable[] = {2002, 2003, 2004, 2007, 2020, 2024, 2044};
constexpr char c_songTi[] = "宋体";

LOGFONT Describe(const TiXmlElement* item) {
    LOGFONT font{};
    const CString face = TextOf(item, "FontName");
    const bool known = !face.IsEmpty();
    text::Copy(font.lfFaceName, known ? face.Str() : c_songTi);
    font.lfHeight = known ? -IntOf(item, "FontHeight") : -16;
    font.lfWeight = known && TextOf(item, "FontWeight").CompareNoCase("FONT_BOLD") == 0 ? FW_BOLD : FW_NORMAL;
    font.lfItalic = IntOf(item, "FontItalic") != 0;
    font.lfCharSet = DEFAULT_CHARSET;
    font.lfPitchAndFamily = FF_SWISS;
    if (item->Attribute("OutPre")) {
        font.lfOutPrecision = static_cast<BYTE>(IntOf(item, "OutPre"));
        font.lfPitchAndFamily = static_cast<BYTE>(IntOf(item, "Pitch"));
        font.lfCharSet = static_cast<BYTE>(IntOf(item, "ChartSet"));
    }
    return font;
}

}  // namespace

CQxFont::CQxFont(CConfigBase* file) : CConfigObject(file), m_scaleMode(ini::GetInt(c_scaleFile, "Setting", "font")) {
    m_fallback.CreatePointFont(100, c_songTi);
}

int CQxFont::Save() {
    return m_file->Save() && ini::SetInt(c_scaleFile, "Setting", "font", m_scaleMode);
}

FontProperty* CQxFont::GetFontItem(int id, int) {
    auto known = m_records.find(id);
    if (known == m_records.end()) {
        const TiXmlElement* item = m_file->FindNode("//Group/ID" + std::to_string(id));
        if (!item)
            return nullptr;
        auto record = std::make_unique<Record>();
        record->id = static_cast<int16_t>(id);
        record->name = TextOf(item, "name");
        const LOGFONT font = Describe(item);
        record->plain.CreateFontIndirect(&font);
        record->font = &record->plain;
        known = m_records.emplace(id, std::move(record)).first;
    }
    Scale(*known->second);
    return known->second.get();
}

// Callers keep the scaled font's object; only what it stands for changes.
void CQxFont::Scale(Record& record) {
    if ((record.scaledFont && record.scaleMode == m_scaleMode) ||
        std::ranges::find(c_scalable, record.id) == std::end(c_scalable))
        return;
    LOGFONT font;
    if (!record.plain.GetLogFont(&font))
        return;
    font.lfHeight = static_cast<LONG>(font.lfHeight * GetScaleFactor());
    record.scaled.DeleteObject();
    record.scaled.CreateFontIndirect(&font);
    record.scaledFont = &record.scaled;
    record.scaleMode = m_scaleMode;
}

// Tables keep their fonts and do not ask again.
void CQxFont::SetScaleMode(int mode) {
    m_scaleMode = mode;
    for (auto& [id, record] : m_records)
        Scale(*record);
}

CFont* CQxFont::Font(int id, BOOL scaled) {
    const FontProperty* record = GetFontItem(id, 0);
    if (!record)
        return &m_fallback;
    return scaled && record->scaledFont ? record->scaledFont : record->font;
}

int CQxFont::SetMarqueeFont(CFont* font) {
    LOGFONT wanted;
    if (!font || !font->GetSafeHandle() || !font->GetLogFont(&wanted))
        return 0;
    FontProperty* record = GetFontItem(c_marquee, 0);
    TiXmlElement* item = record ? m_file->GetOrCreateUserNode("//Group/ID" + std::to_string(c_marquee)) : nullptr;
    if (!item)
        return 0;
    record->font->DeleteObject();
    record->font->CreateFontIndirect(&wanted);
    m_file->SetNodeString(item, "name", record->name);
    m_file->SetNodeString(item, "FontName", wanted.lfFaceName);
    m_file->SetNodeInt(item, "FontHeight", -wanted.lfHeight);
    m_file->SetNodeString(item, "FontWeight", wanted.lfWeight == FW_BOLD ? "FONT_BOLD" : "FONT_NORMAL");
    m_file->SetNodeInt(item, "FontItalic", wanted.lfItalic);
    m_file->SetNodeInt(item, "OutPre", wanted.lfOutPrecision);
    m_file->SetNodeInt(item, "Pitch", wanted.lfPitchAndFamily);
    m_file->SetNodeInt(item, "ChartSet", wanted.lfCharSet);
    return 1;
}

void CQxFont::ClearCache() {
    for (auto& [id, record] : m_records)
        m_retired.push_back(std::move(record));
    m_records.clear();
}
