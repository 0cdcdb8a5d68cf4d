#pragma once

#include "config/core/ConfigBase.h"

// A settings object over one file, which it may share with others.
template <class Interface>
class CConfigObject : public Interface {
public:
    explicit CConfigObject(CConfigBase* file) : m_file(file) {}

    int Save() override { return m_file->Save(); }  // 0: changed, but not on disk
    int IsModified() override { return m_file->IsModified(); }

protected:
    ~CConfigObject() = default;

    CConfigBase* const m_file;
};
