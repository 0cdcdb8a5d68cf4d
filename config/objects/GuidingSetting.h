/*
 * Answers two switches from members filled at construction, so the getters don't touch the file,
 * while each setter updates both the member and the file.
 */
#pragma once

#include "config/GuidingSetting.h"
#include "config/core/ConfigObject.h"

class CGuidingSetting final : public CConfigObject<IGuidingSetting> {
public:
    explicit CGuidingSetting(CConfigBase* file);

    void Reset() override { m_file->Reload(); }  // the answers stay as they are
    void SetShowCorner(int value) override;
    int GetShowCorner() override { return m_showCorner; }
    void SetShowGuid(int value) override;
    int GetShowGuid() override { return m_showGuid; }

private:
    void Write(const char* attribute, int value);

    int m_showCorner;
    int m_showGuid;
};
