/*
 * Keeps an account's records in a binary file: a 12-byte head, then records of c_recordSize bytes
 * each. Load replaces the state in memory, and Save writes head and records together. SetDate
 * matters before Load, because a file of another date is passed over.
 */
#include "config/objects/ProfitMonitorStore.h"

#include <cstdint>
#include <cstring>

#include "platform/system/Files.h"
#include "trade/AccountFolder.h"

namespace {

struct FileHead {
    int32_t date, lastTaskId, count;
};
// The head is copied to and from the file byte for byte, so its layout must have no padding.
static_assert(sizeof(FileHead) == 12);

std::string FileOf(IAccount* account) {  // empty: it can have none
    const std::string folder = account ? AccountFolder::Of(*account).path : "";
    return folder.empty() ? folder : folder + "ProfitMonitor.dat";
}

}  // namespace

void CQxProfitMonitorStore::Load(IAccount* account) {
    m_records.clear();
    m_lastTaskId = 0;
    const std::string file = FileOf(account);
    std::string content;
    if (file.empty() || !files::Read(file, content))
        return;
    AccountFolder::CloseToOthers(file);
    // A count of -1 makes content shorter than a head fail the next check.
    FileHead head{.count = -1};
    if (content.size() >= sizeof head)
        std::memcpy(&head, content.data(), sizeof head);
    // The size must match exactly: a count of 2 needs 12 + 2 * c_recordSize bytes.
    if (head.count < 0 || content.size() != sizeof head + size_t(head.count) * c_recordSize) {
        files::SetAside(file);
    } else if (head.date == m_date || m_date == 0) {
        m_date = head.date;
        m_records = content.substr(sizeof head);
        m_lastTaskId = head.lastTaskId;
    }
}

bool CQxProfitMonitorStore::Save(IAccount* account) {
    const std::string file = FileOf(account);
    const FileHead head{m_date, m_lastTaskId, Count()};
    return !file.empty() &&
           files::Save(file, std::string(reinterpret_cast<const char*>(&head), sizeof head) + m_records, true);
}

int CQxProfitMonitorStore::GetRecords(void* records, int& count) {
    // Passing null records asks for the count; a buffer that is too small gives -1.
    if (records && count < Count())
        return -1;
    count = Count();
    if (records)
        m_records.copy(static_cast<char*>(records), m_records.size());
    return 0;
}

void CQxProfitMonitorStore::SetRecords(const void* records, int count) {
    m_records.clear();
    if (records && count > 0)
        m_records.assign(static_cast<const char*>(records), size_t(count) * c_recordSize);
}
