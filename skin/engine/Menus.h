#pragma once

#include <string>

#include "skin/engine/SkinBase.h"

// Pop-up menus wear the skin while their thread has it switched on.
namespace skin {

bool EnableMenuSkin(bool on);  // true: it is on now and was not before
bool SetCurrentMenuSkin(const std::string& name);

// For menus that the skin opens itself.
class SkinnedMenus {
public:
    SkinnedMenus() : m_switched(EnableMenuSkin(true)) {}
    ~SkinnedMenus() {
        if (m_switched)
            EnableMenuSkin(false);
    }
    SkinnedMenus(const SkinnedMenus&) = delete;

private:
    const bool m_switched;
};

// A menu that is open already wears the skin until its window goes.
class CSkinMenuSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;

private:
    SkinnedMenus m_skinned;
};

}  // namespace skin
