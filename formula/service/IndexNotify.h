#pragma once

#include "formula/Calcora.h"

class CIndexFormula;

// Every change of the library and every use of a formula goes to the service's notification window, which handles them
// one after the other on the user-interface thread.
enum IndexNotifyKind {
    NOTIFY_ADDED = 0,     // std::shared_ptr<CIndexFormula>: a compiled formula for the library to keep
    NOTIFY_DELETED = 1,   // CIndexFormula of the library; it is gone afterwards
    NOTIFY_MODIFIED = 2,  // CIndexModifyParam
    NOTIFY_LISTEN = 3,    // CIndexListenParam: a calculator uses a formula
    NOTIFY_LISTEN_END = 4,
    NOTIFY_LISTENER_GONE = 5,  // only the listener counts
};

struct CIndexModifyParam {
    CIndexFormula* formula = nullptr;  // of the library, already changed
    CString oldName;
    int oldGroup = -1;
    DWORD changeFlags = 0;
};

struct CIndexListenParam {
    CString name;
    int indexType = INDEX_TECHNICAL;
    IIndexNotify* listener = nullptr;
};

// Waits until it is handled. 0 when there is no window.
int SendIndexNotify(int kind, void* param);
