/*
 * Looks up when a market's call auction periods begin and end. The settings file is loaded at the
 * first request and kept; Reset drops it, so that the next request reads it anew.
 */
#include "config/objects/CallAuctionTime.h"

#include "helpers/text/Elements.h"
#include "platform/system/Files.h"

namespace {
constexpr char c_file[] = "system/lmrsetting/callauctiontime.xml";
}

void CQxCallAuctionTime::Reset() {
    const std::lock_guard lock(m_mutex);
    m_file.reset();
}

QXTypeTime CQxCallAuctionTime::GetCallAuctionTime(int marketType, int index) {
    const std::lock_guard lock(m_mutex);
    if (!m_file) {
        // Nothing is kept when the file is missing, so a later call looks again.
        if (!files::Exists(c_file))
            return {};
        m_file = std::make_unique<CConfigBase>();
        m_file->Load(0, c_file, "", 0);
    }
    CString type;
    // The cast leaves the low 16 bits of the type.
    type.Format("0x%x", static_cast<WORD>(marketType));
    const auto periods = ChildrenOf(m_file->FindNodeByAttr("//market", "type", type));
    if (index < 0 || index >= static_cast<int>(periods.size()))
        return {};
    return {MinutesOf(periods[index], "begin"), MinutesOf(periods[index], "end")};
}
