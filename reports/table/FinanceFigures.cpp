/*
 * Fetches companies' finance figures on a pool thread and keeps them by code for the table. Fetch
 * starts one task for a list of codes, and the task posts each answer to the owner's mailbox,
 * where it is stored and m_arrived is told. A new list or Stop detaches the task before.
 */
#include "reports/table/FinanceFigures.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "marketdata/ICodePropertyMng.h"
#include "outside/sharedon/ThreadPool.h"

// The part of handling a reply that has to wait for a server.
class HandleQuoteTask : public IThreadPoolTask {
public:
    using Found = std::function<void(const common::CodeID&, std::shared_ptr<common::FinanceData>)>;

    HandleQuoteTask(CodeList codes, Found found) : m_codes(std::move(codes)), m_found(std::move(found)) {}

    void doTask() override {
        for (const common::CodeID& code : m_codes) {
            std::shared_ptr<common::FinanceData> figures;
            // Detach keeps further questions from being asked, not the one under way.
            if (m_wanted && ICodePropertyMng::instance()->getStockFinanceData(code, figures).ok)
                m_found(code, figures);
        }
        // From here IsBusyWith says no, so a later Fetch can ask again for codes that got no
        // answer.
        m_wanted = false;
    }
    void Detach() override { m_wanted = false; }
    bool IsBusyWith(const CodeList& codes) const {
        // The order does not count: the same codes sorted otherwise are the same work.
        return m_wanted && std::is_permutation(codes.begin(), codes.end(), m_codes.begin(), m_codes.end());
    }

private:
    const CodeList m_codes;
    const Found m_found;
    std::atomic<bool> m_wanted = true;
};

const common::FinanceData* CFinanceFigures::Find(const common::CodeID& code) const {
    const auto found = m_known.find(code);
    return found == m_known.end() ? nullptr : found->second.get();
}

void CFinanceFigures::Fetch(const CodeList& codes) {
    const auto isMissing = [this](const common::CodeID& code) {
        return code.type == common::TYPE_STOCK && !Find(code);
    };
    if (std::ranges::none_of(codes, isMissing) || (m_task && m_task->IsBusyWith(codes)))
        return;
    if (m_task)
        m_task->Detach();
    // `this` is touched only by work that the owner's mailbox runs.
    m_task = std::make_shared<HandleQuoteTask>(codes, [this, mailbox = m_mailbox](const auto& code, auto figures) {
        mailbox.Post([this, code, figures] {
            // Pointers are compared: storing the object already held, or null for a new code,
            // tells nobody.
            if (std::exchange(m_known[code], figures) != figures)
                m_arrived(code);
        });
    });
    CThreadPool::instance()->addTask(CThreadPool::instance()->generateTaskId(), m_task);
}

void CFinanceFigures::Stop() {
    if (m_task)
        m_task->Detach();
    m_task.reset();
    m_known.clear();  // the data center knows how long they hold
}
