/*
 * Keeps code marks in memory and saves them through the settings file.
 */
#pragma once

#include <map>
#include <memory>

#include "config/UserDataCfg.h"
#include "config/core/ConfigObject.h"

class CQxUserDataCfg final : public CConfigObject<IQxUserDataCfg> {
public:
    explicit CQxUserDataCfg(CConfigBase* file);

    int Save() override;
    QxCodeMark* GetCodeMark(const char* code) override;
    int RemoveCodeMark(const CString& code) override;
    int SetCodeMark(const QxCodeMark* mark) override;
    void Reload() override;

private:
    void ReadMarks();

    /* Owns what GetCodeMark returns; such a pointer lasts until its mark is removed or the marks
       are reloaded. */
    std::map<CString, std::unique_ptr<QxCodeMark>> m_marks;
};
