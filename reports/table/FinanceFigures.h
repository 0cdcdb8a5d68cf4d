#pragma once

#include <functional>
#include <map>
#include <memory>

#include "helpers/window/Mailbox.h"
#include "reports/Services.h"

class HandleQuoteTask;

// The last reports of the companies in a table. Each takes a question to a server, so a pool thread fetches them.
class CFinanceFigures {
public:
    CFinanceFigures(CMailbox::Address mailbox, std::function<void(const common::CodeID&)> arrived)
        : m_mailbox(std::move(mailbox)), m_arrived(std::move(arrived)) {}
    ~CFinanceFigures() { Stop(); }

    const common::FinanceData* Find(const common::CodeID& code) const;  // null: not here
    void Fetch(const CodeList& codes);                                  // instead of those asked for before
    void Stop();

private:
    CMailbox::Address m_mailbox;
    std::function<void(const common::CodeID&)> m_arrived;
    std::map<common::CodeID, std::shared_ptr<common::FinanceData>> m_known;
    std::shared_ptr<HandleQuoteTask> m_task;
};
