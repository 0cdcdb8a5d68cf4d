#include "config/objects/GuidingSetting.h"

namespace {
constexpr char kFeature[] = "//Feature/VQCYQ";
}

CGuidingSetting::CGuidingSetting(CConfigBase* file)
    : CConfigObject(file),
      m_showCorner(file->GetInt(kFeature, "showCorner", 0)),
      m_showGuid(file->GetInt(kFeature, "showGuid", 0)) {}

void CGuidingSetting::Write(const char* attribute, int value) {
    m_file->SetInt(kFeature, attribute, value != 0);
    m_file->Save();
}

void CGuidingSetting::SetShowCorner(int value) {
    m_showCorner = value;
    Write("showCorner", value);
}

void CGuidingSetting::SetShowGuid(int value) {
    m_showGuid = value;
    Write("showGuid", value);
}
