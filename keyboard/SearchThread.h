#pragma once

#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <thread>

#include "keyboard/Searchers.h"

// Searches on a thread of its own. A newer text ends a running search at the next table; only finished ones are told.
class CSearchThread {
public:
    CSearchThread(CSecuritySearcher& securities, std::function<void()> finished);  // told on the search thread
    ~CSearchThread();

    void SetTables(WORD searchFlags, int shortcutMode);
    void Search(const CString& text);  // nothing for the text that was asked for last
    void Forget();                     // drops what was found and what is being searched
    bool Take(SearchResult& result);
    bool Finish(int milliseconds);  // waits for the running search; false when it takes longer

private:
    void Loop();

    CShortcutSearcher m_shortcuts;
    CIndicatorSearcher m_indicators;
    CBlockSearcher m_blocks;
    CSecuritySearcher& m_securities;
    std::function<void()> m_finished;
    std::mutex m_lock;
    std::condition_variable m_wake, m_rest;
    CString m_wanted;  // not begun yet
    CString m_asked;   // begun or done
    SearchResult m_result;
    bool m_hasResult = false;
    bool m_searching = false;
    bool m_stop = false;
    WORD m_flags = 0;
    int m_mode = 3;
    std::atomic<int> m_generation = 0;  // counts texts: a running search sees that it is outdated
    std::thread m_thread;
};
