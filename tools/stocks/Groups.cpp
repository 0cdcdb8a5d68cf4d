/*
 * Reads and changes the user's groups of securities through one shared store. Single questions are
 * free functions, while CChanges gathers the outcome of several changes. Its methods record what
 * was changed, what did not fit and what was refused, and tell nothing themselves. A run has to
 * end with Finish, which announces the change and shows the messages.
 */
#include "tools/stocks/Groups.h"

#include <memory>

#include "helpers/text/StringTableRef.h"
#include "marketdata/ISelfBlockManager.h"
#include "tools/core/NameDialog.h"
#include "tools/core/Texts.h"

namespace groups {

namespace {

constexpr size_t c_mostNamesTold = 40;  // more would push the box's button off the screen

ISelfBlockManager& Store() {
    return *ISelfBlockManager::instance();
}

CArray<common::CodeID> CodesOf(const tools::Securities& securities) {
    CArray<common::CodeID> codes;
    for (const common::CodeProperty& security : securities)
        codes.Add(security.code);
    return codes;
}

CString NamesOf(const tools::Securities& securities) {
    CString names;
    for (size_t i = 0; i < securities.size() && i < c_mostNamesTold; ++i)
        names += (i ? "、" : "") + tools::NameOf(securities[i]);
    // The number is the total, not the rest: 45 securities give 40 names and then 45.
    if (securities.size() > c_mostNamesTold)
        names.AppendFormat("等%d只", static_cast<int>(securities.size()));
    return names;
}

}  // namespace

tools::Securities Members(const CString& group) {
    std::vector<common::CodeID> codes;
    Store().getGroupStocks(group, codes);
    return tools::SecuritiesOf(codes);
}

// The names are fetched only for the result that comes with them.
bool AreLoaded() {
    std::vector<std::string> names;
    const common::Result result = Store().getGroupNames(names);
    if (!result.ok)
        tools::Tell(result.message);
    return result.ok;
}

// Names and rows are in the same order, so a row number is an index into the answer.
std::vector<CString> ShowAll(CRowList& list) {
    std::vector<CString> names;
    CRowList::Rows rows;
    for (const SelfGroupInfo& group : Store().getGroupList()) {
        names.push_back(group.name);
        rows.push_back(
            {group.name, std::to_string(group.count) + " / " + std::to_string(Store().getGroupUpperLimit())});
    }
    list.Show(std::move(rows));
    return names;
}

void AskForNew(CPlainDialog& dialog, int buttonId, std::function<void(const CString&)> made, const CString& proposal) {
    const CString name = AskForName(&dialog, "新建分组", proposal);
    if (name.IsEmpty())
        return;
    dialog.GetDlgItem(buttonId)->EnableWindow(FALSE);
    InBackground(dialog.GetMailbox(), [=, &dialog] {
        // The initialiser of result runs while this inner lambda is being made, so addGroup is
        // called in the outer, background part. The inner part touches the dialog.
        return [=, &dialog, result = Store().addGroup(name)] {
            dialog.GetDlgItem(buttonId)->EnableWindow();
            if (!result.ok) {
                const CMailbox::Address mailbox = dialog.GetMailbox();  // the dialog may be gone after the box
                tools::Tell(result.message);
                // Asks again with the refused name as the proposal, by way of the mailbox instead
                // of a direct call on the dialog.
                return mailbox.Post([=, &dialog] { AskForNew(dialog, buttonId, made, name); });
            }
            TellGroupsChanged();
            made(name);
        };
    });
}

// One success is enough to mark a change. Of several refusals the last one is kept.
void CChanges::Note(const common::Result& result) {
    m_isChanged |= result.ok;
    if (!result.ok)
        m_refusal = result.message;
}

void CChanges::Add(const CString& group, const tools::Securities& securities) {
    const auto isMember = [&](const auto& security) { return Store().isStockInGroup(security.code, group); };
    tools::Securities missing = securities;
    std::erase_if(missing, isMember);
    if (missing.empty())
        return;
    const common::Result result = Store().addStocksToGroup(group, CodesOf(missing));
    // Asks the store again instead of trusting the result, since part of the securities may have
    // been added. With room for 2 of 5, two are erased here and count as a change, and three
    // remain.
    m_isChanged |= std::erase_if(missing, isMember) > 0;
    // Leftovers in a full group are reported by name; in other cases the result tells why.
    if (!missing.empty() && Store().getGroupStockCount(group.Str()) >= Store().getGroupUpperLimit())
        tools::AppendNew(m_unfit, missing);
    else
        Note(result);
}

void CChanges::Move(const CString& from, const CString& to, const tools::Securities& securities) {
    const auto isNew = [&](const auto& security) { return !Store().isStockInGroup(security.code, to); };
    const auto added = std::ranges::count_if(securities, isNew);
    const int present = Store().getGroupStockCount(to.Str());
    if (present < 0)  // deleted on another machine: the refusal is told
        return Add(to, securities);
    // Securities already in the target take no room. With a limit of 100 and 98 present, three of
    // which one is there already fit, but three new ones make 101 and none is moved. When nothing
    // is new, even a full group accepts the move.
    if (added > 0 && present + added > Store().getGroupUpperLimit())
        return tools::AppendNew(m_unfit, securities);
    const CArray<common::CodeID> codes = CodesOf(securities);
    Store().switchCodeGroup(from.Str(), to.Str(), {codes.begin(), codes.end()});
    m_isChanged = true;
}

void CChanges::Remove(const CString& group, const tools::Securities& securities) {
    if (!securities.empty())
        Note(Store().deleteStocksFromGroup(group, CodesOf(securities)));
}

void CChanges::Reorder(const CString& group, const tools::Securities& securities) {
    Note(Store().editGroupStocks(group, CodesOf(securities), 0));
}

// The pages are told first, so they need not wait for the user to close a box. Nothing is reset,
// so IsRefused still answers for this run afterwards, and a new run needs a new object.
void CChanges::Finish() {
    if (m_isChanged)
        TellGroupsChanged();
    if (!m_unfit.empty())
        tools::Tell(QuoteText(c_groupFullText) + "\r\n" + NamesOf(m_unfit));
    if (!m_refusal.IsEmpty())
        tools::Tell(m_refusal);
}

}  // namespace groups
