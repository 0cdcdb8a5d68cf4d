#pragma once

#include <functional>
#include <optional>
#include <string>

#include "skin/theme/Resources.h"

// The life of the skin in the process: loading, users, and what goes for all windows.
namespace skin {

enum SkinError { ERROR_ELEMENT_MISSING = 1, ERROR_HOOK_IS_ON = 4, ERROR_NO_PATH = 5 };
void SetLastSkinError(int error);
int LastSkinError();

// Each call is one more user, whatever comes of it. A `source` that is in force is not read again; one without a name
// always is. True: that skin is in force.
bool LoadSkin(const std::string& source, const std::function<std::optional<Theme>()>& read);
// With the last user, all windows get their plain look back.
void ReleaseSkin();
void ReskinAll();

// While it is on, windows of this thread are skinned as they are made.
bool EnableHook(bool on);
bool IsHookOn();
void RefreshAllControls();

}  // namespace skin
