#pragma once

#include <functional>

#include "platform/Types.h"
#include "platform/text/CString.h"

// While it lives, the trading core's message boxes on this thread go to a function instead of the screen.
class CBoxAnswerer {
public:
    using Answer = std::function<bool(const CString& text, bool isQuestion)>;  // true: OK. It may serve messages.

    explicit CBoxAnswerer(Answer answer);
    CBoxAnswerer(const CBoxAnswerer&) = delete;
    ~CBoxAnswerer();

private:
    static void Look(HWND, UINT, UINT_PTR, DWORD);

    const Answer m_answer;
    const UINT_PTR m_timer;
    bool m_busy = false;
};
