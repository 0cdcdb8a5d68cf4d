/*
 * Loads two switches at construction, then saves each change to the file at once.
 */
#include "config/objects/GuidingSetting.h"

namespace {
constexpr char c_feature[] = "//Feature/VQCYQ";
}

CGuidingSetting::CGuidingSetting(CConfigBase* file)
    : CConfigObject(file),
      m_showCorner(file->GetInt(c_feature, "showCorner", 0)),
      m_showGuid(file->GetInt(c_feature, "showGuid", 0)) {}

void CGuidingSetting::Write(const char* attribute, int value) {
    // Any nonzero value is stored as 1: a 5 goes to the file as 1.
    m_file->SetInt(c_feature, attribute, value != 0);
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
