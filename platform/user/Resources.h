#pragma once

#include "platform/Types.h"
#include "platform/system/Module.h"
#include "platform/user/Dialog.h"
#include "platform/user/Menu.h"

// Templates by number. The same number means another dialog in each module, so a table names its module:
//   static const DialogResource c_res6156(ThisModule(), 6156, c_login);
// at the end of the file that holds the table. Nothing is made then, only noted; a module that is unloaded takes
// its tables with it.

class DialogResource {
public:
    DialogResource(HINSTANCE module, int id, const DialogTemplate& dialog);
    ~DialogResource();
    DialogResource(const DialogResource&) = delete;

private:
    HINSTANCE m_module;
    int m_id;
};

class MenuResource {
public:
    MenuResource(HINSTANCE module, int id, const MenuEntry* items);
    ~MenuResource();
    MenuResource(const MenuResource&) = delete;

private:
    HINSTANCE m_module;
    int m_id;
};

// Null when the module has none by that number. A null module asks all, the one registered first wins.
const DialogTemplate* FindDialogTemplate(HINSTANCE module, int id);
const MenuEntry* FindMenuTable(HINSTANCE module, int id);
