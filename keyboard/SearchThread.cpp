/*
 * Runs the searches on one background thread, so that typing does not wait for them. Search stores
 * the text, raises the generation and wakes Loop, which searches the chosen tables with the lock
 * released. A result is kept and announced only if the generation has not moved since; the
 * receiver then fetches it with Take.
 */
#include "keyboard/SearchThread.h"

#include <system_error>

#include "keyboard/KeyboardApp.h"

namespace {
enum : WORD { SEARCH_SHORTCUTS = 1, SEARCH_BLOCKS = 2, SEARCH_INDICATORS = 4, SEARCH_SECURITIES = 8 };
}

CSearchThread::CSearchThread(CSecuritySearcher& securities, std::function<void()> finished)
    : m_securities(securities), m_finished(std::move(finished)) {
    // Loaded before the thread starts, so Loop can read the commands without a lock.
    m_shortcuts.Load();
    try {
        m_thread = std::thread([this] { Loop(); });
    } catch (const std::system_error&) {
        g_keyboardLog.Error("键盘精灵创建搜索线程失败！");
    }
}

CSearchThread::~CSearchThread() {
    {
        std::lock_guard guard(m_lock);
        m_stop = true;
        // Makes a running search skip its remaining tables, which shortens the join below.
        ++m_generation;
    }
    m_wake.notify_one();
    if (m_thread.joinable())
        m_thread.join();
}

void CSearchThread::SetTables(WORD searchFlags, int shortcutMode) {
    constexpr WORD c_usual = SEARCH_SHORTCUTS | SEARCH_BLOCKS | SEARCH_SECURITIES;
    std::lock_guard guard(m_lock);
    m_flags = searchFlags ? searchFlags : c_usual;
    m_mode = shortcutMode;
    // Lets the same text be searched again, now in the new tables.
    m_asked = "";
}

void CSearchThread::Search(const CString& text) {
    {
        std::lock_guard guard(m_lock);
        if (text == m_asked)
            return;
        // An empty text wakes no search, but the new generation still discards the one that is
        // running.
        m_wanted = m_asked = text;
        ++m_generation;
    }
    m_wake.notify_one();
}

void CSearchThread::Forget() {
    std::lock_guard guard(m_lock);
    m_wanted = m_asked = "";
    m_hasResult = false;
    ++m_generation;
}

bool CSearchThread::Take(SearchResult& result) {
    std::lock_guard guard(m_lock);
    if (!m_hasResult)
        return false;
    result = std::move(m_result);
    m_hasResult = false;
    return true;
}

bool CSearchThread::Finish(int milliseconds) {
    std::unique_lock guard(m_lock);
    // The result is stored by then, but m_finished may not have been called yet.
    return m_rest.wait_for(guard, std::chrono::milliseconds(milliseconds),
                           [this] { return m_wanted.IsEmpty() && !m_searching; });
}

void CSearchThread::Loop() {
    std::unique_lock guard(m_lock);
    for (;;) {
        // Also reached after an outdated search, which skips the reset further down.
        m_searching = false;
        m_rest.notify_all();
        m_wake.wait(guard, [this] { return m_stop || !m_wanted.IsEmpty(); });
        if (m_stop)
            return;
        SearchResult found;
        found.text = m_wanted;
        m_wanted = "";
        m_searching = true;
        const WORD flags = m_flags;
        const int mode = m_mode, generation = m_generation;
        guard.unlock();

        const auto outdated = [&] { return m_generation != generation; };
        if (flags & SEARCH_SHORTCUTS)
            found.shortcuts = m_shortcuts.Search(found.text, mode);
        if ((flags & SEARCH_INDICATORS) && !outdated())
            found.indicators = m_indicators.Search(found.text);
        if ((flags & SEARCH_BLOCKS) && !outdated())
            found.blocks = m_blocks.Search(found.text);
        if ((flags & SEARCH_SECURITIES) && !outdated())
            found.securities = m_securities.Search(found.text);

        guard.lock();
        // Checked under the lock that Search and Forget hold when they raise the generation, so no
        // newer text can slip in before the result is stored.
        if (outdated())
            continue;
        m_result = std::move(found);
        m_hasResult = true;
        m_searching = false;
        m_rest.notify_all();
        // The callback may call Take, which locks the same mutex; holding it here would deadlock.
        guard.unlock();
        m_finished();
        guard.lock();
    }
}
